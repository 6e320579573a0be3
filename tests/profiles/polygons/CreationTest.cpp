/*
 * Draws polygons from typed or clicked vertices and checks the shape, plane, style, layer and
 * attached data they end up with. Tests that need to look at a command halfway queue their checks
 * between pieces of input, and run() then plays the whole queue. Others compare the finished
 * polygon's profile, which is in its own plane, or its extents, which are in world coordinates.
 * Several cases use tilted or distant coordinate systems, where rounding affects how the plane is
 * found.
 */
#include "base/profiles/PolygonStyle.h"
#include "base/properties/PropertySet.h"
#include "base/properties/PropertySetDef.h"
#include "companion/Palette.h"
#include "host/db/ExtendedData.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/Lines.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/rx/ResultBuffer.h"
#include "tests/profiles/polygons/PolygonsTest.h"

using Token = XoEdInputToken;

TEST_F(PolygonsTest, AddDrawsPolygonFromTypedVertices) {
    // In the first case clockwise input comes out counter-clockwise, without the repeated 0,0 and
    // the point at height 10. In the fourth the first three points lie on one line, so 9,9,9
    // settles the plane; its distance from 9,0 is the root of 81 + 81, or 12.7279, which becomes
    // the y value.
    const struct {
        const char* name;
        const wchar_t* typed;
        const char* expected;  // the only polygon
        const wchar_t* message = nullptr;
    } cases[] = {
        {"clockwise, and points that don't count", L"0,0 0,0 0,100 100,100 50,50,10 100,0 \n",
         "0,0 100,0 100,100 0,100", L"the last point again"},
        {"closed with its first point", L"0,0 9,0 9,9 0,0 Close ", "0,0 9,0 9,9"},
        {"one point taken back", L"0,0 9,0 50,50 Undo 9,9 Close ", "0,0 9,0 9,9"},
        {"the plane is settled by the first turn", L"0,0 5,0 9,0 9,9,9 0,9,9 \n", "0,0 5,0 9,0 9,12.7279 0,12.7279"},
        {"too few", L"0,0 9,0 \n", ""},
        {"no outline", L"0,0 9,9 9,0 0,9 \n", "", L"no outline"},
    };
    for (const auto& c : cases) {
        // Empties the output, so that printed() judges only the command of this case.
        output();
        run(std::wstring(L"ZelPolygonAdd ") + c.typed);
        EXPECT_TRUE(printed(c.message)) << c.name;
        // The shapes are strung together, so a second polygon would spoil the comparison and no
        // polygon gives an empty text.
        std::string shape;
        for (const XoDbObjectId id : polygons())
            shape += textOf(*XoDbOpened<ZelDbPolygon>(id)->profile());
        EXPECT_EQ(shape, c.expected) << c.name;
        // The command draws lines while vertices are being picked; none may remain, even when no
        // polygon is made.
        EXPECT_TRUE(Zel::objectsOfClass(database(), XoDbLine::desc()).isEmpty()) << c.name;
        // A single undo has to take back the whole command.
        run(L"U ");
        EXPECT_TRUE(polygons().isEmpty()) << c.name;
    }
}

TEST_F(PolygonsTest, AddAppliesPaletteChangesMadeWhileDrawing) {
    run(L"LAYER Make L1\nMake L2\n\n");
    const XoDbObjectId first = xodbFindRecord(*database(), XoDbTable::Layers, L"L1");
    const auto edges = [&] { return Zel::objectsOfClass(database(), XoDbLine::desc()).length(); };
    // Taken before the command starts, so that the check in the middle can tell that the palette
    // was refreshed meanwhile.
    const int updates = ZelCompanionPalette::current()->updates();

    session().type(L"ZelPolygonAdd ");
    for (const Token& token : {Token::palette(L"Layer", L"L1"), Token::click({0.0, 0.0}), Token::click({9.0, 0.0})})
        session().feed(token);
    session().check([&] {
        EXPECT_EQ(edges(), 1);
        EXPECT_GT(ZelCompanionPalette::current()->updates(), updates);
        // Locks the first layer while the command is under way. The command must still switch to
        // L2 and clear its temporary line, and the last check wants the lock left as it was.
        XoDbOpened<XoDbLayerTableRecord>(first, XoDb::OpenMode::ForWrite)->setLocked(true);
    });
    session().feed(Token::palette(L"Layer", L"L2"));
    run(L"9,9 0,9 \n");

    EXPECT_EQ(drawing(), "+ 0,0 9,9 81");
    EXPECT_EQ(XoDbOpened<ZelDbPolygon>(polygons()[0])->layer(), L"L2");
    EXPECT_EQ(edges(), 0);
    EXPECT_TRUE(XoDbOpened<XoDbLayerTableRecord>(first)->isLocked());
}

TEST_F(PolygonsTest, AddRefusesPaletteChangesThatTheVerticesOverride) {
    const auto refuses = [&](const wchar_t* property, const wchar_t* value) {
        // The property counts as refused only if the change fails and the reason is printed. The
        // output is not read when the change succeeds.
        return !ZelCompanionPalette::current()->changeProperty(property, value) &&
               output().ends_with(L": it follows from what you pick.");
    };
    session().type(L"ZelPolygonAdd ");
    // Location is refused even before the first vertex, since the vertices will decide it.
    session().check([&] { EXPECT_TRUE(refuses(L"Location", L"5,5")); });
    session().type(L"0,0 9,0 ");
    session().check([&] { EXPECT_TRUE(refuses(L"Rotation", L"45")); });
    run(L"9,9 \n");
    EXPECT_EQ(drawing(), "+ 0,0 9,9 40.5");
}

TEST_F(PolygonsTest, AddSelectedCopiesStyleAndDataIntoReferenceEdit) {
    const auto addStyle = [&](const wchar_t* name) {
        ZelDbPolygonStyleDictionary styles(database());
        ZelDbDictRecord* const style = styles.newEntry();
        XoDbObjectId id;
        EXPECT_EQ(styles.add(name, style, &id), Volo::ErrorStatus::Ok);
        // Closed here, because commands and later code open the style themselves.
        style->close();
        return id;
    };
    const XoDbObjectId red = addStyle(L"Red"), blue = addStyle(L"Blue");
    run(L"ZelPolygonAdd Style Blue\n0,0 9,0 9,9 \nZelPolygonAdd 20,0 29,0 29,9 \n");  // the second remembers it
    ASSERT_EQ(polygons().length(), 2);
    EXPECT_EQ(XoDbOpened<ZelDbPolygon>(polygons()[1])->styleId(), blue);

    const XoDbObjectId source = polygons()[0];
    // Extended data is filed under an application name, which must be registered before data can
    // be attached under it.
    ASSERT_EQ(xodbRegApp(L"Tool", database()), Volo::ErrorStatus::Ok);
    auto* const definition = new ZelDbPropertySetDef;
    definition->setAppliesTo({L"ZelDbPolygon"}, false);
    XoDbObjectId definitionId;
    ASSERT_EQ(ZelDbPropertySetDefDictionary(database()).add(L"Plot", definition, &definitionId), Volo::ErrorStatus::Ok);
    definition->close();
    {
        // The inner block closes the polygon before the commands below need to open it.
        const XoDbOpened<ZelDbPolygon> polygon(source, XoDb::OpenMode::ForWrite);
        polygon->setStyleId(red);
        polygon->setLayer(L"0");
        ASSERT_EQ(Zel::addPropertySet(*polygon, definitionId), Volo::ErrorStatus::Ok);
        polygon->setExtendedData(XoResbufPtr(xoutBuildList(1001, L"Tool", 1000, L"data", 0)).get());
    }
    XoDbBlockTableRecord* block = nullptr;
    XoDbObjectId id;
    ASSERT_EQ(Zel::createBlock(L"Door", database(), block, id), Volo::ErrorStatus::Ok);
    XoDbObjectId line;
    auto* const part = new XoDbLine({0, 0, 0}, {1, 0, 0});
    block->append(part, line);
    part->close();
    block->close();
    // The block holds a line from 0,0 to 1,0. Inserted at 50,0, it can be picked in its middle at
    // 50.5,0.
    run(L"INSERT Door\n50,0\n\n\nREFEDIT 50.5,0\n\n");
    const XoDbObjectId edit = xodbCurrentLongTransaction(*database());
    // Without an open reference edit the work set check below would have nothing to look at.
    ASSERT_FALSE(edit.isNull());

    // The first point picks the source on its lower edge; the other three are the new vertices.
    run(L"ZelPolygonAddSelected 4,0 40,0 49,0 49,9 \n");
    ASSERT_EQ(polygons().length(), 3);
    const XoDbOpened<ZelDbPolygon> made(polygons()[2]);
    EXPECT_EQ(made->styleId(), red);
    EXPECT_EQ(made->layer(), L"0");
    EXPECT_EQ(Zel::propertySetsOf(*made).length(), 1);
    EXPECT_TRUE(XoResbufPtr(made->extendedData(L"Tool")));
    // An object made during a reference edit has to join its work set to belong to what is being
    // edited.
    EXPECT_TRUE(XoDbOpened<XoDbLongTransaction>(edit)->workSetHas(made->id()));
    run(L"REFCLOSE S\nZelPolygonAdd 60,0 69,0 69,9 \n");
    // Copying from a red polygon must not change the remembered style, so a plain add still uses
    // Blue.
    EXPECT_EQ(XoDbOpened<ZelDbPolygon>(polygons().back())->styleId(), blue);
}

TEST_F(PolygonsTest, AddWorksInTiltedUcsFarFromOrigin) {
    run(L"UCS 3Point 3523456.7,5698765.4,12.3 3523467.7,5698768.4,17.3 3523450.7,5698779.4,22.1 ");
    run(L"ZelPolygonAdd 0,0 1,0.3 100,70 60,200.123 -40,90 \n");
    ASSERT_EQ(polygons().length(), 1);
    // With coordinates in the millions, rounding moves the points slightly off their common plane.
    // All five vertices must still count.
    EXPECT_EQ(XoDbOpened<ZelDbPolygon>(polygons()[0])->profile()->segmentCount(), 5);
}

TEST_F(PolygonsTest, AddIgnoresCollinearVerticesWhenFindingThePlane) {
    run(L"UCS 3Point 500000,5000000,0 500003,5000004,1 499996,5000003,3 ZelPolygonAdd 0,0 0,5 2,5 2,0 1,0 \n");
    ASSERT_EQ(polygons().length(), 1);
    XoDbExtents extents;
    ASSERT_EQ(XoDbOpened<ZelDbPolygon>(polygons()[0])->getGeomExtents(extents), Volo::ErrorStatus::Ok);
    EXPECT_NEAR(extents.minPoint().z, 0, 1e-6);
    // The highest vertex is 2,5. The x axis rises 0.1961 per unit and the y axis 0.4973, so its
    // height is 2 * 0.1961 + 5 * 0.4973, about 2.878. A plane skewed by the vertices on one line
    // would miss this.
    EXPECT_NEAR(extents.maxPoint().z, 2.878, 1e-3);
}
