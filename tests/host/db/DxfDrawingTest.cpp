#include "Samples.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Attribute.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/filing/DxfDrawing.h"
#include "host/db/objects/Layout.h"
#include "host/gi/DrawRecorder.h"

namespace {

// A reader that knows nothing but group codes.
struct Group {
    std::string name;
    std::multimap<int, std::string> values;
    double real(int code) const { return values.contains(code) ? std::stod(values.find(code)->second) : 0; }
    std::string text(int code) const { return values.contains(code) ? values.find(code)->second : ""; }
};

std::vector<Group> groupsOf(const std::string& text) {
    std::vector<Group> groups;
    std::istringstream lines(text);
    for (std::string code, value; std::getline(lines, code) && std::getline(lines, value);) {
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

// A bulged polyline, a circle in a block, a reference with two attributes, a spline, a text, a body (which has no form
// of its own), and a line on the second sheet.
void fill(XoDbDatabase& drawing) {
    auto* polyline = new XoDbPolyline;
    polyline->setVertices({{{0, 0}, 1, 0.5, 0}, {{4, 0}}, {{4, 3}}});
    polyline->setClosed(true);
    addEntity(drawing, polyline);
    const XoDbObjectId block = addBlock(drawing, L"Tür A");
    addEntity(drawing, new XoDbCircle({1, 2, 0}, {0, 0, -1}, 5), block);
    auto* reference = new XoDbBlockReference({10, 20, 0}, block);
    for (const wchar_t* tag : {L"NUMBER", L"ROOM"}) {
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
    auto* solid = new XoDb3dSolid;
    XoGePolyhedron body;
    for (int i = 0; i < 6; ++i)
        body.vertices.push_back({std::cos(i * 1.05), std::sin(i * 1.05), 0});
    body.faces.push_back({{{0, 1, 2, 3, 4, 5}}});
    solid->setBody(body);
    addEntity(drawing, solid);
    const XoDbObjectId sheet = xodbLayoutManager().findLayout(L"Layout2", &drawing);
    addEntity(drawing, new XoDbLine({0, 0, 0}, {0, 7, 0}), XoDbOpened<XoDbLayout>(sheet)->blockId());
}

TEST(DxfDrawing, SpeaksTheCommonGroupCodes) {
    XoDbDatabase drawing;
    fill(drawing);
    std::string text;
    ASSERT_EQ(xodbWriteDxf(drawing, 16, 23, text), ErrorStatus::Ok);
    const std::vector<Group> groups = groupsOf(text);
    EXPECT_EQ(groups.back().name, "EOF");
    std::string sections;
    for (const Group& section : named(groups, "SECTION"))
        sections += section.text(2) + " ";
    EXPECT_EQ(sections, "TABLES BLOCKS ENTITIES ");
    const auto inModel =
        std::find_if(groups.begin(), groups.end(), [](const Group& group) { return group.text(2) == "ENTITIES"; });
    const auto vertices = named({inModel, groups.end()}, "VERTEX");
    EXPECT_EQ(vertices[0].real(42), 1);
    EXPECT_EQ(vertices[0].real(40), 0.5);
    EXPECT_EQ(vertices[1].real(10), 4);
    EXPECT_EQ(named(groups, "POLYLINE")[0].real(70), 1);
    const auto circles = named(groups, "CIRCLE");
    ASSERT_EQ(circles.size(), 1u);
    EXPECT_EQ(circles[0].real(10), -1);  // in the frame of its normal
    EXPECT_EQ(circles[0].real(230), -1);
    EXPECT_EQ(named(groups, "INSERT")[0].text(2), "T\xC3\xBCr A");
    const auto attributes = named(groups, "ATTRIB");
    ASSERT_EQ(attributes.size(), 2u);
    EXPECT_EQ(attributes[1].text(2), "ROOM");
    EXPECT_EQ(attributes[0].text(1), "two^Jlines");
}

TEST(DxfDrawing, ReadsWhatItWrote) {
    XoDbDatabase drawing, copy(false);
    fill(drawing);
    std::string text, again;
    int skipped = -1;
    xodbWriteDxf(drawing, 17, 33, text);
    ASSERT_EQ(xodbReadDxf(copy, text, &skipped), ErrorStatus::Ok);
    EXPECT_EQ(skipped, 0);
    xodbWriteDxf(copy, 17, 33, again);
    EXPECT_TRUE(again == text);
    const auto extents = [](XoDbDatabase& of) {
        XoDbExtents all, box;
        for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(of.modelSpaceId())->entityIds())
            if (XoDbOpened<XoDbEntity>(id)->getGeomExtents(box) == ErrorStatus::Ok)
                all.addExt(box);
        return all;
    };
    EXPECT_TRUE(extents(copy).minPoint().isEqualTo(extents(drawing).minPoint(), {1e-6, 1e-6}));
    EXPECT_TRUE(extents(copy).maxPoint().isEqualTo(extents(drawing).maxPoint(), {1e-6, 1e-6}));

    XoDbDatabase foreign;
    EXPECT_EQ(xodbReadDxf(foreign, "no drawing\nat all\n"), ErrorStatus::DamagedDrawing);
    EXPECT_EQ(xodbReadDxf(foreign, "0\nSECTION\n2\nENTITIES\n0\nWIPEOUT\n0\nCIRCLE\n40\n-3\n0\nLINE\n11\n5", &skipped),
              ErrorStatus::Ok);
    EXPECT_EQ(skipped, 2);
}

}  // namespace
