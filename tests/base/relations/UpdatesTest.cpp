/*
 * Checks that objects following others are brought up to date at the end of a command, and that
 * the relation graph knows who refers to whom. Changes are recorded as they are made,
 * commandFinished then updates the followers they affect, and Follower::follows counts those
 * updates. Tests that count first let commandFinished settle the new entities and then reset the
 * counter, so that the numbers show only the change under test.
 */
#include "base/relations/Updates.h"

#include <random>

#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "tests/support/BaseTest.h"
#include "tests/support/Follower.h"

using Volo::ErrorStatus;

namespace {

class Updates : public BaseTest {
protected:
    Updates() {
        Follower::rxInit();
        m_database->journal()->setRecording(true);
        // The counter is static and would otherwise carry over from the test before.
        Follower::follows = 0;
        m_updates = zelBaseSession()->updates(m_database);
    }
    XoDbObjectId add(XoDbObjectId host) {
        auto* entity = new Follower;
        entity->setHost(host);
        XoDbObjectId id;
        const XoDbOpened<XoDbBlockTableRecord> space(m_database->modelSpaceId(), XoDb::OpenMode::ForWrite);
        EXPECT_EQ(space->append(entity, id), ErrorStatus::Ok);
        entity->close();
        return id;
    }
    double place(XoDbObjectId id) const { return XoDbOpened<ZelDbEntity>(id)->location().x; }
    void moveTo(XoDbObjectId id, double x) {
        XoDbOpened<ZelDbEntity>(id, XoDb::OpenMode::ForWrite)->setLocation({x, 0, 0});
    }
    ZelUpdateController* m_updates;
};

TEST_F(Updates, FollowersAreUpdatedOnceAtCommandEnd) {
    const XoDbObjectId host = add({}), first = add(host), second = add(first);
    m_updates->commandFinished();
    Follower::follows = 0;
    moveTo(host, 10);
    moveTo(host, 20);
    EXPECT_EQ(place(first), 1);  // not yet
    m_updates->commandFinished();
    // A follower stands 1 beyond its host: 20 gives 21 and, from there, 22. Two moves in one
    // command still cost one update per follower.
    EXPECT_EQ(place(first), 21);
    EXPECT_EQ(place(second), 22);
    EXPECT_EQ(Follower::follows, 2);
}

TEST_F(Updates, EveryMemberOfARingIsUpdatedOnce) {
    const XoDbObjectId first = add({}), second = add(first);
    // Closes the ring: each now hosts the other, so the update must stop after one round.
    XoDbOpened<Follower>(first, XoDb::OpenMode::ForWrite)->setHost(second);
    m_updates->commandFinished();
    Follower::follows = 0;
    moveTo(first, 10);
    m_updates->commandFinished();
    EXPECT_EQ(Follower::follows, 2);
}

TEST_F(Updates, BracketsDelayUpdatesAndHoldsDropThem) {
    const XoDbObjectId host = add({}), follower = add(host);
    m_updates->commandFinished();
    {
        // Within the bracket commandFinished leaves the follower alone, but the change stays
        // pending and is caught up by the call after the block.
        const ZelUpdateBracket bracket(m_database);
        moveTo(host, 10);
        m_updates->commandFinished();
        EXPECT_EQ(place(follower), 1);
    }
    m_updates->commandFinished();
    EXPECT_EQ(place(follower), 11);
    {
        // A change under a hold is forgotten: the host stands at 50, yet the follower stays at 11
        // even after the hold has ended.
        const ZelUpdateHold hold(m_database);
        moveTo(host, 50);
    }
    m_updates->endChange();  // a surplus call does nothing
    m_updates->commandFinished();
    EXPECT_EQ(place(follower), 11);
}

TEST_F(Updates, GraphIsCurrentAfterChangesAndErasure) {
    const XoDbObjectId host = add({}), other = add({}), follower = add(host);
    ZelRelationGraph* graph = zelBaseSession()->relationGraph(m_database);
    const auto followersOf = [&](XoDbObjectId id) {
        XoDbObjectIdArray ids;
        graph->referringTo(id, ids);
        return ids;
    };
    EXPECT_EQ(followersOf(host), XoDbObjectIdArray{follower});
    // No commandFinished runs in this test; the graph has to show a new host or an erased follower
    // at the next query.
    XoDbOpened<Follower>(follower, XoDb::OpenMode::ForWrite)->setHost(other);
    EXPECT_TRUE(followersOf(host).isEmpty());
    EXPECT_EQ(followersOf(other), XoDbObjectIdArray{follower});
    XoDbOpened<Follower>(follower, XoDb::OpenMode::ForWrite)->erase();
    EXPECT_TRUE(followersOf(other).isEmpty());
    XoDbObjectIdArray ids;
    graph->objectsOfClass(Follower::desc(), ids);
    EXPECT_EQ(ids, (XoDbObjectIdArray{host, other}));
}

TEST_F(Updates, GraphFollowsAnyChangeOfALongList) {
    const XoDbObjectIdArray objects{add({}), add({}), add({}), add({}), add({})};
    auto* const made = new ZelDbSectionSource;
    XoDbObjectId section;
    XoDbOpened<XoDbBlockTableRecord>(m_database->modelSpaceId(), XoDb::OpenMode::ForWrite)->append(made, section);
    made->close();
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(m_database);
    // A fixed seed repeats the same edits in each run.
    std::mt19937 random(1);
    for (int i = 0; i < 300; ++i) {
        XoDbObjectIdArray shown = XoDbOpened<ZelDbSectionSource>(section)->includedObjects();
        const auto place = shown.begin() + static_cast<ptrdiff_t>(random() % (shown.size() + 1));
        // Adds below 12 entries on an odd draw, else removes up to two from place on, or none at
        // the end. Removing one of two equal entries must not drop the relation.
        if (shown.size() < 12 && random() % 2)
            shown.insert(place, objects[random() % objects.size()]);  // some are listed twice
        else
            shown.erase(place, shown.end() - place > 2 ? place + 2 : shown.end());
        XoDbOpened<ZelDbSectionSource>(section, XoDb::OpenMode::ForWrite)->setIncludedObjects(shown);
        for (const XoDbObjectId object : objects) {
            XoDbObjectIdArray users;
            graph->referringTo(object, users);
            ASSERT_EQ(users.contains(section), shown.contains(object)) << i;
        }
    }
}

TEST_F(Updates, CommandEndOpensOnlyTheFollowers) {
    const XoDbObjectId host = add({});
    for (int i = 0; i < 20000; ++i)
        add(i == 4711 ? host : XoDbObjectId());
    m_updates->commandFinished();
    Follower::follows = 0;
    moveTo(host, 3);
    // Read after the move, so only the openings made by commandFinished count; at most 10 are
    // allowed among 20001 entities.
    const uint64_t opened = xodbOpeningCount();
    m_updates->commandFinished();
    EXPECT_EQ(Follower::follows, 1);
    EXPECT_LE(xodbOpeningCount() - opened, 10U);
}

}  // namespace
