// Tests jigs, grips of plain entities, input monitors, keys and context menus.
#include "host/db/Database.h"
#include "host/db/entities/Dimension.h"
#include "host/ed/UiContext.h"
#include "host/ed/WinMsg.h"
#include "host/ed/input/InputPoint.h"
#include "host/ed/input/InputQueue.h"
#include "host/ed/input/Jig.h"
#include "host/gi/DrawRecorder.h"
#include "system/resources/Menu.h"
#include "system/ui/UiScript.h"
#include "tests/host/ed/input/Drawing.h"

namespace {

using Token = XoEdInputToken;

// Plays scripted input to a session and checks what drags, input monitors and context menus make
// of it. Tests feed cursor, key and menu tokens in order, and run() then plays them; a check
// placed between tokens looks at the state at that moment, such as a drag in progress. Where a jig
// has to run inside a command, inCommand defines DRAG with the test's handler, sends the command
// name and then runs the typed text.
class Drags : public HostTest {
protected:
    void inCommand(const std::function<void()>& work, std::wstring_view typed = {}) {
        session().defineCommand(L"DRAG", 0, work);
        xoapDocManager()->executeString(document(), L"DRAG\n", true, false, false);
        run(typed);
    }
};

// Follows the cursor, and returns kNoChange if the point is still the same.
class PointJig : public XoEdJig {
public:
    // A status other than kNormal goes back to drag() as it is, such as a keyword number, kCancel
    // or kModeless. With takesDefault, an empty answer becomes kNormal instead, and `point` keeps
    // its old value.
    int32_t sampler() override {
        setKeywordList(L"Base Up");
        XoGePoint3d sample;
        const int32_t status = acquirePoint(sample);
        if (status != kNormal)
            return takesDefault && status == kEmpty ? kNormal : status;
        point = sample;
        // The comparison is with the point of the last update, so a cursor that stays in the same
        // place does not cause another update.
        return point.isEqualTo(previous) ? kNoChange : kNormal;
    }
    bool update() override {
        previous = point;
        placed.push_back(point);
        return true;
    }
    XoDbEntity* entity() const override { return &line; }
    XoEdDimDataArray* dimData(double) override { return &dimensions; }
    Volo::ErrorStatus setDimValue(const XoEdDimData*, double value) override {
        typed = value;
        return Volo::ErrorStatus::Ok;
    }

    XoGePoint3d point, previous;
    std::vector<XoGePoint3d> placed;
    XoEdDimDataArray dimensions;
    mutable XoDbLine line{{0, 0, 0}, {1, 0, 0}};
    double typed = 0;
    bool takesDefault = false;
};

TEST_F(Drags, JigReturnsStatusOfLastInput) {
    constexpr int32_t kUpKeyword = 2;  // Its number in the jig's keyword list.
    // In the first row, the move to (1,1) differs from the initial (0,0) and gives update 1, the
    // same move again gives kNoChange, and the click at (2,2) gives update 2.
    const struct {
        const wchar_t* typed;
        std::vector<Token> tokens;
        bool takesDefault;
        int32_t answer;
        size_t updates;
    } cases[] = {
        {L"", {Token::move({1, 1}), Token::move({1, 1}), Token::click({2, 2})}, false, XoEdJig::kNormal, 2},
        // A click ends the drag even if the point did not change.
        {L"", {Token::click({0, 0})}, false, XoEdJig::kNormal, 1},
        {L"0,0\n", {}, false, XoEdJig::kNormal, 1},
        {L"\n", {}, false, XoEdJig::kEmpty, 0},
        {L"\n", {}, true, XoEdJig::kNormal, 1},
        {L"u\n", {}, false, kUpKeyword, 0},
        {L"17 up\n", {}, false, kUpKeyword, 0},  // A number is not a point, so the prompt is repeated.
        {L"", {Token::move({1, 1})}, false, XoEdJig::kCancel, 1},
        {L"",
         {Token::move({1, 1}),
          Token::probe([] { xoapDocManager()->modelessInterrupt(xoapDocManager()->curDocument()); })},
         false,
         XoEdJig::kModeless,
         1},
    };
    for (const auto& c : cases) {
        for (const Token& token : c.tokens)
            session().feed(token);
        inCommand(
            [&] {
                PointJig jig;
                jig.takesDefault = c.takesDefault;
                EXPECT_EQ(jig.drag(), c.answer) << xoToUtf8(c.typed);
                EXPECT_EQ(jig.placed.size(), c.updates) << xoToUtf8(c.typed);
            },
            c.typed);
    }
}

TEST_F(Drags, TypedNumberSetsDimensionInFocus) {
    inCommand(
        [] {
            PointJig jig;
            // The first dimension is editable but hidden, the second is just editable. Adding 0u
            // gives both list elements one type, as a loop over a braced list requires.
            for (const uint32_t flags : {XoEdDimData::kEditable | XoEdDimData::kHidden, XoEdDimData::kEditable + 0u}) {
                jig.dimensions.append(std::make_shared<XoEdDimData>());
                jig.dimensions.back()->flags = flags;
                jig.dimensions.back()->dimension = std::make_unique<XoDbAlignedDimension>();
            }
            EXPECT_EQ(jig.drag(), 0);
            EXPECT_EQ(jig.typed, 17);
            // The number went to setDimValue and not to the point, so no update took place.
            // Without dimensions, a typed number is refused and the prompt is repeated.
            EXPECT_TRUE(jig.placed.empty());
        },
        L"17\n");
}

TEST_F(Drags, EndOfInputCancelsJigThatAcquiresNothing) {
    struct : XoEdJig {
    } jig;
    inCommand([&] { EXPECT_EQ(jig.drag(), XoEdJig::kCancel); });
}

TEST_F(Drags, DraggedGripMovesItsPoint) {
    XoDbObjectId line;
    session().check([&] { line = addLine({0, 0, 0}, {10, 0, 0}); });
    // The grip token below needs the id, which `line` gets when the check is played.
    run();
    session().feed(Token::click({5, 0}));  // shows the grips
    session().feed(Token::grip(line, {10, 0}));
    session().feed(Token::move({11, 1}));
    // While the drag is running, the picture already reaches (11,1), but the line in the database
    // still ends at (10,0).
    session().check([&] {
        ASSERT_TRUE(XoEdRunningDrag::current() && XoEdRunningDrag::current()->picture);
        EXPECT_TRUE(XoEdRunningDrag::current()->picture->extents().maxPoint().isEqualTo({11, 1, 0}));
        EXPECT_EQ(lines(database()), "0,0 10,0");
    });
    session().feed(Token::click({12, 3}));
    run();
    EXPECT_EQ(lines(database()), "0,0 12,3") << xoToUtf8(output());
    EXPECT_NE(joined(events()).find("commandEnded GRIP_STRETCH"), std::string::npos);
    // The drag ran as a command of its own, so a single U restores the old end point.
    run(L"U\n");
    EXPECT_EQ(lines(database()), "0,0 10,0");
}

TEST_F(Drags, MonitorsRunForCursorMovesAndMouseMoveMessages) {
    struct Monitor : XoEdInputPointMonitor {
        std::string seen;
        Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override {
            seen +=
                xoToUtf8(xoFormat(L"%g,%g:%d ", input.rawPoint().x, input.rawPoint().y, input.pickedEntities().size()));
            result.setAdditionalTooltipString(L"seen");
            return Volo::ErrorStatus::Ok;
        }
    } monitor;
    XoEdInputPointManager& manager = *document()->inputPointManager();
    // GetKeyState is negative while a key is down, so the message is posted once Control is up.
    // The value 0x10001 holds x = 1 in the low word and y = 1 in the high word.
    const XoEdWatchWinMsg watch = [](const XoWindowMessage* message) {
        if (message->message == WM_KEYUP && GetKeyState(kXoEdControlKey) >= 0)
            PostMessageW(VoloGetCurrentDwgView(), WM_MOUSEMOVE, 0, 0x10001);
    };
    session().check([&] { addLine({0, 0, 0}, {10, 0, 0}); });
    run();
    EXPECT_TRUE(xoedRegisterWatchWinMsg(watch));
    session().feed(Token::move({5, 0}));
    session().check([&] { manager.forcePicking(true); });
    session().feed(Token::keyDown(kXoEdControlKey));
    session().feed(Token::keyUp(kXoEdControlKey));
    session().feed(Token::click({6, 0}));
    inCommand([&] {
        manager.addPointMonitor(&monitor);
        PointJig jig;
        jig.drag();
        manager.removePointMonitor(&monitor);
        manager.forcePicking(false);
        manager.forcePicking(false);  // An extra call is ignored.
        EXPECT_FALSE(manager.isPickingForced());
    });
    EXPECT_TRUE(xoedRemoveWatchWinMsg(watch));
    // The first move finds no entity, as picking is not forced yet. The posted mouse message runs
    // the monitor again at the same cursor position, now with the line picked, and the click adds
    // the third entry.
    EXPECT_EQ(monitor.seen, "5,0:0 5,0:1 6,0:1 ");
    EXPECT_EQ(manager.tooltip(), L"seen");
}

TEST_F(Drags, ContextMenuDependsOnSelection) {
    struct Context : XoEdUIContext {
        CMenu menu;
        uint32_t picked = 0;
        CMenu* getMenuContext(const XoRxClass*, const XoDbObjectIdArray&) override { return &menu; }
        void onCommand(uint32_t command) override { picked = command; }
    } forLines, byDefault;
    forLines.menu.append(0, 7, L"&Lengthen");
    forLines.menu.append(kMenuGreyed, 8, L"Shorten");
    byDefault.menu.append(0, 9, L"Options...");
    // The registrations refer to local objects, so they are removed before the test ends.
    xoedAddObjectContextMenu(XoDbLine::desc(), &forLines, nullptr);
    xoedAddDefaultContextMenu(&byDefault, nullptr);

    session().check([&] { addLine({0, 0, 0}, {10, 0, 0}); });
    // Nothing is selected yet, so this right click opens the default menu. The click at (5,0) then
    // selects the line, and the next right click opens the menu for lines, where "lengthen"
    // matches "&Lengthen".
    session().feed(Token::rightClick({5, 5}));
    session().feed(Token::menu(9));
    session().feed(Token::click({5, 0}));
    session().feed(Token::rightClick({5, 0}));
    session().feed(Token::menu(L"lengthen"));
    run();
    EXPECT_EQ(byDefault.picked, 9u);
    EXPECT_EQ(forLines.picked, 7u);
    session().feed(Token::rightClick({5, 0}));
    session().feed(Token::menu(8));
    run();
    EXPECT_EQ(XoEdInputQueue::instance().misuses().size(), 1u) << "a greyed item";
    XoEdInputQueue::instance().clear();
    xoedRemoveObjectContextMenu(XoDbLine::desc(), &forLines);
    xoedRemoveDefaultContextMenu(&byDefault);
}

TEST_F(Drags, ChangeByAMenuItemIsAnUndoStep) {
    struct Context : XoEdUIContext {
        CMenu menu;
        CMenu* getMenuContext(const XoRxClass*, const XoDbObjectIdArray&) override { return &menu; }
        void onCommand(uint32_t command) override {
            addLine({0, 5, 0}, {10, 5, 0});
            if (command == 8)
                throw std::runtime_error("no luck");
        }
    } context;
    context.menu.append(0, 7, L"Add a line");
    context.menu.append(0, 8, L"Fail");
    xoedAddDefaultContextMenu(&context, nullptr);
    const auto lines = [&] {
        int count = 0;
        database()->forEachObject(XoDbLine::desc(), [&](XoDbObjectId) { ++count; });
        return count;
    };
    run(L"LINE 0,0 10,0\n\n");
    // LINE leaves one line and item 7 makes two. Item 8 adds a third before it throws, and the
    // count has to be two again.
    for (const auto& [item, expected] : {std::pair(7, 2), std::pair(8, 2)}) {
        session().feed(Token::rightClick({50, 50}));
        session().feed(Token::menu(item));
        run();
        EXPECT_EQ(lines(), expected) << item;
    }
    // A single U removes the line of item 7, so the failed item has left no undo step in front of
    // it.
    run(L"U\n");
    EXPECT_EQ(lines(), 1);
    xoedRemoveDefaultContextMenu(&context);
}

}  // namespace
