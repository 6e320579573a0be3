#include "app/CoreServices.h"
#include "base/anchors/CurveAnchor.h"
#include "base/display/DisplayManager.h"
#include "base/profiles/ProfileDef.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/session/Session.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Splines.h"
#include "tests/tools/ShapesTest.h"
#include "ui/cmd/CommandGroupManager.h"
#include "util/selection/Pickfirst.h"

namespace {

class Conversions : public ShapesTest {
protected:
    static constexpr const char* kHole = "20,20 40,20 40,40 20,40";

    std::shared_ptr<const ZelGeProfile> profileNamed(const wchar_t* name) const {
        const XoDbOpened<ZelDbProfileDef> definition(ZelDbProfileDefDictionary(database()).idOf(name));
        return definition ? definition->profile() : nullptr;
    }
    static std::vector<long> ringAreas(const ZelGeProfile& profile) {
        std::vector<long> areas;
        for (int i = 0; i < profile.ringCount(); ++i)
            areas.push_back(std::lround(profile.ringAt(i)->signedArea()));
        return areas;
    }
    static int attachments(XoDbObjectId id) { return XoDbOpened<ZelDbEntity>(id)->overrideCount(); }
    int representations(const XoRxClass* objectClass) const {
        return zelBaseDisplayManager(zelBaseSession(), database())->repsOfClass(objectClass).length();
    }
};

}  // namespace

TEST_F(Conversions, ProfileRingsAreOrientedByTheirNesting) {
    addOutline(kSquare);
    addOutline(kHole);
    addOutline("200,0 200,10 210,10 210,0");
    addOutline("90,60 110,60 110,70 90,70");
    addOutline("25,25 35,25 35,35 25,35");
    addOutline(kHole, at(0, 500) * XoGeMatrix3d::rotation(1, XoGeVector3d::kXAxis));
    const struct {
        const wchar_t *name, *answers, *message;
        std::vector<long> areas;
        XoGePoint2d insertion;
    } cases[] = {
        {L"Hole", L"50,0 Add 30,20 5,6 ", L"Insertion point", {10000, -400}, {5, 6}},
        {L"HoleFirst", L"30,20 Add 50,0 0,0 New ", L"<New>", {-400, 10000}, {0, 0}},
        {L"HoleLast", L"50,0 Add 30,25 Add 30,20 0,0 New ", L"<New>", {10000, 100, -400}, {0, 0}},
        {L"Clockwise", L"50,0 Add 205,0 0,0 \n", L"<New>", {10000, 100}, {0, 0}},
        {L"Twice", L"50,0 Add 50,0 Centroid \n", L"part of the profile already", {10000}, {50, 50}},
        {L"Crossing", L"50,0 Add 110,65 \n\n", L"crosses another", {10000}, {50, 50}},
        {L"Tilted", L"50,0 Add L \n\n", L"gives no ring", {10000}, {50, 50}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.name));
        answer(L"ZelUiDlgSymbolName", {{L"name", c.name}});
        run(L"ZelConvertLineworkToProfileDef " + std::wstring(c.answers));
        EXPECT_TRUE(said(c.message));
        const auto profile = profileNamed(c.name);
        ASSERT_TRUE(profile);
        EXPECT_EQ(ringAreas(*profile), c.areas);
        EXPECT_TRUE(profile->insertionPoint().isEqualTo(c.insertion));
    }

    answer(L"ZelUiDlgGenericDefId", {{L"name", L"Hole"}});
    run(L"UCS Origin 200,0 ZelConvertLineworkToProfileDef 5,0 1,2 Existing ");
    EXPECT_EQ(ringAreas(*profileNamed(L"Hole")), std::vector<long>{100});
    EXPECT_TRUE(profileNamed(L"Hole")->insertionPoint().isEqualTo({201, 2}));
}

TEST_F(Conversions, TheMaskCoversTheLineworkWhereverTheUcsIs) {
    const XoGeMatrix3d turned = at(30, -70) * XoGeMatrix3d::rotation(0.5, XoGeVector3d::kZAxis);
    const XoGeMatrix3d tilted = XoGeMatrix3d::rotation(0.6, XoGeVector3d::kXAxis);
    const XoGeMatrix3d flipped = XoGeMatrix3d::rotation(std::acos(-1), XoGeVector3d::kXAxis);
    const struct {
        const wchar_t* name;
        XoGeMatrix3d ucs, place;
    } cases[] = {
        {L"Mask", turned, {}},
        {L"Mask (2)", turned, at(1e7, 1e7)},
        {L"Mask (3)", {}, at(1000, 0) * tilted},
        {L"Mask (4)", tilted, at(2000, 0)},
        {L"Mask (5)", turned, at(3000, 0) * flipped},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.name));
        xoedSetCurrentUCS(c.ucs);
        const XoDbObjectId hole = addOutline(kHole, c.place), outer = addOutline(kSquare, c.place);
        const XoDbObjectId onLastEdge = addPolygon("-5,60 5,60 5,70 -5,70", c.place);
        const XoDbObjectId onBothRings = addPolygon("30,-5 35,-5 35,30 30,30", c.place);
        const XoDbObjectId betweenRings = addPolygon("2,2 15,2 15,38 2,38", c.place);
        answer(L"ZelUiDlgMaskBlockWSHT", {{L"erase", L"yes"}, {L"crossing", L"yes"}});
        runOn({hole, outer}, L"ZelConvertLineworkToMaskBlock ");

        EXPECT_TRUE(hole.isKindOf(ZelDbMaskBlockRef::desc()) && outer.isErased());
        EXPECT_EQ(attachments(onLastEdge), representations(ZelDbPolygon::desc()));
        EXPECT_EQ(attachments(onBothRings), representations(ZelDbPolygon::desc()));
        EXPECT_EQ(attachments(betweenRings) + attachments(last()), 0);
        XoDbObjectIdArray selected;
        Zelu::getPickfirstIds(selected);
        ASSERT_EQ(selected, XoDbObjectIdArray{masks().back()});

        const XoDbOpened<ZelDbMaskBlockRef> mask(selected.front());
        const XoDbOpened<ZelDbMaskBlockDef> definition(mask->blockRefDefinitionId());
        EXPECT_EQ(definition->objectName(), ZelRmCString(c.name));
        ZelGeProfile covered = *definition->profile();
        EXPECT_EQ(ringAreas(covered), (std::vector<long>{-400, 10000}));
        ASSERT_TRUE(covered.transformBy(c.place.inverse() * mask->localToWorld()));
        const XoGeBox2d box = covered.box();
        EXPECT_LT(std::hypot(box.minX, box.minY) + std::hypot(box.maxX - 100, box.maxY - 100), 1e-5);
    }
}

TEST_F(Conversions, MaskSelectionKeepsCurvesThatCannotBeUsed) {
    const XoDbObjectId outer = addOutline(kSquare), crossing = addOutline("90,60 110,60 110,70 90,70");
    const XoDbObjectId tangled = addOutline("200,0 210,10 210,0 200,10"), cube = addCube(10, at(500, 0));
    auto* const setDefinition = new ZelDbPropertySetDef;
    setDefinition->setAppliesTo({L"XoDbPolyline", L"ZelDbMaskBlockRef"}, false);
    XoDbObjectId setDefinitionId;
    ASSERT_EQ(ZelDbPropertySetDefDictionary(database()).add(L"Data", setDefinition, &setDefinitionId), ErrorStatus::Ok);
    setDefinition->close();
    ASSERT_EQ(ZelScheduleDataUtils::addPropertySetsToTarget({setDefinitionId}, outer), ErrorStatus::Ok);

    answer(L"ZelUiDlgMaskBlockWSHT", {{L"erase", L"yes"}});
    runOn({tangled}, L"ZelConvertLineworkToMaskBlock 50,0 110,65 210,5\n\n505,0\n\n");
    const std::wstring printed = output();
    EXPECT_NE(printed.find(L"left out: 2."), std::wstring::npos);
    EXPECT_NE(printed.find(L"crosses another"), std::wstring::npos);
    EXPECT_TRUE(outer.isKindOf(ZelDbMaskBlockRef::desc()));
    EXPECT_FALSE(crossing.isErased() || tangled.isErased());
    EXPECT_EQ(attachments(cube), representations(ZelDbMassElem::desc()));
    EXPECT_EQ(Zel::propertySetsOf(*XoDbOpened<XoDbObject>(masks().at(0))).length(), 1);

    run(L"U ");
    EXPECT_FALSE(outer.isErased());
    EXPECT_TRUE(masks().isEmpty());
    EXPECT_EQ(attachments(cube), 0);
    EXPECT_FALSE(ZelDbMaskBlockDefDictionary(database()).has(L"Mask"));
}

TEST_F(Conversions, EscAtTheObjectsToMaskChangesNothing) {
    const XoDbObjectId outline = addOutline(kSquare);
    answer(L"ZelUiDlgMaskBlockWSHT", {{L"erase", L"yes"}});
    runOn({outline}, L"ZelConvertLineworkToMaskBlock \x03");
    EXPECT_FALSE(outline.isErased());
    EXPECT_TRUE(masks().isEmpty());
    EXPECT_FALSE(ZelDbMaskBlockDefDictionary(database()).has(L"Mask"));
}

TEST_F(Conversions, MaskIsAlsoAttachedForTheRepresentationsOfAnAnchor) {
    const XoDbObjectId outline = addOutline(kSquare), line = addLine({100, 50, 0}, {200, 50, 0});
    const XoDbObjectId anchored = addCube(10, {});
    auto anchor = std::make_unique<ZelDbCurveAnchor>();
    anchor->setHostId(line);
    anchor->setPositionAlongCurve({ZelDbCurveAnchor::kMiddle, 0, ZelDbCurveAnchor::kStart});
    ASSERT_EQ(XoDbOpened<ZelDbMassElem>(anchored, kWrite)->setAnchor(std::move(anchor)), ErrorStatus::Ok);
    auto* const ofAnchor = new ZelDbDispRep(L"ZelDbCurveAnchor");
    ASSERT_EQ(zelBaseDisplayManager(zelBaseSession(), database())->representations().add(L"CurveAnchor", ofAnchor),
              ErrorStatus::Ok);
    ofAnchor->close();

    answer(L"ZelUiDlgMaskBlockWSHT", {{L"crossing", L"yes"}});
    runOn({outline}, L"ZelConvertLineworkToMaskBlock ");
    EXPECT_EQ(attachments(anchored), representations(ZelDbMassElem::desc()) + 1);
}

TEST_F(Conversions, OnlyClosedLineworkOffersConversions) {
    auto open = ringOf(kSquare).makePolyline();
    open->setClosed(false);
    const std::vector<XoGePoint3d> fitPoints{{0, 0, 0}, {9, 0, 0}, {9, 9, 0}, {0, 9, 0}};
    const struct {
        XoDbObjectId id;
        bool converts, masks, edits;
    } cases[] = {
        {addOutline(kSquare), true, true, true},
        {append(std::move(open)), false, false, true},
        {append(std::make_unique<XoDbCircle>(XoGePoint3d(), XoGeVector3d::kZAxis, 5)), true, true, false},
        {append(std::make_unique<XoDbEllipse>(XoGePoint3d(), XoGeVector3d::kZAxis, XoGeVector3d(5, 0, 0), 0.5)), true,
         false, false},
        {append(std::make_unique<XoDbSpline>(fitPoints, true)), true, true, true},
        {append(std::make_unique<XoDbSpline>(fitPoints, false)), false, false, true},
        {addLine({0, 0, 0}, {1, 1, 0}), false, false, false},
    };
    for (const auto& c : cases) {
        const std::wstring items = itemsOf(zelCommandGroupManager()->buildPopUpMenu(c.id.runtimeClass(), {c.id}));
        SCOPED_TRACE(xoToUtf8(items));
        EXPECT_EQ(items.find(L"Convert to Profile") != std::wstring::npos, c.converts);
        EXPECT_EQ(items.find(L"Convert to Mask") != std::wstring::npos, c.masks);
        EXPECT_EQ(items.find(c.id.runtimeClass() == XoDbSpline::desc() ? L"Edit Spline" : L"Edit Polyline") !=
                      std::wstring::npos,
                  c.edits);
    }
}
