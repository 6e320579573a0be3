/*
 * Tests the DXF writer and reader against in-memory drawings. Some tests fill a drawing, write it
 * to a string and check the raw group codes or read the string back into a second drawing. Others
 * build small files by hand from "code=value" pairs, read them, and compare the entities and the
 * exact text of the report. The builders dxfOf and section and the independent parser groupsOf
 * serve many of the tests, while each test creates its own drawings, so no test depends on the
 * order in which they run.
 */
#include "Samples.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/Viewport.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/objects/HiddenObjects.h"
#include "host/db/objects/Layout.h"
#include "host/db/objects/SortentsTable.h"
#include "host/gi/DrawRecorder.h"

namespace {

// A simple reader for group codes that is independent of the tested one.
struct Group {
    std::string name;
    // A multimap, because one group may repeat a code. A SECTION group, for example, also collects
    // the header variables, as they follow it without a code 0 of their own.
    std::multimap<int, std::string> values;
    // A code that is absent gives 0, so an expectation of 0 cannot tell a missing value from a
    // written zero. The text variant likewise gives an empty string.
    double real(int code) const { return values.contains(code) ? std::stod(values.find(code)->second) : 0; }
    std::string text(int code) const { return values.contains(code) ? values.find(code)->second : ""; }
};

// Reads two lines at a time, a code and its value. Code 0 starts a new group and later pairs are
// added to the last group, so pairs before the first code 0 are dropped.
std::vector<Group> groupsOf(const std::string& text) {
    std::vector<Group> groups;
    std::istringstream lines(text);
    for (std::string code, value; std::getline(lines, code) && std::getline(lines, value);) {
        // The writer must end its lines with CR LF. std::getline removes only the LF, so the CR is
        // still there to be checked. It is then cut from the value, while std::stoi ignores it
        // after the code.
        EXPECT_TRUE(code.ends_with('\r') && value.ends_with('\r'));
        value.pop_back();
        if (std::stoi(code) == 0)
            groups.push_back({value, {}});
        else if (!groups.empty())
            groups.back().values.emplace(std::stoi(code), value);
    }
    return groups;
}

std::vector<Group> named(const std::vector<Group>& groups, const std::string& name) {
    std::vector<Group> found;
    std::copy_if(groups.begin(), groups.end(), std::back_inserter(found),
                 [&](const Group& group) { return group.name == name; });
    return found;
}

// The format does not support it. Its centre is at x.
XoDbEntity* newSolid(double x) {
    auto* solid = new XoDb3dSolid;
    XoGePolyhedron body;
    // Steps of 1.05 radians are nearly 60 degrees, so the six vertices form a flat hexagon of
    // radius 1. It runs from about x - 1 to x + 1, so its centre rounds to x when x is a whole
    // number.
    for (int i = 0; i < 6; ++i)
        body.vertices.push_back({x + std::cos(i * 1.05), std::sin(i * 1.05), 0});
    body.faces.push_back({{{0, 1, 2, 3, 4, 5}}});
    solid->setBody(body);
    return solid;
}

// Adds a polyline with a bulge, a circle in a block, a reference with two attributes, a spline, a text, a solid, and a
// line on the second sheet.
void fill(XoDbDatabase& drawing) {
    auto* polyline = new XoDbPolyline;
    // The first vertex has bulge 1, a half circle to (4, 0), and a start width of 0.5. They are
    // expected later in the codes 42 and 40 of the first VERTEX.
    polyline->setVertices({{{0, 0}, 1, 0.5, 0}, {{4, 0}}, {{4, 3}}});
    polyline->setClosed(true);
    addEntity(drawing, polyline);
    const XoDbObjectId block = addBlock(drawing, L"Tür A");
    // The normal points down, so the centre that is written differs from the one given here. This
    // shows whether the writer converts to the coordinate system of the entity.
    addEntity(drawing, new XoDbCircle({1, 2, 0}, {0, 0, -1}, 5), block);
    auto* reference = new XoDbBlockReference({10, 20, 0}, block);
    for (const wchar_t* tag : {L"NUMBER", L"ROOM"}) {
        // The line break in the text and the umlaut in the block name are there for the encoding:
        // the first needs a caret code, the second a byte of the code page.
        auto* attribute = new XoDbAttribute({10, 21, 0}, L"two\nlines", {}, 0.25);
        attribute->setTag(tag);
        reference->appendAttribute(attribute);
    }
    addEntity(drawing, reference);
    addEntity(drawing, new XoDbSpline(std::vector<XoGePoint3d>{{0, 0, 0}, {1, 1, 0}, {2, 0, 0}}));
    auto* text = new XoDbText({5, 5, 0}, L"Text", {}, 0.5);
    text->setHorizontalMode(XoDbText::kCenter);
    text->setVerticalMode(XoDbText::kTop);
    text->setAlignmentPoint({6, 6, 0});
    addEntity(drawing, text);
    addEntity(drawing, newSolid(0));
    // The sheet is looked up and not created, so the drawing passed in must already have a layout
    // named "Layout2", as the tests that call this get from the default contents.
    const XoDbObjectId sheet = xodbLayoutManager().findLayout(L"Layout2", &drawing);
    addEntity(drawing, new XoDbLine({0, 0, 0}, {0, 7, 0}), XoDbOpened<XoDbLayout>(sheet)->blockId());
}

TEST(DxfDrawing, WritesStandardGroupCodes) {
    XoDbDatabase drawing;
    fill(drawing);
    std::string text;
    ASSERT_EQ(xodbWriteDxf(drawing, 16, 23, text), ErrorStatus::Ok);
    const std::vector<Group> groups = groupsOf(text);
    EXPECT_EQ(groups.back().name, "EOF");
    std::string sections;
    for (const Group& section : named(groups, "SECTION"))
        sections += section.text(2) + " ";
    EXPECT_EQ(sections, "HEADER TABLES BLOCKS ENTITIES ");
    // The search starts at the ENTITIES section, so that vertices inside block definitions, which
    // come earlier in the file, are not mistaken for those of the model.
    const auto inModel =
        std::find_if(groups.begin(), groups.end(), [](const Group& group) { return group.text(2) == "ENTITIES"; });
    const auto vertices = named({inModel, groups.end()}, "VERTEX");
    EXPECT_EQ(vertices[0].real(42), 1);
    EXPECT_EQ(vertices[0].real(40), 0.5);
    EXPECT_EQ(vertices[1].real(10), 4);
    // The value 1 in code 70 marks the polyline as closed.
    EXPECT_EQ(named(groups, "POLYLINE")[0].real(70), 1);
    const auto circles = named(groups, "CIRCLE");
    // The circle exists once, in the block definition. A second one would mean that the reference
    // had been exploded. The check is an ASSERT because the next lines index the result.
    ASSERT_EQ(circles.size(), 1u);
    // For the normal (0, 0, -1) the x axis of that system is (-1, 0, 0), so the centre x of 1
    // becomes -1.
    EXPECT_EQ(circles[0].real(10), -1);  // in the coordinate system of its normal
    EXPECT_EQ(circles[0].real(230), -1);
    EXPECT_EQ(named(groups, "INSERT")[0].text(2), "T\xFCr A");
    const auto attributes = named(groups, "ATTRIB");
    ASSERT_EQ(attributes.size(), 2u);
    EXPECT_EQ(attributes[1].text(2), "ROOM");
    // A control character is written as a caret and the character 64 places above it: the line
    // feed is 10, and 74 is "J".
    EXPECT_EQ(attributes[0].text(1), "two^Jlines");
}

// Compares two written files byte for byte, which covers whatever the writer puts out but not what
// it leaves out. The extents of the model are compared as well, so a loss in the first writing
// shows up there.
TEST(DxfDrawing, ReadingAndWritingAgainGivesTheSameFile) {
    // The copy starts without default contents, so what it writes afterwards has to come from the
    // file that was read.
    XoDbDatabase drawing, copy({.defaultContents = false});
    fill(drawing);
    std::string text, again;
    XoDbDxfReport report;
    xodbWriteDxf(drawing, 17, 33, text);
    ASSERT_EQ(xodbReadDxf(copy, text, &report), ErrorStatus::Ok);
    EXPECT_EQ(report.text(), L"");
    // Both writings must use the same precision and version arguments, or the texts would differ
    // for that reason alone.
    xodbWriteDxf(copy, 17, 33, again);
    EXPECT_TRUE(again == text);
    // Joins the boxes of the entities in model space and skips those that have none. The line on
    // the second sheet is not measured, so only the comparison of the texts covers it.
    const auto extents = [](XoDbDatabase& of) {
        XoDbExtents all, box;
        for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(of.modelSpaceId())->entityIds())
            if (XoDbOpened<XoDbEntity>(id)->getGeomExtents(box) == ErrorStatus::Ok)
                all.addExt(box);
        return all;
    };
    EXPECT_TRUE(extents(copy).minPoint().isEqualTo(extents(drawing).minPoint(), {1e-6, 1e-6}));
    EXPECT_TRUE(extents(copy).maxPoint().isEqualTo(extents(drawing).maxPoint(), {1e-6, 1e-6}));
}

XoDbObjectIdArray modelOf(XoDbDatabase& drawing) {
    return XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds();
}

TEST(DxfDrawing, KeepsSettingsAndProperties) {
    XoDbDatabase drawing, copy;
    drawing.header().set(XoDbSetting::LinetypeScale, 5.0);
    drawing.header().set(XoDbSetting::InsertionBase, XoGePoint3d(7, 8, 9));
    const XoDbObjectId layer = xodbFindRecord(drawing, XoDbTable::Layers, L"0");
    // The opened layer is a temporary that lasts only for this statement, so it is closed again
    // before the drawing is written.
    XoDbOpened<XoDbLayerTableRecord>(layer, XoDb::OpenMode::ForWrite)->setPlottable(false);
    auto* reference = new XoDbBlockReference({}, addBlock(drawing, L"B"));
    auto* attribute = new XoDbAttribute({}, L"7", {}, 1);
    attribute->setColorIndex(3);
    reference->appendAttribute(attribute);
    // With false, the value is not passed on to the attributes of the reference. The attribute
    // must therefore still have colour 3 and linetype scale 1 at the end, while the reference has
    // 1 and 2.5.
    reference->setColorIndex(1, false);
    reference->setLinetypeScale(2.5, false);
    addEntity(drawing, reference);

    std::string text;
    XoDbDxfReport written, read;
    ASSERT_EQ(xodbWriteDxf(drawing, 17, XoDb::kCurrentVersion, text, &written), ErrorStatus::Ok);
    ASSERT_EQ(xodbReadDxf(copy, text, &read), ErrorStatus::Ok);
    EXPECT_TRUE(written.isEmpty() && read.isEmpty());
    EXPECT_EQ(copy.header().real(XoDbSetting::LinetypeScale), 5);
    EXPECT_TRUE(copy.header().point(XoDbSetting::InsertionBase).isEqualTo({7, 8, 9}));
    const XoDbObjectId copiedLayer = xodbFindRecord(copy, XoDbTable::Layers, L"0");
    EXPECT_FALSE(XoDbOpened<XoDbLayerTableRecord>(copiedLayer)->isPlottable());
    const XoDbOpened<XoDbBlockReference> copied(modelOf(copy).front());
    EXPECT_EQ(copied->colorIndex(), 1);
    EXPECT_EQ(copied->linetypeScale(), 2.5);
    const XoDbOpened<XoDbAttribute> part(copied->attributeIds().front());
    EXPECT_EQ(part->colorIndex(), 3);
    EXPECT_EQ(part->linetypeScale(), 1);
}

// Returns a file with the given pairs, which are written as "code=value" and separated by semicolons.
std::string dxfOf(std::string pairs) {
    std::replace_if(
        pairs.begin(), pairs.end(), [](char c) { return c == '=' || c == ';'; }, '\n');
    return pairs + "0\nEOF\n";
}

// The pairs must be empty or end with a semicolon, otherwise the 0 of ENDSEC would be joined to
// the last value.
std::string section(const std::string& name, const std::string& pairs) {
    return "0=SECTION;2=" + name + ";" + pairs + "0=ENDSEC;";
}

const std::string kAtOrigin = "10=0;20=0;";
// Built from kAtOrigin, which must stay above it, since constants of one source file are
// initialised in the order in which they are defined.
const std::string kLine = "0=LINE;" + kAtOrigin + "11=1;21=0;";

XoDbExtents extentsOf(XoDbObjectId id) {
    XoDbExtents box;
    EXPECT_EQ(XoDbOpened<XoDbEntity>(id)->getGeomExtents(box), ErrorStatus::Ok);
    return box;
}

TEST(DxfDrawing, KeepsTheDrawOrderAndWhatIsHidden) {
    XoDbDatabase drawing, copy;
    XoDbObjectIdArray ids;
    // The x of each entity serves as its name: the lines are at 0, 1 and 2 and the solid is at 4,
    // so the centre identifies them after reading, when the ids are different.
    for (const double x : {0.0, 1.0, 2.0})
        ids.append(addEntity(drawing, new XoDbLine({x, 0, 0}, {x, 9, 0})));
    ids.append(addEntity(drawing, newSolid(4)));
    {
        const XoDbOpened<XoDbBlockTableRecord> space(drawing.modelSpaceId(), XoDb::OpenMode::ForWrite);
        XoDbSortentsTable* order = nullptr;
        ASSERT_EQ(space->openDrawOrder(order, XoDb::OpenMode::ForWrite, true), ErrorStatus::Ok);
        // Moving the line at 2 to the bottom gives the draw order 2, 0, 1, 4. The entities with
        // the indices 1 and 3, the line at 1 and the solid, are then hidden.
        EXPECT_EQ(order->moveToBottom({ids[2]}), ErrorStatus::Ok);
        // The table comes back as a plain pointer and needs an explicit close, unlike the block
        // record, which closes at the end of this scope. Both must be closed before the drawing is
        // written.
        order->close();
        for (const int hidden : {1, 3})
            XoDbOpened<XoDbEntity>(ids[hidden], XoDb::OpenMode::ForWrite)->setVisible(false);
    }
    std::string text;
    XoDbDxfReport report;
    xodbWriteDxf(drawing, 16, XoDb::kCurrentVersion, text, &report);
    EXPECT_TRUE(report.leftOut.empty()) << xoToUtf8(report.text());
    // The solid has to be written in another form. Doing so must not leave it visible in the
    // source drawing.
    EXPECT_FALSE(XoDbOpened<XoDbEntity>(ids[3])->isVisible());

    ASSERT_EQ(xodbReadDxf(copy, text), ErrorStatus::Ok);
    std::string read;
    for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(copy.modelSpaceId())->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        const bool isHidden = !entity->isVisible();
        // The set of hidden objects must agree with the visibility of each entity. It is compared
        // before the next line makes the entity visible.
        EXPECT_EQ(xodbHiddenObjects(copy).contains(id), isHidden);
        entity->setVisible(true);
        XoDbExtents box;
        entity->getGeomExtents(box);
        read += std::to_string(std::lround(box.centre().x)) + (isHidden ? " hidden " : " ");
    }
    // The entities of the copy come in draw order, so the order of the file itself carries it, and
    // both hidden ones are still hidden.
    EXPECT_EQ(read, "2 0 1 hidden 4 hidden ");
}

TEST(DxfDrawing, RefusesTruncatedFiles) {
    const std::string whole = dxfOf(section("ENTITIES", kLine + "0=CIRCLE;" + kAtOrigin + "40=3;"));
    XoDbDatabase drawing;
    for (const char* empty : {"no drawing\nat all\n", "0\nEOF\n", "999\na remark\n0\nEOF\n"})
        EXPECT_EQ(xodbReadDxf(drawing, empty), ErrorStatus::DamagedDrawing) << empty;
    // Tries each shorter beginning of the file except the one that lacks only the last line break.
    // The longest one tried ends in "EO", so a file counts as complete only with its EOF marker.
    for (size_t length = 0; length + 1 < whole.size(); ++length)
        EXPECT_EQ(xodbReadDxf(drawing, whole.substr(0, length)), ErrorStatus::DamagedDrawing) << length;
    // The same drawing was used for all the failed attempts, so an empty model shows that a
    // refused file leaves no entities behind, even if it was cut off after the line.
    EXPECT_TRUE(modelOf(drawing).isEmpty());
    // An empty line and the old end-of-file character 0x1A after the marker are no damage.
    EXPECT_EQ(xodbReadDxf(drawing, whole + "\n\x1A"), ErrorStatus::Ok);
}

// Checks that losses are counted by kind. The two lines in *Paper_Space0 appear as one further
// layout and not as entities, while the empty *Paper_Space1 is not mentioned, since nothing in it
// is lost.
TEST(DxfDrawing, ReportsDataThatIsNotRead) {
    const std::string blocks =
        section("BLOCKS", "0=BLOCK;2=B;0=POINT;" + kAtOrigin +
                              "0=ENDBLK;0=BLOCK;2=*Paper_Space0;0=LINE;0=LINE;0=ENDBLK;"
                              "0=BLOCK;2=*Paper_Space1;0=ENDBLK;0=BLOCK;2=$MODEL_SPACE;0=ENDBLK;");
    // Only the weight 35 here and the 50 of the layer Walls count as lineweights. The values -1
    // and -3 refer to the layer or the default and lose nothing. The array would have 30000 times
    // 30000 references, so it must be reduced before any are created.
    const std::string entities =
        section("ENTITIES", "0=WIPEOUT;0=WIPEOUT;0=CIRCLE;40=-3;" + kLine + "6=DASHED;370=35;" + kLine +
                                "370=-1;1001=TEST;0=INSERT;2=B;70=30000;71=30000;" + kAtOrigin);
    const std::string tables = section("TABLES", "0=LAYER;2=0;370=-3;0=LAYER;2=Walls;370=50;");
    XoDbDatabase drawing;
    XoDbDxfReport report;
    ASSERT_EQ(xodbReadDxf(drawing, dxfOf(tables + blocks + entities), &report), ErrorStatus::Ok);
    EXPECT_EQ(xoToUtf8(report.text()),
              "Left out: CIRCLE (1), WIPEOUT (2), extended data (1), further layouts (1), lineweights (2). "
              "Changed: oversized arrays to a single reference (1), undefined linetypes to ByLayer (1).");
    // Two lines and the single reference remain. The wipeouts and the circle with a negative
    // radius are left out.
    EXPECT_EQ(modelOf(drawing).length(), 3);
    EXPECT_TRUE(xodbFindRecord(drawing, XoDbTable::Blocks, L"$MODEL_SPACE").isNull());
}

TEST(DxfDrawing, ReportsRecordsAndFlagsThatItHasNoPlaceFor) {
    // The cases mostly come in pairs, one that must be reported and a similar one that must not.
    // Attribute flags of 3, which is 1 + 2, are kept, but 12, which is 4 + 8, is reported. A draw
    // order table without any entries is not reported either, so the two tables count as one.
    const struct {
        std::string section, pairs, report;
    } cases[] = {
        {"HEADER", "9=$LTSCALE;40=2.0;9=$INSBASE;10=1.0;20=2.0;30=0.0;", ""},
        {"HEADER", "9=$LTSCALE;40=0.0;", "Left out: the linetype scale of the drawing (1)."},
        {"TABLES", "0=LTYPE;2=GAS;49=1.0;74=2;9=GAS;49=-1.0;74=0;", "Left out: texts and shapes in linetypes (1)."},
        {"TABLES", "0=LTYPE;2=DASHED;49=1.0;74=0;49=-1.0;74=0;", ""},
        {"TABLES", "0=DIMSTYLE;2=STANDARD;0=DIMSTYLE;2=Mine;", "Left out: DIMSTYLE (1)."},
        {"TABLES", "0=STYLE;2=A;3=txt;4=;0=STYLE;2=B;3=txt;4=bigfont;", "Left out: fonts for Asian letters (1)."},
        {"OBJECTS", "0=SPATIAL_FILTER;5=1F;70=2;", "Left out: SPATIAL_FILTER (1)."},
        {"OBJECTS", "0=DICTIONARY;3=MY_APP;0=XRECORD;1=important;", "Left out: XRECORD (1)."},
        {"OBJECTS", "0=SORTENTSTABLE;330=1F;0=SORTENTSTABLE;330=1F;331=2A;5=2B;", "Left out: SORTENTSTABLE (1)."},
        {"ENTITIES", "0=ATTDEF;2=NO;1=7;70=12;" + kAtOrigin, "Left out: flags of attributes (1)."},
        {"ENTITIES", "0=ATTDEF;2=NO;1=7;70=3;" + kAtOrigin, ""},
    };
    for (const auto& c : cases) {
        XoDbDatabase drawing;
        XoDbDxfReport report;
        ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section(c.section, c.pairs)), &report), ErrorStatus::Ok);
        EXPECT_EQ(xoToUtf8(report.text()), c.report) << c.pairs;
    }
}

TEST(DxfDrawing, ReportsBadNumbersAndLeavesOutEntitiesWithBadCoordinates) {
    // Each bad value is used four times: in a coordinate of the line and of both polylines, and in
    // the width factor of the text. Hence the count of 4 for the number, but only three lost
    // entities. "1e999" is bad because it overflows.
    for (const char* bad : {"nan", "inf", "abc", "", "1,5", "1e999"}) {
        const std::string value = std::string("=") + bad + ";";
        XoDbDatabase drawing;
        XoDbDxfReport report;
        ASSERT_EQ(xodbReadDxf(
                      drawing,
                      dxfOf(section("ENTITIES", "0=LINE;10=0;20=0;21=0;11" + value + "0=LWPOLYLINE;10=0;20=0;10=1;20" +
                                                    value + "0=POLYLINE;0=VERTEX;" + kAtOrigin + "0=VERTEX;20=0;10" +
                                                    value + "0=SEQEND;0=TEXT;1=kept;" + kAtOrigin + "41" + value)),
                      &report),
                  ErrorStatus::Ok);
        EXPECT_EQ(xoToUtf8(report.text()),
                  std::string("Left out: LINE (1), LWPOLYLINE (1), POLYLINE (1), the number \"") + bad + "\" (4).");
        ASSERT_EQ(modelOf(drawing).length(), 1);
        // A bad value that is no coordinate does not cost the entity. The width factor stays at
        // its default of 1.
        EXPECT_EQ(XoDbOpened<XoDbText>(modelOf(drawing).front())->widthFactor(), 1);
    }
    const struct {
        const char* text;
        double value;
    } good[] = {{"+1.5", 1.5}, {"  2. ", 2}, {".5E+01", 5}, {"1e-999", 0}};
    // Signs, surrounding spaces and a missing digit on one side of the point are accepted. Unlike
    // an overflow, the underflow of "1e-999" is no error and gives 0.
    for (const auto& c : good) {
        XoDbDatabase drawing;
        XoDbDxfReport report;
        xodbReadDxf(drawing, dxfOf(section("ENTITIES", std::string("0=POINT;20=0;10=") + c.text + ";")), &report);
        EXPECT_TRUE(report.isEmpty()) << c.text;
        EXPECT_EQ(XoDbOpened<XoDbPoint>(modelOf(drawing).front())->position().x, c.value) << c.text;
    }
}

TEST(DxfDrawing, LeavesOutEntitiesThatLackACoordinate) {
    // A coordinate must not be filled in with 0 or taken from a neighbouring vertex. In the first
    // light polyline the y of 4 has no x before it, and in the second the x of 3 has no y. The
    // vertex with flag 16 only controls a spline and is dropped, so it may lack its point.
    const struct {
        const char *pairs, *report;
    } cases[] = {
        {"0=LINE;10=1;20=2;21=4;", "Left out: LINE (1)."},
        {"0=LINE;10=1;20=2;11=3;21=4;", ""},
        {"0=POINT;10=1;", "Left out: POINT (1)."},
        {"0=ARC;10=1;20=2;40=3;50=90;", "Left out: ARC (1)."},
        {"0=LWPOLYLINE;10=1;20=2;20=4;10=5;20=6;", "Left out: LWPOLYLINE (1)."},
        {"0=LWPOLYLINE;10=1;20=2;10=3;10=5;20=6;", "Left out: LWPOLYLINE (1)."},
        {"0=LWPOLYLINE;10=1;20=2;10=5;", "Left out: LWPOLYLINE (1)."},
        {"0=POLYLINE;0=VERTEX;10=1;20=2;0=VERTEX;20=4;0=SEQEND;", "Left out: POLYLINE (1)."},
        {"0=POLYLINE;0=VERTEX;70=16;0=VERTEX;10=1;20=2;0=VERTEX;10=3;20=4;0=SEQEND;",
         "Changed: splines to plain polylines (1)."},
        {"0=SOLID;10=1;20=2;11=3;21=4;", "Left out: SOLID (1)."},
        {"0=TEXT;1=a;10=1;20=2;72=1;21=3;", "Left out: TEXT (1)."},
    };
    for (const auto& c : cases) {
        XoDbDatabase drawing;
        XoDbDxfReport report;
        ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section("ENTITIES", c.pairs)), &report), ErrorStatus::Ok);
        EXPECT_EQ(xoToUtf8(report.text()), c.report) << c.pairs;
    }
}

TEST(DxfDrawing, ReadsEntitiesWithoutOptionalPoints) {
    XoDbDatabase drawing;
    ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section("ENTITIES",
                                                 "0=3DFACE;10=0;20=0;11=4;21=0;12=4;22=3;"
                                                 "0=TEXT;1=a;10=1;20=2;72=1;"))),
              ErrorStatus::Ok);
    const XoDbObjectIdArray ids = modelOf(drawing);
    ASSERT_EQ(ids.length(), 2);
    // Without a fourth corner, the third one is repeated.
    EXPECT_TRUE(XoDbOpened<XoDbFace>(ids[0])->vertexAt(3).isEqualTo({4, 3, 0}));
    // A centred text without an alignment point uses its position instead. This differs from the
    // half given point in the test above, which costs the entity.
    EXPECT_TRUE(XoDbOpened<XoDbText>(ids[1])->alignmentPoint().isEqualTo({1, 2, 0}));
}

TEST(DxfDrawing, ReadsLightPolylinesArraysUnlistedLayersAndTheUnit) {
    // The remark with code 999 stands between the x and the y of a vertex and must not separate
    // them. The layer Walls is in no table and has to be created on reading.
    const std::string text =
        dxfOf(section("HEADER", "9=$INSUNITS;70=6;") + section("BLOCKS", "0=BLOCK;2=B;" + kLine + "0=ENDBLK;") +
              section("ENTITIES",
                      "0=LWPOLYLINE;8=Walls;90=3;70=1;38=2;10=0;20=0;42=1;10=4;999=a remark;20=0;10=4;20=3;"
                      "0=INSERT;2=B;10=100;20=0;41=2;50=90;70=3;71=2;44=10;45=20;66=1;"
                      "0=ATTRIB;2=NO;1=7;10=100;20=0;0=SEQEND;"));
    XoDbDatabase drawing;
    ASSERT_EQ(xodbReadDxf(drawing, text), ErrorStatus::Ok);
    EXPECT_EQ(drawing.header().integer(XoDbSetting::InsertionUnits), XoDbUnits::Metres);
    // The file does not contain $MEASUREMENT, so the metric setting must follow from the unit.
    EXPECT_EQ(drawing.header().integer(XoDbSetting::Measurement), 1);
    const XoDbObjectIdArray ids = modelOf(drawing);
    // One polyline and 3 times 2 references, because the array is resolved into single ones.
    ASSERT_EQ(ids.length(), 7);

    const XoDbOpened<XoDbPolyline> polyline(ids.front());
    ASSERT_TRUE(polyline && polyline->isClosed());
    EXPECT_EQ(polyline->layer(), L"Walls");
    EXPECT_EQ(polyline->bulgeAt(0), 1);
    EXPECT_TRUE(polyline->worldPointAt(2).isEqualTo({4, 3, 2}));

    const XoDbOpened<XoDbBlockReference> last(ids.back());  // the third column of the second row, rotated
    // The offset is 2 columns of 10 and 1 row of 20, so (20, 20). Turned by 90 degrees it becomes
    // (-20, 20), and added to (100, 0) it gives (80, 20). The x scale of 2 does not stretch the
    // spacing. The attribute moves by the same offset.
    EXPECT_TRUE(last->position().isEqualTo({80, 20, 0}));
    ASSERT_EQ(last->attributeIds().length(), 1);
    EXPECT_TRUE(XoDbOpened<XoDbAttribute>(last->attributeIds().front())->position().isEqualTo({80, 20, 0}));
}

TEST(DxfDrawing, AMissingUnitMeansNone) {
    // $MEASUREMENT alone says only that a drawing is metric, so no unit is derived from it.
    const struct {
        const char* header;
        int unit;
    } cases[] = {{"", XoDbUnits::None},
                 {"9=$MEASUREMENT;70=1;", XoDbUnits::None},
                 {"9=$INSUNITS;70=0;", XoDbUnits::None},
                 {"9=$INSUNITS;70=1;", XoDbUnits::Inches}};
    for (const auto& c : cases) {
        XoDbDatabase drawing;
        ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section("HEADER", c.header))), ErrorStatus::Ok);
        EXPECT_EQ(drawing.header().integer(XoDbSetting::InsertionUnits), c.unit) << c.header;
    }
}

// By their handles, drawings that show the file find the same entities in its next version.
TEST(DxfDrawing, EntitiesKeepTheirHandles) {
    const std::string block = "0=BLOCK;2=B;0=POINT;5=3;10=3;20=0;0=ENDBLK;";
    const auto pointAt = [](const std::string& handle, int x) {
        return "0=POINT;" + handle + "10=" + std::to_string(x) + ";20=0;";
    };
    // These are the difficult handles: one used twice, a missing one and a very large one. Each of
    // the points must still be read. Where a handle is looked up below, the x equals its value, so
    // for the handle 1 the first point must win.
    const std::string others = pointAt("5=1;", 1) + pointAt("5=1;", 2) + pointAt("", 4) + pointAt("5=FFFFFFFFFF;", 5);
    // The optional first point has the handle A9, which lies above the seed of 2D. The layer
    // without a handle is read before the entities and must not take one that a later entity
    // needs, such as 2B.
    for (const std::string& first : {pointAt("5=A9;", 9), std::string()}) {
        XoDbDatabase drawing({.defaultContents = false});
        ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section("HEADER", "9=$HANDSEED;5=2D;") +
                                             section("TABLES", "0=LAYER;2=Walls;") + section("BLOCKS", block) +
                                             section("ENTITIES", first + pointAt("5=2B;", 43) + others))),
                  ErrorStatus::Ok);
        for (const int handle : {1, 3, 0x2B})
            EXPECT_EQ(XoDbOpened<XoDbPoint>(drawing.idOfHandle(XoDbHandle(handle)))->position().x, handle);
        // The seed 2D says that lower handles were already given out. As no object in the file has
        // 2C, it must stay free and not go to a new object.
        EXPECT_TRUE(drawing.idOfHandle(XoDbHandle(0x2C)).isNull()) << "An erased object had this handle.";
        EXPECT_EQ(modelOf(drawing).length(), first.empty() ? 5 : 6);
        // The very large handle must not use up the range, so adding new objects still has to
        // work.
        EXPECT_FALSE(addEntity(drawing, new XoDbPoint(XoGePoint3d())).isNull());
    }
}

TEST(DxfDrawing, DecodesTextAndKeepsItWhenWritten) {
    // Bytes are tried against the code page and UTF-8. FC alone is not valid UTF-8 and is read as
    // code page 1252. The pair D83D, DE00 is joined to U+1F600. An escaped backslash before
    // "U+0041" must not be decoded a second time. Some literals are split because a following "c"
    // would count as a further hex digit.
    const struct {
        std::string codePage, bytes;
        std::wstring text;
    } cases[] = {
        {"", "K\\U+00FCche", L"Küche"},
        {"",
         "K\xC3\xBC"
         "che",
         L"Küche"},
        {"",
         "K\xFC"
         "che \x80",
         L"Küche €"},
        {"ANSI_1251", "\xC4\xEE\xEC", L"Дом"},
        {"ANSI_99999", "\xFC", L"ü"},
        {"ANSI_936", "\xC7\xBD", L"墙"},  // would be an "ǽ" in UTF-8
        {"ANSI_936", "\xE5\xA2\x99", L"墙"},
        {"ANSI_936;9=$VER;1=XX1021", "\xC2\xB1 0.000", L"± 0.000"},
        {"", "\\U+D83D\\U+DE00", L"\U0001F600"},
        {"", "\\U+005CU+0041 m^ 2 m^2", L"\\U+0041 m^2 m^2"},
        {"", "\\U+00C3\\U+00BC", L"Ã¼"},  // its bytes in code page 1252 are an "ü" in UTF-8
    };
    for (const auto& c : cases) {
        XoDbDatabase drawing, copy;
        std::string written;
        ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section("HEADER", "9=$DWGCODEPAGE;3=" + c.codePage + ";") +
                                             section("ENTITIES", "0=TEXT;" + kAtOrigin + "1=" + c.bytes + ";"))),
                  ErrorStatus::Ok);
        ASSERT_EQ(xodbWriteDxf(drawing, 16, XoDb::kCurrentVersion, written), ErrorStatus::Ok);
        ASSERT_EQ(xodbReadDxf(copy, written), ErrorStatus::Ok);
        // The second drawing was read from the written file, so the encoding of the writer is
        // tested with the same expectation.
        for (XoDbDatabase* each : {&drawing, &copy})
            EXPECT_EQ(xoToUtf8(XoDbOpened<XoDbText>(modelOf(*each).front())->textString()), xoToUtf8(c.text));
    }
}

// Other programs refuse names with codes such as "\U+00FC".
TEST(DxfDrawing, WritesNamesInACodePageThatHasThem) {
    // The page depends on the names of the blocks. "Door" fits any page and leaves the choice to
    // the other name. If no page fits, 1252 is used with escapes, and the report says so.
    const struct {
        std::vector<const wchar_t*> names;  // of blocks
        std::string codePage, last;
    } cases[] = {
        {{L"Tür"}, "ANSI_1252", "T\xFCr"},
        {{L"Łuk"}, "ANSI_1250", "\xA3uk"},
        {{L"Door", L"Стены"}, "ANSI_1251", "\xD1\xF2\xE5\xED\xFB"},
        {{L"ประตู"}, "ANSI_874", "\xBB\xC3\xD0\xB5\xD9"},
        {{L"壁"}, "ANSI_932", "\x95\xC7"},
        {{L"墙"}, "ANSI_936", "\xC7\xBD"},
        {{L"Łódź", L"Дом"}, "ANSI_1252", "\\U+0414\\U+043E\\U+043C"},  // No page has both names.
    };
    for (const auto& c : cases) {
        XoDbDatabase drawing, copy;
        for (const wchar_t* name : c.names)
            addBlock(drawing, name);
        const wchar_t* const price = L"¥1000 — £5";  // Some pages have similar characters.
        // Pages 1250 and 1251 have neither the yen nor the pound sign, yet they are expected for
        // some names, so texts do not affect the choice. Characters that the page lacks must come
        // back exactly and not as similar ones.
        addEntity(drawing, new XoDbText({}, price, {}, 1));
        std::string text;
        XoDbDxfReport report;
        ASSERT_EQ(xodbWriteDxf(drawing, 16, XoDb::kCurrentVersion, text, &report), ErrorStatus::Ok);
        EXPECT_EQ(report.lacksCodePage, c.last.starts_with("\\U+"));
        const std::vector<Group> groups = groupsOf(text);
        // Header variables have no code 0 of their own and so belong to the first SECTION group,
        // where code 3 holds the code page.
        EXPECT_EQ(named(groups, "SECTION")[0].text(3), c.codePage);
        EXPECT_EQ(named(groups, "BLOCK").back().text(2), c.last);
        ASSERT_EQ(xodbReadDxf(copy, text), ErrorStatus::Ok);
        for (const wchar_t* name : c.names)
            EXPECT_FALSE(xodbFindRecord(copy, XoDbTable::Blocks, name).isNull()) << xoToUtf8(name);
        EXPECT_EQ(xoToUtf8(XoDbOpened<XoDbText>(modelOf(copy).front())->textString()), xoToUtf8(price));
    }
}

// Programs that write the oldest form describe the view only in extended data, under their own name.
TEST(DxfDrawing, ReadsTheViewOfViewportsFromExtendedData) {
    XoDbDatabase drawing, copy;
    auto* window = new XoDbViewport;
    window->setWidth(4);
    window->setHeight(3);
    const XoDbViewData view{.centre = {5, 6},
                            .height = 30,
                            .width = 40,
                            .target = {1, 2, 3},
                            .direction = {1, -1, 1},
                            .twist = 0.5,
                            .lensLength = 35,
                            .isPerspective = true,
                            .isBackClipOn = true,
                            .frontClip = 7,
                            .backClip = -8,
                            .visualStyleId = {}};
    ASSERT_EQ(window->setView(view), ErrorStatus::Ok);
    window->freezeLayersInViewport({xodbLayerId(drawing, L"0")});
    addEntity(drawing, window, drawing.paperSpaceId());
    std::string text, old, again;
    xodbWriteDxf(drawing, 17, XoDb::kCurrentVersion, text);

    // Turns the new file into the older form: within VIEWPORT entities the codes listed below are
    // dropped, and the application name of extended data is replaced everywhere. The flag changes
    // only at a code 0 and holds until the next one. Values keep their CR, hence the "\r" in the
    // comparisons.
    bool isInViewport = false;
    std::istringstream lines(text);
    for (std::string code, value; std::getline(lines, code) && std::getline(lines, value);) {
        static const std::set<int> kLaterCodes{12, 22, 16, 26, 36, 17, 27, 37, 42, 43, 44, 45, 51, 90};
        const int number = std::stoi(code);
        isInViewport = number == 0 ? value == "VIEWPORT\r" : isInViewport;
        if (!isInViewport || !kLaterCodes.contains(number))
            old += code + "\n" + (number == 1001 ? "OTHER\r" : value) + "\n";
    }
    XoDbDxfReport report;
    ASSERT_EQ(xodbReadDxf(copy, old, &report), ErrorStatus::Ok);
    EXPECT_EQ(report.text(), L"");
    xodbWriteDxf(copy, 17, XoDb::kCurrentVersion, again);
    // The first half makes sure that the filter removed something. The second shows that the view
    // and the frozen layers were fully restored from the extended data.
    EXPECT_TRUE(old != text && again == text);
}

// Later programs name the frozen layers by their handles.
TEST(DxfDrawing, ReadsLayersThatAreFrozenInAViewport) {
    // The handle " 02c" has a space, a leading zero and a small letter and still means 2C. FF
    // belongs to no layer and is skipped without a report. A boundary handle of 0 means that there
    // is none.
    const std::string layers = "0=LAYER;5=2A;2=Walls;0=LAYER;5=2B;2=Doors;0=LAYER;5=2C;2=Notes;",
                      window =
                          "0=VIEWPORT;67=1;10=0;20=0;40=4;41=3;68=2;69=2;12=0;22=0;16=0;26=0;36=1;17=0;27=0;45=30;",
                      frozen = "331=2A;331= 02c;331=FF;90=32864;";
    const struct {
        std::string boundary, report;
    } cases[] = {{"", ""}, {"340=0;", ""}, {"340=3D;", "Left out: clip boundaries of viewports (1)."}};
    for (const auto& c : cases) {
        XoDbDatabase drawing;
        XoDbDxfReport report;
        ASSERT_EQ(
            xodbReadDxf(drawing, dxfOf(section("TABLES", layers) + section("ENTITIES", window + frozen + c.boundary)),
                        &report),
            ErrorStatus::Ok);
        EXPECT_EQ(xoToUtf8(report.text()), c.report);
        // The viewport from the file is the last entity, whatever the paper space of a new drawing
        // already contains.
        const XoDbObjectId last = XoDbOpened<XoDbBlockTableRecord>(drawing.paperSpaceId())->entityIds().back();
        EXPECT_EQ(XoDbOpened<XoDbViewport>(last)->frozenLayers(),
                  XoDbObjectIdArray({xodbLayerId(drawing, L"Walls"), xodbLayerId(drawing, L"Notes")}));
    }
}

// Their own class and the embedded text use codes of the first line for other values.
TEST(DxfDrawing, ReadsTheFirstLineOfAttributesWithSeveral) {
    // After the class marker, 71 no longer means mirroring and 11 and 21 are no alignment point.
    // After code 101, the 41, 50 and 1 belong to the embedded text, so 45 must not become the
    // width factor, nor 90 the rotation, nor "all" the text.
    const std::string line = "100=Entity;8=0;100=Text;10=1;20=2;40=0.5;1=first;100=Attribute;2=ROOM;70=0;",
                      others = "71=2;72=0;11=7;21=7;101=Embedded Object;70=1;10=1;20=2;40=0.5;41=45;50=90;74=3;1=all;";
    const std::string reference = "0=INSERT;2=B;66=1;" + kAtOrigin + "0=ATTRIB;";
    for (const std::string& kind : {std::string("0=ATTDEF;"), reference}) {
        XoDbDatabase drawing;
        XoDbDxfReport report;
        ASSERT_EQ(xodbReadDxf(drawing,
                              dxfOf(section("BLOCKS", "0=BLOCK;2=B;" + kAtOrigin + "0=ENDBLK;") +
                                    section("ENTITIES", kind + line + others)),
                              &report),
                  ErrorStatus::Ok);
        EXPECT_EQ(xoToUtf8(report.text()), "Left out: further lines of attributes (1).");
        XoDbObjectId id = modelOf(drawing).front();
        // For the second kind the model contains the reference, so the id is replaced by that of
        // its attribute. For a definition the cast fails and the id stays as it is.
        if (const XoDbOpened<XoDbBlockReference> owner(id); owner)
            id = owner->attributeIds().front();
        const XoDbOpened<XoDbText> text(id);
        EXPECT_EQ(text->textString(), L"first");
        EXPECT_EQ(text->widthFactor(), 1);
        EXPECT_EQ(text->rotation(), 0);
        EXPECT_FALSE(text->isMirroredInX());
        EXPECT_TRUE(text->isDefaultAlignment());
    }
}

// The counterpart to the test above: without an embedded object, 41 and 50 after the class marker
// do apply to the text. The angle of 90 degrees is stored in radians, and std::acos(0) is half of
// pi.
TEST(DxfDrawing, ReadsAttributesWhoseOwnClassHasTheValuesOfTheText) {
    XoDbDatabase drawing;
    const std::string attribute = "0=ATTDEF;100=Entity;8=0;100=Text;10=1;20=2;40=0.5;1=one;100=Attribute;2=ROOM;70=0;";
    ASSERT_EQ(xodbReadDxf(drawing, dxfOf(section("ENTITIES", attribute + "41=2;50=90;"))), ErrorStatus::Ok);
    const XoDbOpened<XoDbText> text(modelOf(drawing).front());
    EXPECT_EQ(text->widthFactor(), 2);
    EXPECT_NEAR(text->rotation(), std::acos(0), 1e-12);
}

// Ten levels of ten references each contain 1e10 lines.
TEST(DxfDrawing, MeasuresDeeplyNestedBlocksQuickly) {
    // The box of each block has to be reused, as visiting each line would take far too long. The
    // turned references use a different angle at each level, so reusing a box for a single
    // direction is not enough.
    for (const bool isTurned : {false, true}) {
        std::string blocks = "0=BLOCK;2=L0;" + kLine + "0=ENDBLK;";
        for (int level = 1; level <= 10; ++level) {
            blocks += "0=BLOCK;2=L" + std::to_string(level) + ";";
            for (int i = 0; i < 10; ++i)
                blocks += "0=INSERT;2=L" + std::to_string(level - 1) + ";20=0;10=" + std::to_string(i) +
                          ";50=" + std::to_string(isTurned ? i * std::sqrt(level + 1) : 0) + ";";
            blocks += "0=ENDBLK;";
        }
        XoDbDatabase drawing;
        ASSERT_EQ(
            xodbReadDxf(drawing, dxfOf(section("BLOCKS", blocks) + section("ENTITIES", "0=INSERT;2=L10;" + kAtOrigin))),
            ErrorStatus::Ok);
        const XoDbExtents box = extentsOf(modelOf(drawing).front());
        // No line end is further than 91 from the origin, so an exact box has a diagonal of at
        // most about 257. The limit of 1000 allows some excess, but not a box that grows strongly
        // at every level.
        if (isTurned)
            EXPECT_TRUE(box.contains({0, 0, 0}, 1e-9) && box.contains({10, 0, 0}, 1e-9) && box.size().length() < 1000);
        else
            EXPECT_TRUE(box.minPoint().isEqualTo({0, 0, 0}) && box.maxPoint().isEqualTo({91, 0, 0}));
    }
}

}  // namespace
