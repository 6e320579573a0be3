/*
 * Checks selection sets against three drawn lines: filling them by geometry, the mode string given
 * to the host, preselected objects, the pickfirst set and edit states. The fixture draws and zooms
 * first, so that picks by point and cursor find the lines. A set keeps its options and refused
 * methods between selections, while each new selection replaces its contents.
 */
#include "util/selection/SelectionSet.h"

#include "app/documents/CurrentSelection.h"
#include "base/grip/GripManager.h"
#include "host/db/entities/Lines.h"
#include "host/ed/commands/HostCommands.h"
#include "host/ed/input/InputQueue.h"
#include "tests/support/AskingTest.h"
#include "ui/prompts/utilities/EditStates.h"
#include "util/selection/Pickfirst.h"

using Set = ZelVoloSelSet;

namespace {

class SelectionSets : public AskingTest {
protected:
    // Draws three horizontal lines, each above the last, and zooms to them.
    SelectionSets() {
        for (double y : {0.0, 5.0, 10.0})
            lines.append(
                xoedAddToCurrentSpace(std::make_unique<XoDbLine>(XoGePoint3d(0, y, 0), XoGePoint3d(10, y, 0))));
        run(L"ZOOM Extents\n");
    }
    static XoDbObjectIdArray idsOf(const Set& set) {
        XoDbObjectIdArray ids;
        set.objectIds(ids);
        return ids;
    }
    // Returns the mode that is passed to the host.
    std::wstring modeOf(Set& set, bool withPrompts = false) {
        struct Listener : XoEdSSGetFilter {
            void beginSelection(const wchar_t* text) override { mode = text; }
            std::wstring mode;
        } listener;
        addSSgetFilterInputContextReactor(document(), &listener);
        askWith([&] { return withPrompts ? set.selectWithPrompts(L"Add", L"Remove") : set.select(); }, L"");
        return listener.mode;
    }
    XoDbObjectIdArray lines;
};

}  // namespace

TEST_F(SelectionSets, CanBeFilledWithoutAsking) {
    Set set;
    EXPECT_EQ(set.status(), Set::Cancelled);
    // A window takes only what lies wholly inside it: it ends at y = 6, so the lines at 0 and 5
    // are in and the one at 10 is not.
    EXPECT_EQ(set.selectWindow({-1, -1, 0}, {11, 6, 0}), Set::Normal);
    EXPECT_EQ(idsOf(set), (XoDbObjectIdArray{lines[0], lines[1]}));
    // A crossing also takes what it merely touches. From x = 4 to 6 it contains no line entirely,
    // yet gets those at 5 and 10 and replaces the earlier contents.
    EXPECT_EQ(set.selectCrossing({4, 4, 0}, {6, 11, 0}), Set::Normal);
    EXPECT_EQ(set.length(), 2);
    EXPECT_EQ(set.selectFence({{5, -1, 0}, {5, 1, 0}}), Set::Normal);
    EXPECT_EQ(idsOf(set), XoDbObjectIdArray{lines[0]});
    // A fence without points counts as cancelled, not as an empty selection.
    EXPECT_EQ(set.selectFence({}), Set::Cancelled);
    EXPECT_EQ(set.selectAtPoint({5, 10, 0}), Set::Normal);
    EXPECT_EQ(idsOf(set), XoDbObjectIdArray{lines[2]});
    XoDbObjectId id;
    int32_t marker = -1;
    EXPECT_TRUE(set.subentityMarker(0, id, marker) && id == lines[2]);
    // There is only one object in the set, so index 1 is out of range.
    EXPECT_FALSE(set.subentityMarker(1, id, marker));

    EXPECT_EQ(set.selectAtPoint({5, 7, 0}), Set::None);
    EXPECT_EQ(set.length(), 0);
    set.add(lines[1]);
    EXPECT_TRUE(set.isMember(lines[1]));
    set.remove(lines[1]);
    EXPECT_FALSE(set.isMember(lines[1]));
    // From here on, a selection that finds nothing is an error instead of None.
    set.setEmptyIsNone(false);
    EXPECT_EQ(set.selectAtPoint({5, 7, 0}), Set::Error);
    set.free();
    EXPECT_EQ(set.length(), 0);  // also prints a message
}

TEST_F(SelectionSets, PassTheirOptionsToTheHost) {
    Set set;
    EXPECT_EQ(modeOf(set), L"_");
    EXPECT_TRUE(set.refuseMethod(Set::Number));
    EXPECT_TRUE(set.refuseMethod(Set::Last));
    // Refusing Last is accepted but adds nothing to the string here, unlike in the selection with
    // prompts at the end of this test.
    EXPECT_EQ(modeOf(set), L"_-#");
    set.clearRefusedMethods();
    set.refuseMethod(Set::Last);
    set.refuseMethod(Set::Fence);
    set.refuseMethod(Set::Number);
    EXPECT_EQ(modeOf(set), L"_-F-#");
    EXPECT_TRUE(set.allowMethod(Set::Number));  // not added, but clears the other list
    EXPECT_EQ(modeOf(set), L"_");
    EXPECT_TRUE(set.allowMethod(Set::Window));
    EXPECT_FALSE(set.allowMethod(13));
    set.setSingle(true);
    set.setOptionR(true);
    set.setDuplicatesOption(true);
    // The options come out in a fixed order, not that of the calls: :D stands before :r although
    // it was set later.
    EXPECT_EQ(modeOf(set), L"_+W+L+.:S:D:r");

    Set other;
    other.refuseMethod(Set::Previous);
    other.refuseMethod(Set::Last);
    other.setDuplicatesOption(true);
    // Selecting with prompts adds :$ to the mode.
    EXPECT_EQ(modeOf(other, true), L"_-P-L:$:D");
}

TEST_F(SelectionSets, StartWithPreselectedObjects) {
    Set set;
    session().defineCommand(L"Add", XoEdCommandFlag::Modal, [&] {
        // Runs inside the command, so the ids are set again each time it is called, both when
        // typed and from LISP.
        set.setPreselectedIds({lines[2], lines[0]});
        EXPECT_EQ(set.selectWithPrompts(L"\nMore: ", nullptr), Set::Normal);
    });
    session().type(L"ADD ");
    session().feed(XoEdInputToken::click({5, 5}));
    run(L"\n");
    // The preselected lines come first in the given order, and the clicked one at y = 5 follows.
    EXPECT_EQ(idsOf(set), (XoDbObjectIdArray{lines[2], lines[0], lines[1]}));
    EXPECT_TRUE(said(L"\nMore: "));
    run(L"(command \"ADD\" \"5,5\" \"\")\n");
    EXPECT_EQ(idsOf(set), XoDbObjectIdArray{lines[1]}) << "not with input from LISP";
}

TEST_F(SelectionSets, PickfirstSetCanBeSetAndRead) {
    XoDbObjectIdArray ids;
    // The null id is skipped, and the other two keep their order.
    EXPECT_TRUE(Zelu::setPickfirstIds({lines[1], XoDbObjectId(), lines[0]}));
    Zelu::getPickfirstIds(ids);
    EXPECT_EQ(ids, (XoDbObjectIdArray{lines[1], lines[0]}));
    EXPECT_EQ(Zelu::getCurrentSelection(ids, database()), Volo::ErrorStatus::Ok);
    EXPECT_EQ(ids.length(), 2);
    Zelu::setPickfirstIds({});
    Zelu::getPickfirstIds(ids);
    EXPECT_TRUE(ids.isEmpty());
}

TEST_F(SelectionSets, ApplyingAnEditStateKeepsObjectsSelected) {
    const ZelEditStateRegistry& states = ZelGripManager::instance().editStates();
    // Selects the line at y = 0 by a click, ends the selection with Enter and turns the function's
    // integer result back into a status.
    const auto apply = [&](XoRxClass* state, bool attach) {
        begin(
            [&] { return static_cast<int>(Zelu::selectAndApplyEditState(L"Edit", XoDbLine::desc(), state, attach)); });
        session().feed(XoEdInputToken::click({5, 0}));
        session().feed(XoEdInputToken::enter());
        run();
        return static_cast<Volo::ErrorStatus>(result());
    };
    XoDbObjectIdArray ids;
    EXPECT_EQ(apply(ZelEditStateGripPick::desc(), true), Volo::ErrorStatus::Ok);
    EXPECT_TRUE(states.state(lines[0]));
    Zelu::getPickfirstIds(ids);
    EXPECT_EQ(ids, XoDbObjectIdArray{lines[0]});
    // Empties the pickfirst set so that the second call starts from the same state as the first.
    Zelu::setPickfirstIds({});
    EXPECT_EQ(apply(ZelEditStateGripPick::desc(), false), Volo::ErrorStatus::Ok);
    EXPECT_FALSE(states.state(lines[0]));
    // The line class is not an edit state, so it is refused.
    EXPECT_EQ(Zelu::applyEditState(lines, XoDbLine::desc(), true), Volo::ErrorStatus::InvalidInput);
}
