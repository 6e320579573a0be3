/*
 * Plays clicks and keys into a running face selector and checks which faces end up chosen, then
 * tests the outlines, hovers and cursor badges that go with it. Boxes stand at known places and
 * are seen from (3, 2, 1), so their +x, +y and +z faces are in view and a chosen face can be named
 * by its normal. A selector keeps its choice from one run to the next, which several tests use by
 * selecting twice.
 */
#include "base/geometry/Extrusion.h"
#include "graphics/faces/FaceHover.h"
#include "graphics/faces/FaceSelector.h"
#include "grips/CursorBadgeSet.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/WinMsg.h"
#include "host/gs/Screen.h"
#include "tests/graphics/DrawingTest.h"

namespace {

class FaceSelector : public DrawingTest {
protected:
    FaceSelector() { lookFrom({3, 2, 1}); }

    // Runs the selector as a command fed with the given tokens. The command refers to the
    // selector, which therefore has to live until run() returns.
    void select(ZelUiFaceSelector& selector, const std::vector<Token>& tokens) {
        begin([&] {
            selector.go();
            return 0;
        });
        for (const Token& token : tokens)
            session().feed(token);
        run();
    }
    // The outward normals of the chosen faces: "+x+z".
    static std::string normalsOf(const ZelUiFaceSelector& selector) {
        std::string text;
        for (const ZelSelectedFaceInfo& face : selector.chosenFaces())
            for (int axis = 0; axis < 3; ++axis)
                if (const double part = face.frame(axis, 2); std::abs(part) > 0.999)
                    text += {part > 0 ? '+' : '-', "xyz"[axis]};
        return text;
    }
    static int osmode() {
        int modes = -1;
        Zelu::getSysVar(L"OSMODE", modes);
        return modes;
    }
};

XoWindowMessage keyMessage(uint32_t kind, uintptr_t key) {
    return {nullptr, kind, key, 0, 0, {}};
}

}  // namespace

TEST_F(FaceSelector, PicksTheFaceNearestToTheViewerWhateverTheSizeOfTheBodies) {
    const XoDbObjectId big = addBox({0, 0, 0}, {100, 100, 100});
    // The line of sight through (0, 50, 99) enters the big box from the viewer's side at (3, 52,
    // 100), and ten steps of (3, 2, 1) further back it passes (-30, 30, 89), the middle of this
    // box but for 1 in height.
    addBox({-35, 25, 85}, {10, 10, 10});  // Behind the big one.
    const XoGePoint3d top(30, 70, 100);
    const auto pickAt = [&](const XoGePoint3d& point) {
        ZelUiFaceSelector selector;
        select(selector, {Token::click(point)});
        return selector.chosenFaces().empty() ? XoDbObjectId() : selector.chosenFaces()[0].entity;
    };
    EXPECT_EQ(pickAt({0, 50, 99}), big);
    // The offset is 1000 times the viewing direction, so the small box is centred on the line of
    // sight through `top`, on the viewer's side of the big one.
    const XoDbObjectId small = addBox(top + XoGeVector3d(3000, 2000, 1000) - XoGeVector3d(2, 2, 2), {4, 4, 4});
    EXPECT_EQ(pickAt(top), small) << "far in front of the cursor's point";
}

TEST_F(FaceSelector, RepeatsWhileCtrlIsHeldAndRestoresSnaps) {
    addBox({0, 0, 0}, {100, 100, 100});
    Zelu::setSysVar(L"OSMODE", 4133);
    ZelUiFaceSelector selector;
    int during = -1;
    // The click at (0, 0, 900) hits nothing, and does not end the selection while Ctrl is down.
    // After the key is released, the next face picked is the last.
    select(selector, {Token::keyDown(kXoEdControlKey), Token::click({50, 50, 100}), Token::click({0, 0, 900}),
                      Token::probe([&] { during = osmode(); }), Token::click({100, 50, 50}),
                      Token::keyUp(kXoEdControlKey), Token::click({50, 100, 50})});
    EXPECT_EQ(normalsOf(selector), "+z+x+y");
    // Object snaps are off while picking and get their old value back at the end, also after the
    // cancelled run below.
    EXPECT_EQ(during, 0);
    EXPECT_EQ(osmode(), 4133);
    EXPECT_DOUBLE_EQ(selector.chosenFaces()[0].profile.area(), 10000);

    // The redraw comes first so that the count is that of the outlines: three square faces with
    // four edges each make 12.
    XoGsScreen::of(database()).redraw();
    selector.drawChosenOutlines(1);
    EXPECT_EQ(XoGsScreen::of(database()).vectors().size(), 12u);

    // A cancelled run leaves the earlier choice as it was.
    select(selector, {Token::cancel()});
    EXPECT_EQ(normalsOf(selector), "+z+x+y");
    EXPECT_EQ(osmode(), 4133);
}

TEST_F(FaceSelector, LeavesNoMonitorBehindAfterRunningTwice) {
    addBox({0, 0, 0}, {100, 100, 100});
    {
        ZelUiFaceSelector selector;
        selector.edgeMode = true;
        select(selector, {Token::click({50, 50, 100})});
        select(selector, {Token::cancel()});
    }
    EXPECT_FALSE(document()->inputPointManager()->isPickingForced());
    session().feed(Token::move({50, 50, 100}));
    session().feed(Token::keyUp(kXoEdTabKey));
    run();
}

TEST_F(FaceSelector, TabChangesToTheFaceAcrossTheNearestEdge) {
    addBox({0, 0, 0}, {100, 100, 100});
    // This point is 1 away from the edge at x = 100 and at least 50 from the others of the top
    // face, so Tab leads to the +x face. The second click is at the same place, yet adds that face
    // to the +z of the first run.
    const XoGePoint3d nearEdge(99, 50, 100);
    ZelUiFaceSelector selector;
    selector.edgeMode = true;
    select(selector, {Token::click(nearEdge)});
    select(selector,
           {Token::move(nearEdge), Token::keyDown(kXoEdTabKey), Token::keyUp(kXoEdTabKey), Token::click(nearEdge)});
    EXPECT_EQ(normalsOf(selector), "+z+x");
}

TEST_F(FaceSelector, IgnoresRefusedEntitiesAndReferencesToOtherDrawings) {
    const std::wstring path = saveDrawing(L"other.dwg", [] { addBox({0, 0, 0}, {100, 100, 100}); });
    XoDbObjectId reference;
    // If the attachment failed, the empty choice below would prove nothing.
    ASSERT_EQ(xoedXrefAttach(path.c_str(), L"", reference), ErrorStatus::Ok);
    struct : ZelUiFaceSelector {
        bool acceptEntity(XoDbObjectId id) override { return id != refused; }
        XoDbObjectId refused;
    } selector;
    // The refused box lies where the referenced one does, so one click tries both.
    selector.refused = addBox({0, 0, 0}, {100, 100, 100});
    select(selector, {Token::click({50, 50, 100})});
    EXPECT_EQ(normalsOf(selector), "");

    // A reference to a block of this same drawing is accepted, and the refused box in the same
    // place does not get in its way.
    const XoDbObjectId block = addBlock(L"B");
    addBox({0, 0, 0}, {100, 100, 100}, block);
    addReference(block);
    select(selector, {Token::click({50, 50, 100})});
    EXPECT_EQ(normalsOf(selector), "+z");
}

TEST(FaceOutline, HolesRunClockwiseAsSeenFromOutside) {
    ZelGeProfile ring(ZelGeRing({{0, 0}, {9, 0}, {9, 9}, {0, 9}}));
    ring.addRing(ZelGeRing({{3, 3}, {3, 6}, {6, 6}, {6, 3}}));
    const Ostrel::Body body(Zel::extrude(ring, 2));
    int withHole = 0;
    for (const Ostrel::Face* face = body.firstFace(); face; face = face->next()) {
        const ZelFaceOutline outline = ZelFaceOutline::of(*face).value();
        EXPECT_TRUE((outline.frame * XoGeVector3d::kZAxis).isEqualTo(face->plane().normal()));
        // The top and the bottom have the hole, with an area of 81 - 9 = 72 each. The bottom gives
        // the same positive area because its frame has its z axis pointing out of the body, that
        // is downwards.
        withHole += outline.profile.ringCount() == 2 && std::abs(outline.profile.area() - 72) < 1e-9;
    }
    EXPECT_EQ(withHole, 2);
}

TEST_F(FaceSelector, HoversOutlineEveryLoopUntilTheyAreDeleted) {
    ZelGeProfile ring(ZelGeRing({{0, 0}, {9, 0}, {9, 9}, {0, 9}}));
    // A triangular hole gives the loops different numbers of edges, 4 and 3, so a loop left out or
    // drawn twice would show in the count.
    ring.addRing(ZelGeRing({{3, 3}, {3, 6}, {6, 6}}));
    const Ostrel::Body body(Zel::extrude(ring, 2));
    const Ostrel::Face* top = body.firstFace();
    while (top->plane().normal().z < 0.5)
        top = top->next();

    ZelFaceHoverList hovers;
    createFaceHovers(hovers, {*top}, XoGeMatrix3d::translation({0, 0, 10}));
    const XoGsScreen& screen = XoGsScreen::of(database());
    ASSERT_EQ(screen.vectors().size(), 4u + 3u);
    // The body is 2 high and the matrix lifts it by 10, so an outline at 12 shows that the matrix
    // was applied.
    EXPECT_DOUBLE_EQ(screen.vectors().back().from.z, 12);
    deleteFaceHovers(hovers);
    EXPECT_TRUE(screen.vectors().empty());
}

TEST_F(FaceSelector, CursorBadgesStepRoundAndFollowTheirKey) {
    // Id 1 yields no badge. A set of nothing else throws, and the set of four ids has just the
    // indexes 0 to 2, so stepping back from 0 leads to 2 and selecting 3 fails.
    const int32_t ids[] = {22721, 1, 13268, 13269}, missing[] = {1};
    EXPECT_THROW(ZelCursorBadgeSet(missing, nullptr), std::invalid_argument);
    {
        ZelCursorBadgeSet badges(ids, ZelRm::GetResourceHandle(L"ZelResUI"));
        EXPECT_TRUE(xoedSupplementalCursorImages().empty());
        badges.previous();
        EXPECT_EQ(badges.currentIndex(), 2);
        EXPECT_FALSE(badges.select(3));

        ZelCursorBadgeMessageHandler handler(badges, kXoEdTabKey);
        // Neither pressing Tab nor releasing another key changes the badge. Releasing Tab does,
        // from 2 round to 0.
        for (const XoWindowMessage& message :
             {keyMessage(WM_KEYDOWN, kXoEdTabKey), keyMessage(WM_KEYUP, 'A'), keyMessage(WM_KEYUP, kXoEdTabKey)})
            handler.handleMessage(&message);
        EXPECT_EQ(badges.currentIndex(), 0);
        // The cursor image appears once the posted messages have been delivered, and goes when the
        // set is destroyed.
        EXPECT_EQ(xoDeliverPostedMessages(), 2);
        EXPECT_EQ(xoedSupplementalCursorImages().size(), 1u);
    }
    EXPECT_TRUE(xoedSupplementalCursorImages().empty());
}
