/*
 * Checks which rings can bound a profile, and how commands and dialogs create, edit and place
 * named profile definitions. The tests type commands as scripts, queue the answers of a dialog
 * before the command that opens it, and then read the definition back from the database. Most
 * results are compared as the text from summary(), whose signs tell outlines and islands from
 * holes.
 */
#include "base/profiles/Polygon.h"
#include "base/profiles/ProfileDef.h"
#include "host/db/entities/Polyline.h"
#include "host/ed/script/ScriptText.h"
#include "profiles/definitions/ProfileFromCurves.h"
#include "tests/support/MaskTest.h"

using Volo::ErrorStatus;

namespace {

class ProfileDefinitions : public MaskTest {
protected:
    XoDbObjectId idOf(const wchar_t* name) const { return ZelDbProfileDefDictionary(database()).idOf(name); }
    // Returns a copy, because the definition is open only during this statement.
    ZelGeProfile profile(const wchar_t* name) const { return *XoDbOpened<ZelDbProfileDef>(idOf(name))->profile(); }

    // "+400 -100 @(5, 5, 0)": the signed area of each ring, and the insertion point.
    std::wstring summary(const wchar_t* name) const {
        const ZelGeProfile shape = profile(name);
        std::wstring text;
        // The plus sign is added here because the number itself brings only a minus sign.
        for (int i = 0; i < shape.ringCount(); ++i)
            text +=
                (shape.ringAt(i)->signedArea() > 0 ? L"+" : L"") + xoScriptNumber(shape.ringAt(i)->signedArea()) + L" ";
        return text + L"@" + xoScriptPoint({shape.insertionPoint().x, shape.insertionPoint().y, 0});
    }

    // Puts a polygon with this outline into the current space, placed by the frame. The outline
    // stays in the polygon's own coordinates, so a tilted or mirrored frame does not alter its
    // numbers.
    XoDbObjectId addPolygon(const std::string& shape, const XoGeMatrix3d& frame) {
        auto polygon = std::make_unique<ZelDbPolygon>();
        polygon->initFromDatabase(database());
        polygon->setProfile(std::make_unique<ZelGeProfile>(profileOf(shape)));
        polygon->setCoordinateSystem(frame);
        XoDbObjectId id;
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(polygon), &id), ErrorStatus::Ok);
        return id;
    }
};

}  // namespace

TEST(ProfileRing, IsValidIfItEnclosesAnArea) {
    // The third number is a bulge, and 1 makes a half circle, so two vertices are enough to
    // enclose an area.
    EXPECT_TRUE(isValidProfileRing(ringOf("0,0 9,0,1")));
    // No vertices, a line there and back, and a ring that crosses itself at 4.5,4.5.
    for (const char* ring : {"", "0,0 9,0", "0,0 9,9 9,0 0,9"})
        EXPECT_FALSE(isValidProfileRing(ringOf(ring))) << ring;
    ZelGeRing open = ringOf("0,0 9,0 9,9");
    // The last segment now ends 0.001 away from the start of the first.
    open.segmentAt(2)->setEnd({0, 1e-3});
    EXPECT_FALSE(isRingClosed(open));
}

TEST_F(ProfileDefinitions, RingsArePickedFromCurves) {
    // Draws a clockwise outline, squares of 60 and 20 inside it, and a rectangle that crosses its
    // right side. The points picked below lie on their edges.
    run(L"PLINE 0,0 0,100 100,100 100,0 Close RECTANG 20,20 80,80 RECTANG 40,40 60,60 RECTANG 90,40 130,60 "
        L"-ZelProfileDefine New P\n\n\n");
    // The cases edit the same definition in turn, so their order matters: the last two expect what
    // the crossing case left. The clockwise outline still counts as +10000, a hole is negative,
    // and an island in it is positive again.
    const struct {
        const char* name;
        const wchar_t *typed, *expected, *message;
    } cases[] = {
        {"a clockwise curve; Enter takes the centroid", L"0,50 No \n\n\n", L"+10000 @(50, 50, 0)", nullptr},
        {"a hole and an island", L"0,50 Yes 20,50 Yes Yes 40,50 No No 1,2 \n\n", L"+10000 -3600 +400 @(1, 2, 0)",
         nullptr},
        {"the same curve twice", L"20,50 Yes 20,50 40,50 \n\nCentroid \n\n", L"+3600 -400 @(50, 50, 0)",
         L"This curve has been picked"},
        {"a crossing curve", L"0,50 Yes 130,50 40,50 \n\n0,0 \n\n", L"+10000 -400 @(0, 0, 0)", L"This curve crosses"},
        {"an area inside another: unchanged", L"0,50 Yes 20,50 No No \n\n", L"+10000 -400 @(0, 0, 0)",
         L"valid outline"},
        {"cancelled at a further curve: unchanged", L"20,50 Yes ", L"+10000 -400 @(0, 0, 0)", nullptr},
    };
    for (const auto& c : cases) {
        output();
        run(std::wstring(L"-ZelProfileDefine Edit P\nGraphics ") + c.typed);
        EXPECT_EQ(summary(L"P"), c.expected) << c.name;
        // Both refusals of a curve begin with "This curve", so a case without a message must show
        // neither.
        EXPECT_TRUE(c.message ? said(c.message) : !said(L"This curve")) << c.name;
    }

    // The dialog hands over to picking in the drawing, and the script goes on with the point on
    // the small square.
    answer(L"ZelUiDlgProfileDefDict", {{L"name", L"Q"}, {L"fromDrawing", L"yes"}});
    run(L"ZelProfile Definitions 40,50 No \n\n");
    EXPECT_EQ(summary(L"Q"), L"+400 @(50, 50, 0)");
    answer(L"ZelUiDlgProfileDefDict", {{L"name", L"Q"}, {L"description", L"A small square"}});
    run(L"ZelProfileDefine ");
    EXPECT_EQ(XoDbOpened<ZelDbProfileDef>(idOf(L"Q"))->description(), L"A small square");
}

TEST_F(ProfileDefinitions, PolygonKeepsItsPlaceRelativeToTheInsertionPoint) {
    const char* const shape = "0,0 40,0 40,20 0,20 / 5,5 5,10 10,5";
    const XoGeMatrix3d upright = XoGeMatrix3d::translation({100, 200, 300}) * XoGeMatrix3d::rotation(1.2, {1, 0, 0});
    const XoDbObjectId tilted = addPolygon(shape, upright);
    const XoDbObjectId mirrored = addPolygon(shape, XoGeMatrix3d::mirroring({}, {1, 0, 0}));
    runOn({tilted}, L"ZelPolygonAsProfile \nExisting ");
    EXPECT_TRUE(said(L"no profile definitions"));
    // The dialog ends with 2 instead of a name, and then not even the dictionary may have been
    // created.
    answer(L"ZelUiDlgSymbolName", {}, 2);
    runOn({tilted}, L"ZelPolygonAsProfile \nNew ");
    EXPECT_FALSE(ZelDbProfileDefDictionary(database()).exists());

    answer(L"ZelUiDlgSymbolName", {{L"name", L"P"}});
    // The base point has to arrive between the command and its option, so the input is fed in
    // pieces.
    session().feed(Token::select({tilted}));
    session().type(L"ZelPolygonAsProfile ");
    session().feed(Token::click(upright * XoGePoint3d(40, 20, 9)));  // off its plane, above a corner
    run(L"New ");
    ZelGeProfile relative = profile(L"P");
    // The click at 40,20 became the insertion point although it was 9 off the plane. Relative to
    // it, 0,0 is -40,-20 and the hole's 5,5 is -35,-15.
    relative.moveBy(-relative.insertionPoint().asVector());
    EXPECT_EQ(textOf(relative), "-40,-20 0,-20 0,0 -40,0 / -35,-15 -35,-10 -30,-15");

    answer(L"ZelUiDlgGenericDefId", {{L"name", L"P"}});
    // Redefines P: 40 by 20 gives +800, and the triangular hole, half of 5 by 5, gives -12.5.
    runOn({mirrored}, L"ZelPolygonAsProfile 0,0 Existing ");
    EXPECT_EQ(summary(L"P"), L"+800 -12.5 @(0, 0, 0)");
}

TEST_F(ProfileDefinitions, ArePlacedInTheUcs) {
    run(L"ZelProfileAsPolyline ");
    EXPECT_TRUE(said(L"no profile definitions"));
    // The x axis of this UCS points along the world's y axis, and its y axis along the world's
    // negative x axis.
    run(L"RECTANG 0,0 200,100 -ZelProfileDefine New P\nGraphics 50,0 No 2,3 \n\nERASE 50,0 \nUCS 3 0,0 0,1 -1,0 ");
    for (const wchar_t* typed : {L"ZelProfile Pline 10,0 \n", L"-ZelPolygonConvert PRofile 10,0 \n"}) {
        answer(L"ZelUiDlgGenericDefId", {{L"name", L"P"}});
        run(typed);
        XoDbObjectIdArray made;
        Zel::blockEntityIds(database()->modelSpaceId(), made);
        ASSERT_EQ(made.length(), 1);
        // The insertion point 2,3 goes to 10,0, so corner 0,0 is at 8,-3 in the UCS and at 3,8 in
        // the world. Corner 200,100 is at 208,97, which is -97,208 in the world.
        EXPECT_TRUE(xoScriptSummary(made[0]).ends_with(L"(-97, 8, 0) (3, 208, 0)"))
            << xoToUtf8(xoScriptSummary(made[0]));
        // Leaves model space empty again, as the next command is expected to make its only object.
        run(L"U ");
    }
}

TEST_F(ProfileDefinitions, EditsThatCancelEachOtherAreAnUndoStep) {
    run(L"-ZelProfileDefine New P\nDescription Door\n\n\nLINE 0,0 9,0\n\n");
    // Gate and Door are set within one command, which leaves the description as it was. If that
    // made no undo step, U would remove the line instead, and the count would be 0.
    run(L"-ZelProfileDefine Edit P\nDescription Gate\n\nEdit P\nDescription Door\n\n\nU\n");
    XoDbObjectIdArray made;
    Zel::blockEntityIds(database()->modelSpaceId(), made);
    EXPECT_EQ(made.length(), 1) << xoToUtf8(output());
}
