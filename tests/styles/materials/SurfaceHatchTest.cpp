/*
 * Tests hatch overrides that belong to single faces of a solid. An override is added by picking a
 * face and accepting a dialog, and an edit in place then shows the overrides as temporary
 * component entities until the edit is saved or discarded. The tests change the solid or those
 * components in between and read the overrides back as copies. The view decides which face a click
 * hits, so it is set before each pick that depends on it.
 */
#include <numbers>

#include "app/CoreServices.h"
#include "base/display/DisplayManager.h"
#include "base/geometry/Profile.h"
#include "base/inplace/InplaceEdits.h"
#include "base/materials/MaterialDisplayProps.h"
#include "base/materials/MaterialOverrides.h"
#include "base/materials/SurfaceHatchEditor.h"
#include "base/session/Session.h"
#include "host/ed/input/InputQueue.h"
#include "system/ui/UiScript.h"
#include "tests/styles/materials/MaterialTest.h"
#include "tests/support/Boxes.h"
#include "ui/cmd/CommandGroupManager.h"
#include "util/selection/Pickfirst.h"

using Hatch = ZelDbSurfaceHatchOverride;

namespace {

class SurfaceHatches : public MaterialTest {
protected:
    // Queues the answer for one dialog: button 1 accepts, 2 cancels. Call it before the pick that
    // opens the dialog.
    static void answerDialog(bool accepts) {
        XoUiAnswer answer;
        answer.button = accepts ? 1 : 2;
        XoUiScript::instance().expect(L"ZelUiDlgHatchOverrideEdit", L"", answer);
    }
    void pickFace(const XoGePoint3d& point) {
        // The command and the click wait in the queue until run handles both in this order.
        session().type(L"ZelSurfaceHatchOverrideAdd\n");
        session().feed(XoEdInputToken::click(point));
        run();
    }
    // A brick box of 40 x 40 x 20 with an override on its top.
    XoDbObjectId addHatchedBox(const XoGeMatrix3d& placement = {}) {
        const XoDbObjectId box = addBox({40, 40, 20}, L"Brick", placement);
        // The view turns with the box, so the same corner faces the viewer at each placement and
        // the click still lands on the top.
        lookFrom(placement * XoGeVector3d(1, -1, 1));
        answerDialog(true);
        pickFace(placement * kOnTop);
        return box;
    }
    void editInPlace(XoDbObjectId object) {
        // The command takes its object from this selection, so it has to be set first.
        Zelu::setPickfirstId(object);
        run(L"ZelSurfaceHatchOverrideEditInPlace\n");
    }
    static std::vector<Hatch> hatchesOf(XoDbObjectId id) {
        // Holds copies, which stay valid after the entity closes and keep their values when a
        // later edit changes the entity. Use it for entities whose overrides are all surface
        // hatches, since each cast result is dereferenced.
        std::vector<Hatch> hatches;
        const XoDbOpened<ZelDbEntity> entity(id);
        for (int i = 0; i < entity->overrideCount(); ++i)
            hatches.push_back(*xoCast<Hatch>(entity->overrideAt(i)));
        return hatches;
    }
    // The drawing's list of editors and the session's flag both tell whether an edit runs, so each
    // call also checks that they agree.
    bool isEditRunning() const {
        const bool isRunning = !ZelInplaceEdits::firstEditor(database()).isNull();
        EXPECT_EQ(zelBaseSession()->surfaceHatchEdit, isRunning);
        return isRunning;
    }
    // The items about surface hatches; greyed ones in brackets.
    static std::wstring menuOf(const XoDbObjectIdArray& ids) {
        // The class of the first object selects the menu, so `ids` must not be empty. If no menu
        // is built, the result is an empty string.
        const std::unique_ptr<CMenu> menu(zelCommandGroupManager()->buildPopUpMenu(ids.front().runtimeClass(), ids));
        std::wstring items;
        for (int i = 0; menu && i < menu->count(); ++i)
            if (const std::wstring text = menu->textAt(i); text.find(L"Surface Hatch") != std::wstring::npos) {
                // The first word names an item, except for those that end in "Place": "Edit
                // Surface Hatch Overrides in Place" would otherwise read "Edit", like the item of
                // the components.
                const std::wstring word = text.ends_with(L"Place") ? L"InPlace" : text.substr(0, text.find(L' '));
                items += menu->stateAt(i) & kMenuGreyed ? L"(" + word + L") " : word + L" ";
            }
        return items;
    }

    // In the box's own coordinates, in which x and y run from -20 to 20 and z from 0 to 20.
    static constexpr XoGePoint3d kOnTop{8, -8, 20};
};

TEST_F(SurfaceHatches, PointStaysOnItsFaceThroughTurningScalingAndResizing) {
    for (const Placement& placement : placements()) {
        SCOPED_TRACE(placement.name);
        const XoDbObjectId box = addHatchedBox(placement.matrix);
        EXPECT_FALSE(isEditRunning());
        ASSERT_EQ(hatchesOf(box).size(), 1u);
        // Copied before the solid changes, as the reference for the comparison below.
        const Hatch added = hatchesOf(box).front();
        EXPECT_EQ(added.faceTag, ZelDbMassElem::kTop);
        EXPECT_LT((added.normal - XoGeVector3d::kZAxis).length(), 1e-6);
        EXPECT_NEAR(added.point.z, 20, 1e-6);
        EXPECT_LT(added.point.distanceTo(kOnTop), 2);  // a click near a line snaps to it

        command([&] {
            const XoDbOpened<ZelDbMassElem> solid(box, OpenMode::ForWrite);
            // Turns the box about its own normal and doubles it. The height is then set to 70,
            // which differs from the doubled 40, so the point has to follow the face and not just
            // the scale.
            solid->transformWithSizes(XoGeMatrix3d::rotation(0.3, solid->normal()) * XoGeMatrix3d::scaling(2));
            solid->setSize(80, 80, 70);
        });
        editInPlace(box);
        EXPECT_TRUE(isEditRunning());
        run(L"ZelInplaceEditSaveAll\n");
        EXPECT_FALSE(isEditRunning());
        // The point is in the box's coordinates, so the turn doesn't show: about (8, -8, 20)
        // becomes (16, -16, 70).
        EXPECT_LT(hatchesOf(box).at(0).point.distanceTo({2 * added.point.x, 2 * added.point.y, 70}), 1e-6);
        // The box would otherwise stand in the way of the pick at the next placement.
        command([&] { XoDbOpened<XoDbObject>(box, OpenMode::ForWrite)->erase(); });
    }
}

TEST_F(SurfaceHatches, CancelledDialogWithdrawsOnlyTheNewOverride) {
    const XoDbObjectId box = addHatchedBox();
    answerDialog(false);
    // The right face is at x = 20, half of the width of 40.
    pickFace({20, 10, 10});
    EXPECT_FALSE(isEditRunning());
    ASSERT_EQ(hatchesOf(box).size(), 1u);
    EXPECT_EQ(hatchesOf(box).front().faceTag, ZelDbMassElem::kTop);

    answerDialog(true);
    pickFace({20, 10, 10});
    EXPECT_EQ(hatchesOf(box).back().faceTag, ZelDbMassElem::kRight);
    // The cancelled override had already used number 2, and numbers are not given out again.
    EXPECT_EQ(hatchesOf(box).back().number(), 3);
}

TEST_F(SurfaceHatches, SavingAppliesTheChangesOfEachComponent) {
    const XoDbObjectId box = addHatchedBox();
    answerDialog(true);
    pickFace({20, 10, 10});
    // Kept as it was before the edit, to compare with both the saved and the restored state.
    const Hatch top = hatchesOf(box).front();
    editInPlace(box);
    const XoDbObjectIdArray components = ZelInplaceEdits::components(database());
    ASSERT_EQ(components.size(), 2u);
    command([&] {
        // The components come in the order of the overrides, so the first is the top and the
        // second the right face. The first is turned about its own point and then moved, so its
        // point moves by exactly (1, 2, 3).
        XoDbOpened<XoDbEntity>(components[0], OpenMode::ForWrite)
            ->transformBy(XoGeMatrix3d::translation({1, 2, 3}) *
                          XoGeMatrix3d::rotation(0.5, XoGeVector3d::kZAxis, top.point));
        // Erasing a component removes its override when the edit is saved.
        XoDbOpened<XoDbEntity>(components[1], OpenMode::ForWrite)->erase();
    });
    run(L"ZelInplaceEditSaveAll\n");
    ASSERT_EQ(hatchesOf(box).size(), 1u);
    // The point stays on its face, so the move of 3 along the face's normal is dropped.
    EXPECT_TRUE(hatchesOf(box).front().point.isEqualTo(top.point + XoGeVector3d(1, 2, 0)));
    EXPECT_NEAR(hatchesOf(box).front().rotation, 0.5, 1e-9);

    // Undoing the save brings the edit back with its components, and redoing it ends the edit
    // again. Discarding after another undo leaves both overrides as they were before the edit.
    run(L"U\n");
    EXPECT_TRUE(isEditRunning());
    run(L"REDO\n");
    EXPECT_FALSE(isEditRunning());
    run(L"U\nZelInplaceEditDiscard\n");
    EXPECT_FALSE(isEditRunning());
    ASSERT_EQ(hatchesOf(box).size(), 2u);
    EXPECT_TRUE(hatchesOf(box).front().point.isEqualTo(top.point));

    editInPlace(box);
    // Erasing the edited object must also end its edit.
    command([&] { XoDbOpened<XoDbObject>(box, OpenMode::ForWrite)->erase(); });
    EXPECT_FALSE(isEditRunning());
}

TEST_F(SurfaceHatches, RefitRemovesOverridesOnlyIfTheirFaceIsGone) {
    const XoDbObjectId box = addHatchedBox();
    // Seen straight from above, the solid shows no body. That doesn't mean that the face is gone,
    // so the override has to stay.
    lookFrom({0, 0, 1});
    output();
    editInPlace(box);
    EXPECT_TRUE(said(L"shows no body in this view"));
    EXPECT_EQ(hatchesOf(box).size(), 1u);

    lookFrom({1, -1, 1});
    command([&] {
        // The new shape is a box from 0 to 9 made of facets. Its faces cannot have a surface
        // hatch, as the pick below shows, so the override loses its face.
        XoDbOpened<ZelDbMassElem>(box, OpenMode::ForWrite)->setFacets(boxBody({{0, 0, 0}, {9, 9, 9}}).polyhedron());
    });
    editInPlace(box);
    EXPECT_TRUE(said(L"\n1 surface hatch override(s) no longer matched a face and were removed.\nNo surface hatch"));
    EXPECT_FALSE(isEditRunning());
    editInPlace(box);
    EXPECT_TRUE(said(L"has no surface hatch overrides"));
    // This point is on the top of the new box. The face is refused before a dialog opens, so no
    // answer is queued.
    pickFace({6, 3, 9});
    EXPECT_TRUE(said(L"That face cannot have a surface hatch"));
    run(L"ZelSurfaceHatchOverrideEdit\n");
    EXPECT_TRUE(said(L"There is no edit in place."));
    EXPECT_TRUE(hatchesOf(box).empty());
}

TEST_F(SurfaceHatches, CylindricalFaceKeepsItsAxisAndRadius) {
    const XoDbObjectId column = addBox({1, 1, 1}, L"Siding", XoGeMatrix3d::translation({100, 0, 0}));
    const auto setRadius = [&](double radius) {
        // Two curved edges, from (radius, 0) to (-radius, 0) and back, close the circle.
        const XoGeRing2d circle = {{{radius, 0}, {-radius, 0}, 1}, {{-radius, 0}, {radius, 0}, 1}};
        XoDbOpened<ZelDbMassElem>(column, OpenMode::ForWrite)->setExtrusion(ZelGeProfile(ZelGeRing(circle)), 40);
    };
    setRadius(10);
    answerDialog(true);
    // The point is 7 to the right and 7 to the front of the axis at x = 100, so 9.9 away from it:
    // almost on the radius of 10, on the side that faces the viewer.
    pickFace({107, -7, 10});
    ASSERT_TRUE(hatchesOf(column).at(0).cylinder);
    EXPECT_NEAR(hatchesOf(column).front().cylinder->radius, 10, 1e-9);
    // The axis is stored in the column's own coordinates, so it is at 0 and not at 100.
    EXPECT_NEAR(hatchesOf(column).front().cylinder->origin.x, 0, 1e-9);
    setRadius(15);
    editInPlace(column);
    run(L"ZelInplaceEditDiscard\n");
    // The cylinder follows the new radius, and discarding the edit doesn't take that back.
    EXPECT_NEAR(hatchesOf(column).at(0).cylinder->radius, 15, 1e-9);
}

TEST_F(SurfaceHatches, AddingDuringAnotherEditKeepsTheOverrideAndStartsNothing) {
    const XoDbObjectId edited = addHatchedBox();
    const XoDbObjectId other = addBox({40, 40, 20}, L"Brick", XoGeMatrix3d::translation({100, 100, 0}));
    editInPlace(edited);
    output();
    // No dialog answer is queued, because the command adds the override but must not go on to edit
    // it while another edit runs.
    pickFace(kOnTop + XoGeVector3d(100, 100, 0));
    EXPECT_FALSE(said(L"ZelSurfaceHatchOverrideEdit"));
    EXPECT_EQ(hatchesOf(other).size(), 1u);
    EXPECT_TRUE(isEditRunning());
    run(L"ZelInplaceEditDiscard\n");
    EXPECT_FALSE(isEditRunning());
}

TEST_F(SurfaceHatches, OneUndoTakesBackANewHatchWithItsEdit) {
    const XoDbObjectId box = addHatchedBox();
    // The steps run in order on the same box: one undo leaves no override, and one redo brings it
    // back without starting an edit.
    for (const auto& [typed, count] : {std::pair(L"U\n", 0u), {L"REDO\n", 1u}}) {
        run(typed);
        EXPECT_EQ(hatchesOf(box).size(), count);
        EXPECT_FALSE(isEditRunning());
    }
}

TEST_F(SurfaceHatches, AddingNeedsADisplaySetThatShowsMaterials) {
    const XoDbObjectId model = zelBaseSession()->displayManager(database())->sets().idOf(L"Model");
    const XoDbObjectId representation = Zel::materialRepresentation(model);
    // Without this representation the command stops before it asks for a face, so no click is fed.
    XoDbOpened<ZelDbDispRepSet>(model, OpenMode::ForWrite)->remove(representation);
    run(L"ZelSurfaceHatchOverrideAdd\n");
    EXPECT_TRUE(said(L"does not show materials"));
}

TEST_F(SurfaceHatches, MenuOffersWhatTheObjectAllows) {
    const XoDbObjectId hatched = addHatchedBox();
    const XoDbObjectId brick = addBox({1, 1, 1}, L"Brick"), concrete = addBox({1, 1, 1}, L"Concrete");
    EXPECT_EQ(menuOf({brick}), L"Add ");
    EXPECT_EQ(menuOf({hatched}), L"Add InPlace ");
    // The sample Concrete shows no surface hatch, so there is nothing to override. Two objects at
    // once get no items either.
    EXPECT_EQ(menuOf({concrete}), L"");
    EXPECT_EQ(menuOf({brick, hatched}), L"");

    Zelu::setPickfirstId(hatched);
    // The right click opens the menu for the selected box, and the next token chooses from it.
    session().feed(XoEdInputToken::rightClick(kOnTop));
    session().feed(XoEdInputToken::menu(L"Edit Surface Hatch Overrides in Place"));
    run();
    ASSERT_TRUE(isEditRunning());
    // While the edit runs, the items of the box are greyed, and only its components offer "Edit".
    EXPECT_EQ(menuOf({hatched}), L"(Add) (InPlace) ");
    EXPECT_EQ(menuOf(ZelInplaceEdits::components(database())), L"Edit ");
    run(L"ZelInplaceEditDiscard\n");
}

}  // namespace
