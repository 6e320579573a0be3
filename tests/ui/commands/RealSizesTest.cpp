// A length is what it measures, not its number. So a command gives the same before and after a change of the drawing's
// unit, whether its lengths are defaults, were remembered, or come from another drawing.
#include <filesystem>

#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Access.h"
#include "base/session/RecordImport.h"
#include "base/units/DwgSetup.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Leader.h"
#include "host/db/entities/Text.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/Styles.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/Variables.h"
#include "system/files/Path.h"
#include "system/text/Format.h"
#include "tests/graphics/DrawingTest.h"
#include "tests/support/Picture.h"
#include "tests/support/ProfileText.h"

namespace {

// Decimetres are offered by the units command but are not among the units that the tests loop
// over.
constexpr int kUnits[] = {Zel::kInch, Zel::kFoot, Zel::kMillimetre, Zel::kCentimetre, Zel::kMetre};

// Puts drawings of a chosen unit in place and reduces their contents to values that can be
// compared: box corners in millimetres, recorded pictures and rounded text heights.
class RealSizes : public DrawingTest {
protected:
    // Changes the unit of the drawing. `scales` keeps the real sizes of its objects.
    void changeUnit(int unit, bool scales) {
        // The order must match the list that the command offers, because the position in it is
        // what gets typed.
        constexpr int kOffered[] = {Zel::kInch,       Zel::kFoot,      Zel::kMillimetre,
                                    Zel::kCentimetre, Zel::kDecimetre, Zel::kMetre};
        // Positions count from 1, so millimetres become 3 and metres 6. The check at the end of
        // this method notices if the numbers no longer fit the command.
        const auto number = std::ranges::find(kOffered, unit) - std::begin(kOffered) + 1;
        // The question about scaling is only answered when the unit really changes. To scale takes
        // two answers, to leave the numbers alone takes one.
        const wchar_t* const answer = zelBaseUnitCode(database()) == unit ? L"" : (scales ? L"Yes\nYes\n" : L"No\n");
        run(xoFormat(L"-ZelDwgUnits\n%d\n\n\n\n\n%s", static_cast<int>(number), answer));
        ASSERT_EQ(zelBaseUnitCode(database()), unit);
    }

    // Opens an empty drawing in place of the current one.
    void startDrawing(int unit) {
        // Closing comes first, so pointers to the former document or its database must not be used
        // after this call. A test that needs two drawings at once calls newDocument() itself.
        session().closeDocument(document());
        session().newDocument(!Zel::isImperial(unit));
        Zel::setupId(database(), true);
        // The drawing is still empty, so there is nothing whose size would have to be kept.
        changeUnit(unit, false);
    }

    // The corners of the boxes around all objects, in millimetres.
    std::vector<XoGePoint3d> corners() {
        // A common unit makes drawings comparable: x = 1 in a drawing in metres becomes 1000, the
        // same as x = 1000 in one in millimetres.
        const XoGeMatrix3d toMillimetres =
            XoGeMatrix3d::scaling(Zel::unitFactor(zelBaseUnitCode(database()), Zel::kMillimetre));
        std::vector<XoGePoint3d> found;
        for (const XoDbObjectId id : entitiesOf(database()->modelSpaceId())) {
            XoDbExtents box;
            // An object without extents adds no corners. If that happens in only one of two
            // drawings, the numbers of corners differ and expectSame() fails.
            if (read(id)->getGeomExtents(box) == ErrorStatus::Ok)
                found.insert(found.end(), {toMillimetres * box.minPoint(), toMillimetres * box.maxPoint()});
        }
        return found;
    }

    // Corners are compared by position, so both drawings must hold their objects in the same
    // order. An empty expectation fails, as otherwise a command that creates nothing would pass.
    // The tolerance grows with the distance from the origin: 1e-6 there, and about 0.01 for a
    // point that is 10000 away.
    void expectSame(const std::vector<XoGePoint3d>& expected, const std::vector<XoGePoint3d>& actual) {
        ASSERT_FALSE(expected.empty());
        ASSERT_EQ(expected.size(), actual.size());
        for (size_t i = 0; i < expected.size(); ++i)
            EXPECT_LT(expected[i].distanceTo(actual[i]), 1e-6 * (1 + expected[i].distanceTo({})))
                << expected[i].x << ' ' << expected[i].y << " became " << actual[i].x << ' ' << actual[i].y;
    }

    // Defines the mask "Opening", 10 units wide and 5 high.
    XoDbObjectId defineOpening() {
        // The dictionary gets the mask while the pointer still owns it. After that the database
        // holds the object, so it is released and closed here instead of being deleted.
        auto mask = std::make_unique<ZelDbMaskBlockDef>();
        mask->setProfile(profileOf("0,0 10,0 10,5 0,5"));
        XoDbObjectId id;
        EXPECT_EQ(ZelDbMaskBlockDefDictionary(database()).add(L"Opening", mask.get(), &id), ErrorStatus::Ok);
        mask.release()->close();
        return id;
    }

    // Hands the record over to the table in the same way as defineOpening() does with its mask.
    // The caller must have set the name before.
    XoDbObjectId addStyle(std::unique_ptr<XoDbSymbolTableRecord> style, XoDbTable table) {
        XoDbObjectId id;
        EXPECT_EQ(write<XoDbSymbolTable>(database()->tableId(table))->add(style.get(), id), ErrorStatus::Ok);
        style.release()->close();
        return id;
    }

    // The transform applies to the picture and not to the drawing, so a test can work out what a
    // later move should look like without changing an object.
    Picture shown(const XoGeMatrix3d& transform = {}) {
        XoGiRecorder recorder(database());
        for (const XoDbObjectId id : entitiesOf())
            recorder.draw(read(id).get());
        return pictureOf(recorder, transform);
    }

    // The scale differs from 1, so that losing it or applying it twice would not go unnoticed in
    // the pictures.
    XoDbObjectId addDimensionStyle(const wchar_t* name, double textHeight) {
        auto style = std::make_unique<XoDbDimensionStyleTableRecord>();
        style->setName(name);
        XoDbDimensionData sizes;
        sizes.textHeight = textHeight;
        sizes.scale = 3;
        style->setData(sizes);
        return addStyle(std::move(style), XoDbTable::DimensionStyles);
    }
    // Draws one dimension of each kind that the tests care about, all in one style. The radial one
    // is needed because a style can have a variant for radial dimensions, which is named with the
    // ending $4.
    void addDimensions(XoDbObjectId style, XoDbObjectId block) {
        auto length = std::make_unique<XoDbAlignedDimension>();
        length->setXLine1Point({0, 0, 0});
        length->setXLine2Point({40, 0, 0});
        length->setDimLinePoint({0, 10, 0});
        length->setDimensionStyle(style);
        add(std::move(length), block);
        auto radius = std::make_unique<XoDbRadialDimension>();
        radius->setCenter({0, 0, 0});
        radius->setChordPoint({0, 20, 0});
        radius->setDimensionStyle(style);
        add(std::move(radius), block);
        auto leader = std::make_unique<XoDbLeader>();
        leader->appendVertex({0, 0, 0});
        leader->appendVertex({20, 20, 0});
        leader->setDimensionStyle(style);
        add(std::move(leader), block);
    }

    // The heights of the dimensions' texts in millionths.
    std::vector<long> textHeights(XoDbObjectId block, double factor = 1) {
        // Whole numbers can be compared with ==, without a tolerance. A height of 0.5 inches with
        // the factor 25.4 for millimetres becomes 12700000.
        std::vector<long> heights;
        for (const XoDbObjectId id : entitiesOf(block))
            if (const auto dimension = read<XoDbDimension>(id); dimension)
                heights.push_back(std::lround(dimension->data().textHeight * factor * 1e6));
        return heights;
    }

    // Edits the last object in place. Moves everything that is shown.
    void expectSameDuringEdit() {
        // Both pictures have to be taken before the edit begins. The second is the first one
        // shifted by 100, which is what the MOVE below must lead to.
        const Picture before = shown(), moved = shown(XoGeMatrix3d::translation({100, 0, 0}));
        run(L"REFEDIT L\n\n");
        EXPECT_EQ(differences(before, shown()), "");
        run(L"MOVE All\n\n0,0\n100,0\n");
        EXPECT_EQ(differences(moved, shown()), "");
        // U takes back the saving and so opens the edit again, which gives the second REFCLOSE
        // something to close. The picture must stay the same through all three steps.
        for (const wchar_t* const commands : {L"REFCLOSE S\n", L"U\n", L"REFCLOSE S\n"}) {
            run(commands);
            EXPECT_EQ(differences(moved, shown()), "") << xoToUtf8(commands);
        }
    }

    // A drawing in inches with a block and a mask, each 10 inches wide.
    std::wstring saveLibrary() {
        // The file is written once and then inserted into drawings of other units, where 10 inches
        // have to become 254 millimetres or 0.254 metres.
        return saveDrawing(L"library.dwg", [&] {
            const XoDbObjectId chair = addBlock(L"Chair");
            addLine({0, 0, 0}, {10, 0, 0}, chair);
            addReference(chair);
            auto reference = std::make_unique<ZelDbMaskBlockRef>();
            reference->initFromDatabase(database());
            reference->setDefinition(defineOpening());
            add(std::move(reference));
            // The box is 24 wide and so wider than the block and the mask. It decides the width of
            // the whole drawing, by which a later test recognizes whether numbers were kept.
            addBox({0, 20, 0}, {24, 36, 48});
        });
    }
};

}  // namespace

// Each case is played in two orders: the command and then the change of unit, or the change of
// unit and then the command. The corners in millimetres must agree, so a default or remembered
// length has to be converted along with the drawing.
TEST_F(RealSizes, CommandsGiveTheSameBeforeAndAfterAChangeOfUnit) {
    const std::wstring insert = L"INSERT\n" + saveLibrary() + L"\n0,0\n\n\n";
    // The array that uses its default stands before the one that picks 25. A picked distance
    // outlives its drawing, as the next test shows, so in the opposite order the default would no
    // longer be tried.
    const struct {
        const char* name;
        std::wstring earlier, command;
        bool isRoundInEachSystem = false;  // defaults are different lengths in inches and in millimetres
    } cases[] = {
        {"default grid", L"", L"-ZelLayoutGridAdd\n0,0\n0\n\n", true},
        {"default volume", L"", L"-ZelGridVolumeAdd\n0,0\n0\n\n", true},
        {"remembered grid", L"-ZelLayoutGridAdd\nWIdth\n60\nDepth\n40\n0,0\n0\n\n", L"-ZelLayoutGridAdd\n0,0\n0\n\n"},
        {"remembered volume", L"-ZelGridVolumeAdd\nWIdth\n60\nDepth\n40\nHeight\n30\n0,0\n0\n\n",
         L"-ZelGridVolumeAdd\n0,0\n0\n\n"},
        {"sample block", L"", L"ZelMvBlock\nHardwire\nAdd\n0,0\n\n\n", true},
        {"array", L"RECTANG\n0,0\n1,1\n", L"ZelLineworkArray\nAll\n\n\n0,0\n0,100\nEnter\n2\n", true},
        {"remembered array", L"RECTANG\n0,0\n1,1\nZelLineworkArray\nAll\n\n\n0,0\n0,100\nPick\n25\nEnter\n2\n",
         L"ZelLineworkArray\nLast\n\n\n0,0\n0,100\nEnter\n2\n"},
        {"last point", L"LINE\n0,0\n30,40\n\n", L"LINE\n@0,0\n0,0\n\n"},
        {"inserted drawing", L"", insert},
        {"exploded drawing", L"", insert + L"EXPLODE\nLast\n\n"},
        {"block that came along", L"", insert + L"ERASE\nAll\n\nINSERT\nChair\n0,0\n\n\n"},
        {"mask that came along", L"", insert + L"ERASE\nAll\n\nZelMaskAdd\n0,0\n\n"},
    };
    // The pairs go to larger and to smaller units, both within a system and from one system to the
    // other.
    const struct {
        int from, to;
    } changes[] = {{Zel::kMillimetre, Zel::kMetre},
                   {Zel::kMetre, Zel::kCentimetre},
                   {Zel::kFoot, Zel::kInch},
                   {Zel::kInch, Zel::kMillimetre},
                   {Zel::kCentimetre, Zel::kFoot}};
    for (const auto& c : cases)
        for (const auto& [from, to] : changes) {
            // Defaults that are round in each system are really different lengths, so they can
            // only agree within one system. That leaves three of the five changes for such cases:
            // the last two pairs cross over.
            if (c.isRoundInEachSystem && Zel::isImperial(from) != Zel::isImperial(to))
                continue;
            SCOPED_TRACE(std::string(c.name) + ", " + xoToUtf8(Zel::unitName(from)) + " to " +
                         xoToUtf8(Zel::unitName(to)));
            startDrawing(from);
            run(c.earlier + c.command);
            changeUnit(to, true);
            const std::vector<XoGePoint3d> expected = corners();
            // The second order starts from a fresh drawing, so the earlier commands are run again
            // to give it the same objects and remembered lengths.
            startDrawing(from);
            run(c.earlier);
            changeUnit(to, true);
            run(c.command);
            expectSame(expected, corners());
        }
}

TEST_F(RealSizes, AreKeptFromDrawingToDrawing) {
    const std::wstring insert = L"INSERT\n" + saveLibrary() + L"\n0,0\n\n\nEXPLODE\nLast\n\n";
    startDrawing(Zel::kInch);
    // The distance of 25 is entered in a drawing in inches. Everything drawn for it is erased, so
    // that only the inserted library and its array are compared.
    run(L"RECTANG\n0,0\n1,1\nZelLineworkArray\nAll\n\n\n0,0\n0,100\nPick\n25\nEnter\n2\nERASE\nAll\n\n" + insert);
    run(L"ZelLineworkArray\nAll\n\n\n0,0\n0,100\nEnter\n1\n");
    const std::vector<XoGePoint3d> expected = corners();
    for (const int unit : kUnits) {
        SCOPED_TRACE(xoToUtf8(Zel::unitName(unit)));
        startDrawing(unit);
        // No distance is typed here. It has to come from the drawing in inches and keep its real
        // size, which is 635 in a drawing in millimetres.
        run(insert + L"ZelLineworkArray\nAll\n\n\n0,0\n0,100\nEnter\n1\n");
        expectSame(expected, corners());
    }
}

TEST_F(RealSizes, AreNotKeptIfTheUserWantsInsertedObjectsToKeepTheirNumbers) {
    const std::wstring library = saveLibrary();
    startDrawing(Zel::kMillimetre);
    // The 3 selects millimetres, and the No answers a question that changeUnit() leaves at its
    // default. The unit is already set, so no question about scaling follows.
    run(L"-ZelDwgUnits\n3\n\n\nNo\n\nINSERT\n" + library + L"\n0,0\n\n\n");
    XoDbExtents box;
    ASSERT_EQ(read(entitiesOf().front())->getGeomExtents(box), ErrorStatus::Ok);
    // With sizes kept, the box of 24 inches would measure 609.6. The number 24 itself shows that
    // nothing was scaled.
    EXPECT_NEAR(box.size().x, 24, 1e-9);
}

TEST_F(RealSizes, HoldInDrawingsThatLoseTheirSetup) {
    // An empty file name means that the open drawing is checked. The other two cases close it and
    // open what they have written.
    const struct {
        const char* name;
        std::wstring typed, file;
    } cases[] = {{"WBLOCK", L"WBLOCK\n" + session().home() + L"/part.dwg\n0,0\nAll\n\n", L"/part.dwg"},
                 {"exchange file", L"SAVE\n" + session().home() + L"/part.dxf\n", L"/part.dxf"},
                 {"purged", L"ZelPurgeZelData\nYes\n", L""}};
    for (const auto& c : cases)
        for (const int unit : kUnits) {
            SCOPED_TRACE(std::string(c.name) + ", " + xoToUtf8(Zel::unitName(unit)));
            startDrawing(unit);
            run(L"RECTANG\n0,0\n1,1\n" + c.typed);
            if (!c.file.empty()) {
                session().closeDocument(document());
                ASSERT_TRUE(session().openDocument((session().home() + c.file).c_str()));
            }
            // The names are used again for the next unit, so the files are removed first. A file
            // that this case did not write is no error for remove().
            std::filesystem::remove(xoToUtf8(session().home() + L"/part.dwg"));
            std::filesystem::remove(xoToUtf8(session().home() + L"/part.dxf"));
            // Makes sure that the setup is really gone. Otherwise the check of the unit below
            // would prove nothing about drawings without one.
            ASSERT_TRUE(Zel::setupId(database()).isNull());
            EXPECT_EQ(zelBaseUnitCode(database()), unit);
            // The default grid of a drawing without setup must be as large as that of a drawing
            // that still has one, which is made next for comparison.
            run(L"ERASE\nAll\n\n-ZelLayoutGridAdd\n0,0\n0\n\n");
            const std::vector<XoGePoint3d> grid = corners();
            startDrawing(unit);
            run(L"-ZelLayoutGridAdd\n0,0\n0\n\n");
            expectSame(corners(), grid);
        }
}

// The insertion unit only counts for drawings that are inserted or attached.
TEST_F(RealSizes, OfPartsAndDefinitionsDoNotDependOnTheInsertionUnit) {
    startDrawing(Zel::kMillimetre);
    // The receiver stays open while a second drawing is made with newDocument(). startDrawing()
    // would close it and leave this pointer dangling.
    XoDbDatabase* const receiver = database();
    session().newDocument(/*isMetric=*/true);
    // Synchronizing is turned off before the unit changes to metres. In the opposite order the
    // insertion unit would follow, and the two units would not differ as this test needs.
    run(L"-ZelSyncInsunits\nNo\n-ZelDwgUnits\n6\n\n\n\n\nNo\n");
    ASSERT_EQ(database()->header().integer(XoDbSetting::InsertionUnits), Zel::kMillimetre);
    ASSERT_EQ(Zel::importRecords({defineOpening()}, receiver), ErrorStatus::Ok);
    const XoDbObjectId imported = ZelDbMaskBlockDefDictionary(receiver).idOf(L"Opening");
    // The mask is 10 by 5 metres, so it must arrive as 10000 by 5000 millimetres. Had the
    // insertion unit counted, its area would still be 50.
    EXPECT_NEAR(read<ZelDbMaskBlockDef>(imported)->profile()->area(), 10000 * 5000, 1e-6);

    const std::wstring part = session().home() + L"/part.dwg";
    // The same holds for a part written to a file: it is in metres and still carries millimetres
    // as its insertion unit.
    run(L"RECTANG\n0,0\n1,1\nWBLOCK\n" + part + L"\n0,0\nAll\n\n");
    ASSERT_TRUE(session().openDocument(part.c_str()));
    EXPECT_EQ(zelBaseUnitCode(database()), Zel::kMetre);
    EXPECT_EQ(database()->header().integer(XoDbSetting::InsertionUnits), Zel::kMillimetre);
}

TEST_F(RealSizes, OfStylesAreKeptWhenAReferenceIsBound) {
    const std::wstring part = saveDrawing(L"part.dwg", [&] {  // in inches
        auto text = std::make_unique<XoDbTextStyleTableRecord>();
        text->setName(L"Note");
        text->setTextSize(0.25);
        auto style = std::make_unique<XoDbDimensionStyleTableRecord>();
        style->setName(L"Big");
        XoDbDimensionData sizes;
        sizes.textHeight = 0.5;
        style->setData(sizes);
        // The text style is added first, because the dimension style needs its id. The dimension
        // needs the id of the dimension style in turn.
        style->setTextStyleId(addStyle(std::move(text), XoDbTable::TextStyles));
        auto dimension = std::make_unique<XoDbAlignedDimension>();
        dimension->setDimensionStyle(addStyle(std::move(style), XoDbTable::DimensionStyles));
        add(std::move(dimension));
    });
    for (const int unit : kUnits) {
        SCOPED_TRACE(xoToUtf8(Zel::unitName(unit)));
        startDrawing(unit);
        run(L"XATTACH " + part + L"\n0,0\nXREF Bind part\n");
        // In a drawing in millimetres the factor is 25.4, so the text heights of 0.5 and 0.25
        // inches must become 12.7 and 6.35. Bound styles are found by the name of the reference,
        // an underscore and their own name.
        const double inch = Zel::unitFactor(Zel::kInch, unit);
        const XoDbObjectId big = xodbFindRecord(*database(), XoDbTable::DimensionStyles, L"part_Big");
        const XoDbObjectId note = xodbFindRecord(*database(), XoDbTable::TextStyles, L"part_Note");
        ASSERT_TRUE(!big.isNull() && !note.isNull());
        EXPECT_NEAR(read<XoDbDimensionStyleTableRecord>(big)->data().textHeight, 0.5 * inch, 1e-9);
        EXPECT_NEAR(read<XoDbTextStyleTableRecord>(note)->textSize(), 0.25 * inch, 1e-9);
    }
}

TEST_F(RealSizes, OfDimensionsInStandardStylesAreKeptWhenTheirReferenceIsBound) {
    // The styles are changed before the dimensions are added, so the dimensions are made with the
    // changed styles in place.
    const auto save = [&](const wchar_t* name, const std::function<void()>& changeStyles) {
        return saveDrawing(name, [&] {  // in inches
            changeStyles();
            addDimensions(xodbFindRecord(*database(), XoDbTable::DimensionStyles, L"Standard"), {});
            auto note = std::make_unique<XoDbText>(XoGePoint3d(0, 50, 0), L"Note");
            note->setDatabaseDefaults(database());
            add(std::move(note));
        });
    };
    // Binding may use the "Standard" of the drawing only if it gives the same result. An unchanged
    // style does so in inches, but in other units its sizes differ and the reference needs its
    // own.
    const struct {
        const char* name;
        std::wstring part;
        std::string ownTables, ownInInches;  // that get a "Standard" of the reference
    } cases[] = {
        {"unchanged", save(L"same.dwg", [] {}), "DIMSTYLE ", ""},
        {"for radial dimensions", save(L"radial.dwg", [&] { addDimensionStyle(L"Standard$4", 0.75); }), "DIMSTYLE ",
         "DIMSTYLE "},
        {"text",
         save(L"text.dwg",
              [&] {
                  // A width factor is not a length, so this text style differs from that of the
                  // drawing in every unit. The dimension style gets its own copy only where the
                  // unit differs as well.
                  const XoDbObjectId text = xodbFindRecord(*database(), XoDbTable::TextStyles, L"Standard");
                  write<XoDbTextStyleTableRecord>(text)->setWidthFactor(2);
              }),
         "STYLE DIMSTYLE ", "STYLE "},
    };
    for (const auto& c : cases)
        for (const int unit : kUnits)
            for (const bool isMerged : {false, true}) {
                SCOPED_TRACE(std::string(c.name) + ", " + xoToUtf8(Zel::unitName(unit)) + (isMerged ? ", merged" : ""));
                startDrawing(unit);
                run(L"XATTACH " + c.part + L"\n0,0\n");
                const std::wstring name = XoPath::withExtension(XoPath::name(c.part), L"");
                const XoDbObjectId block = xodbFindRecord(*database(), XoDbTable::Blocks, name.c_str());
                // Before binding, the heights in the block are still in inches and are converted
                // here for comparison. Afterwards the block itself must hold them in the unit of
                // the drawing, so the next call passes no factor.
                const std::vector<long> attached = textHeights(block, Zel::unitFactor(Zel::kInch, unit));
                const Picture picture = shown();
                ASSERT_EQ(xoedXrefBind(name.c_str(), isMerged), ErrorStatus::Ok);
                EXPECT_EQ(textHeights(block), attached);
                // The texts show lengths in the unit of the drawing.
                EXPECT_EQ(unit == Zel::kInch ? differences(picture, shown()) : "", "");
                // The names are collected in a fixed order, text styles before dimension styles.
                // The expected strings in the cases have to follow it.
                std::string own;
                for (const auto& [table, kind] :
                     {std::pair("STYLE ", XoDbTable::TextStyles), std::pair("DIMSTYLE ", XoDbTable::DimensionStyles)})
                    if (!xodbFindRecord(*database(), kind, (name + L"_Standard").c_str()).isNull())
                        own += table;
                EXPECT_EQ(own, unit == Zel::kInch ? c.ownInInches : c.ownTables);
            }
}

TEST_F(RealSizes, OfDimensionsAreKeptWhileTheirReferenceIsEdited) {
    const std::wstring part = saveDrawing(L"part.dwg", [&] {
        const XoDbObjectId block = addBlock(L"Detail");
        const XoDbObjectId standard = xodbFindRecord(*database(), XoDbTable::DimensionStyles, L"Standard");
        addDimensions(standard, {});
        addDimensions(addDimensionStyle(L"Big", 0.5), {});
        addDimensionStyle(L"Big$4", 0.75);  // for radial dimensions
        addDimensions(xodbFindRecord(*database(), XoDbTable::DimensionStyles, L"Big"), block);
        // This reference is added last, so that REFEDIT picks it when the file itself is opened at
        // the end of the test. Its scale of 2 makes that edit work on enlarged dimensions.
        write<XoDbBlockReference>(addReference(block, {0, 50, 0}))->setScaleFactors(XoGeScale3d(2));
    });
    // Closing an edit with saving writes to the attached file. Each turn therefore starts from
    // this untouched copy, or it would edit what the turn before has left.
    const std::wstring original = session().home() + L"/original.dwg";
    std::filesystem::copy_file(XoPath::real(part), XoPath::real(original));
    for (const int unit : kUnits)
        for (const wchar_t* const scale : {L"1", L"2"}) {
            SCOPED_TRACE(xoToUtf8(Zel::unitName(unit)) + " " + xoToUtf8(scale));
            std::filesystem::copy_file(XoPath::real(original), XoPath::real(part),
                                       std::filesystem::copy_options::overwrite_existing);
            startDrawing(unit);
            run(L"XATTACH " + part + L"\n0,0\nSCALE\nLast\n\n0,0\n" + scale + L"\n");
            expectSameDuringEdit();

            // The saved file is read separately, because the pictures only show the receiving
            // drawing. Whatever kept the sizes there during the edit must not stay behind in the
            // dimensions as style data of their own or as a length factor.
            XoDbDatabase file({.defaultContents = false, .withoutDocument = true});
            ASSERT_EQ(file.readDwgFile(part.c_str()), ErrorStatus::Ok);
            file.forEachObject(XoDbDimension::desc(), [&](XoDbObjectId id) {
                EXPECT_EQ(read<XoDbDimension>(id)->ownStyleData(), nullptr);
                EXPECT_NEAR(read<XoDbDimension>(id)->dimlfac(), 1, 1e-9);
            });
        }
    ASSERT_TRUE(session().openDocument(original.c_str()));
    expectSameDuringEdit();  // of the block
}

TEST_F(RealSizes, LengthsOfTheDrawingFollowAChangeOfUnitAndItsUndo) {
    startDrawing(Zel::kInch);
    run(L"SETVAR HATCHSCALE 4\nLINE\n0,0\n10,20\n\n");
    // The factor is relative to the drawing in inches. With 25.4 the hatch scale of 4 becomes
    // 101.6, the spacing of 1 becomes 25.4 and the last point's y of 20 becomes 508.
    const auto expectLengths = [](double factor) {
        const XoRxVariablesDictionary& variables = *XoRxVariablesDictionary::theDictionary();
        EXPECT_NEAR(variables.getReal(L"HATCHSCALE"), 4 * factor, 1e-9);
        EXPECT_NEAR(variables.getReal(L"HATCHSPACING"), factor, 1e-9);
        EXPECT_NEAR(variables.find(L"LASTPOINT")->value().point[1], 20 * factor, 1e-9);
    };
    changeUnit(Zel::kMillimetre, true);
    expectLengths(25.4);
    run(L"U\n");
    expectLengths(1);
    run(L"REDO\n");
    expectLengths(25.4);
    // The variable already has this value, 4 times 25.4. Setting it again must not count as a step
    // of its own, so a single U takes back the change of unit.
    run(L"SETVAR HATCHSCALE 101.6\nU\n");
    expectLengths(1);
}

// They are round numbers in each system, so the sizes are only similar.
TEST_F(RealSizes, OfNewDimensionsAreSimilarInMetricAndImperialDrawings) {
    const auto sizes = [this](bool isMetric) {
        session().newDocument(isMetric);
        const XoDbDimensionData data =
            read<XoDbDimensionStyleTableRecord>(database()->header().id(XoDbSetting::CurrentDimensionStyle))->data();
        return std::array{data.textHeight,      data.gap,
                          data.arrowSize,       data.extensionOffset,
                          data.extensionBeyond, database()->header().real(XoDbSetting::DimensionRowIncrement)};
    };
    const auto inches = sizes(false), millimetres = sizes(true);
    for (size_t i = 0; i < inches.size(); ++i) {
        // Both sizes are brought to inches first. For instance, 2.5 millimetres against 0.18
        // inches gives about 0.55, well within the accepted range from a quarter to four times.
        const double ratio = Zel::convertUnits(millimetres[i], Zel::kMillimetre, Zel::kInch) / inches[i];
        EXPECT_TRUE(ratio > 0.25 && ratio < 4) << i << ": " << ratio;
    }
}

TEST_F(RealSizes, UndoOfAChangeOfUnitRestoresTheViews) {
    startDrawing(Zel::kInch);
    // Switching TILEMODE off goes to the layout, so that its viewports are among the views as well
    // as the records of the view tables.
    run(L"LINE\n0,0\n100,50\n\nSETVAR TILEMODE 0\n");
    const auto heights = [this] {
        std::vector<double> found;
        for (const XoRxClass* const kind : {XoDbAbstractViewTableRecord::desc(), XoDbViewport::desc()})
            for (const XoDbObjectId id : Zel::objectsOfClass(database(), kind))
                found.push_back(xodbViewData(read<XoDbObject>(id).get())->height);
        return found;
    };
    const std::vector<double> before = heights();
    ASSERT_GT(before.size(), 1u);
    // Views are matched by position, so the count is checked before any is compared. The tolerance
    // is relative, as view heights can be of very different size.
    const auto expectHeights = [&](double factor) {
        const std::vector<double> now = heights();
        ASSERT_EQ(now.size(), before.size());
        for (size_t i = 0; i < now.size(); ++i)
            EXPECT_NEAR(now[i], before[i] * factor, 1e-9 * before[i] * factor);
    };
    changeUnit(Zel::kMillimetre, true);
    expectHeights(25.4);
    run(L"U\n");
    expectHeights(1);
    run(L"REDO\n");
    expectHeights(25.4);
    // A second U after REDO shows that the repeated change can be undone just like the first one.
    run(L"U\n");
    expectHeights(1);
}
