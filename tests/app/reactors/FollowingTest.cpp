// Anchored objects follow their hosts when a command ends, and undo restores them together.
#include <stdexcept>

#include "app/documents/CoreDocumentData.h"
#include "host/db/Database.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandStack.h"
#include "host/ed/UiContext.h"
#include "host/ed/input/InputQueue.h"
#include "system/resources/Menu.h"
#include "tests/support/Follower.h"
#include "tests/support/HostTest.h"

namespace {

// Fixture whose helpers do their work inside commands, because following happens when a command
// ends. The tests compare only the x coordinate that place() reads, so their moves go along x.
class Following : public HostTest {
protected:
    // Puts a new follower into model space and returns its id. A null host gives a follower that
    // hangs on nothing. The entity is closed before returning, so that callers can open it again
    // through its id.
    XoDbObjectId add(XoDbObjectId host) {
        auto* entity = new Follower;
        entity->setHost(host);
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> space(database()->modelSpaceId(), XoDb::OpenMode::ForWrite);
        EXPECT_EQ(space->append(entity, id), Volo::ErrorStatus::Ok);
        entity->close();
        return id;
    }
    struct Pair {
        XoDbObjectId host, follower;
    };
    Pair addPair() {
        Follower::rxInit();
        Pair added;
        // The inner add() runs first: its follower has no host and becomes the host of the second
        // one.
        session().defineCommand(L"AddPair", XoEdCommandFlag::Modal,
                                [&] { added.follower = add(added.host = add({})); });
        run(L"AddPair\n");
        return added;
    }
    static double place(XoDbObjectId id) { return XoDbOpened<ZelDbEntity>(id)->location().x; }
};

}  // namespace

TEST_F(Following, OneUndoRestoresCommandAndFollowers) {
    Follower::rxInit();
    run(L"LINE 0,0 0,5\n\n");
    // Taken by position, so the line must be the first entity in model space.
    const XoDbObjectId line = XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds()[0];
    XoDbObjectId a, b, c, d;  // b follows a; c and d follow each other
    session().defineCommand(L"AddFollowers", XoEdCommandFlag::Modal, [&] {
        // The commas keep the order from left to right, so each id exists before it is used as a
        // host. The host of c can only be set afterwards, because d is added after c.
        a = add(line), b = add(a), c = add({}), d = add(c);
        XoDbOpened<Follower>(c, XoDb::OpenMode::ForWrite)->setHost(d);
    });
    run(L"AddFollowers\n");
    const auto places = [&] { return std::vector<double>{place(a), place(b), place(c), place(d)}; };
    const std::vector<double> before = places();
    // A follower stands one unit to the right of its host. The line starts at 0, so after a move
    // by 100 follower a is at 101 and b at 102.
    EXPECT_EQ(before[1], before[0] + 1);

    // The counter is static and has also run during AddFollowers, so it starts again here. It must
    // still be 0 inside the next command, although both moved objects are closed by then.
    Follower::follows = 0;
    session().defineCommand(L"MoveBoth", XoEdCommandFlag::Modal, [&] {
        for (const XoDbObjectId id : {line, c})
            XoDbOpened<XoDbEntity>(id, XoDb::OpenMode::ForWrite)->transformBy(XoGeMatrix3d::translation({100, 0, 0}));
        EXPECT_EQ(Follower::follows, 0);
    });
    run(L"MoveBoth\n");
    EXPECT_EQ(Follower::follows, 4);  // each once, even in the cycle
    EXPECT_EQ(place(a), 101);
    EXPECT_EQ(place(b), 102);
    EXPECT_EQ(place(d), before[2] + 101);

    // One step has to take back the moves made by the command and those made after it.
    run(L"U\n");
    EXPECT_EQ(places(), before);
}

TEST_F(Following, FollowersOfWhatAMenuItemChangesBelongToItsUndoStep) {
    const auto [host, follower] = addPair();
    const double before = place(follower);

    // Offers the same menu for whatever is selected. The move is complete and the object closed
    // before the exception is thrown, so a failing item leaves a real change behind.
    struct Context : XoEdUIContext {
        CMenu menu;
        XoDbObjectId moved;
        bool isFailing = false;
        CMenu* getMenuContext(const XoRxClass*, const XoDbObjectIdArray&) override { return &menu; }
        void onCommand(uint32_t) override {
            XoDbOpened<XoDbEntity>(moved, XoDb::OpenMode::ForWrite)
                ->transformBy(XoGeMatrix3d::translation({100, 0, 0}));
            if (isFailing)
                throw std::runtime_error("lost");
        }
    } context;
    context.menu.append(0, 7, L"Move");
    context.moved = host;
    xoedAddDefaultContextMenu(&context, nullptr);
    const auto pickItem = [&] {
        // The right click opens the menu, and the token 7 picks the item appended under that
        // number.
        session().feed(XoEdInputToken::rightClick({50, 50}));
        session().feed(XoEdInputToken::menu(7));
        run();
    };
    pickItem();
    EXPECT_EQ(place(follower), before + 100);
    run(L"U\n");
    EXPECT_EQ(place(follower), before);
    run(L"REDO\n");
    EXPECT_EQ(place(follower), before + 100);

    // Nothing follows what a failed item has changed, not even at the end of the next command.
    session().defineCommand(L"Part", XoEdCommandFlag::Modal, [&] {
        // Moves the follower and not its host, which takes it to before + 107. A follower placed
        // by its host again would lose these 7 units.
        XoDbOpened<XoDbEntity>(follower, XoDb::OpenMode::ForWrite)->transformBy(XoGeMatrix3d::translation({7, 0, 0}));
    });
    // The LINE puts a step between Part and the failing item, so a U that goes back past the item
    // removes the line and not the shift by 7.
    run(L"Part\nLINE 0,0 0,5\n\n");
    context.isFailing = true;
    pickItem();
    EXPECT_NE(output().find(L"failed: lost"), std::wstring::npos);
    run(L"U\n");
    EXPECT_EQ(place(follower), before + 107);
    // The context is a local variable, so it must be unregistered before the test returns.
    xoedRemoveDefaultContextMenu(&context);
}

// The flags of a command tell reactors what is going on, so those of a broken one must not stay for the next commands.
TEST_F(Following, ExceptionLeavesNothingForTheNextCommand) {
    const auto [host, follower] = addPair();
    const double before = place(follower);
    session().defineCommand(L"Shift", XoEdCommandFlag::Modal, [&] {
        XoDbOpened<XoDbEntity>(host, XoDb::OpenMode::ForWrite)->transformBy(XoGeMatrix3d::translation({100, 0, 0}));
    });

    // The switch is static, so it is turned off again before the next command runs.
    Follower::isFailing = true;
    session().feed(XoEdInputToken::select({host}));
    run(L"ERASE\n");
    Follower::isFailing = false;
    EXPECT_NE(output().find(L"ERASE failed: lost"), std::wstring::npos);
    EXPECT_FALSE(host.isErased());
    EXPECT_FALSE(ZelDocumentDataZelCore::current()->eraseInProgress);

    // The follower must still react to its host after the broken command, and do so as part of
    // Shift's undo step.
    run(L"Shift\n");
    EXPECT_EQ(place(follower), before + 100);
    run(L"U\nREDO\n");
    EXPECT_EQ(place(follower), before + 100);
}
