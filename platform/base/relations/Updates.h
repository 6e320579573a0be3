// Updates the objects that are anchored to changed objects or show their data, once for each command.
//
// A change only puts the object's id into a list. At the end of the command, the followers of the listed objects are
// opened and notified, each after all of its hosts (see FollowingOrder.h). Each object follows once, so a ring of
// followers comes to an end. All updates belong to the command's undo step.
//
// Updates never run earlier, because during a command reactors still correct what the objects know about their hosts.
#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "base/relations/Relations.h"
#include "host/db/Reactors.h"

class ZelPendingUpdate;

class ZelUpdateController : public XoDbDatabaseReactor {
public:
    explicit ZelUpdateController(XoDbDatabase* db);
    ~ZelUpdateController() override;

    // Groups changes: `commandFinished` updates nothing between these two calls. They can be nested, and a surplus
    // endChange does nothing.
    void beginChange() { ++m_nesting; }
    void endChange();
    void beginRefEdit() { beginChange(); }
    // Changes that are made between these two calls are never followed.
    void pause() { ++m_paused; }
    void resume();
    void notify() { carryOut(); }

    void commandFinished();  // updates the followers, except between the calls above
    void clearRunning() { m_isRunning = false; }
    void editorIdle();  // redraws the queued objects
    void regenerate();  // queues all product entities for redrawing
    // Queues all product entities and the given objects, which look different in each visual style. Sets
    // `perCommandFlag`, so that a command that changes several viewports does this once.
    void visualStyleChanged(const XoDbObjectIdArray& watched);
    void carryOut();       // updates the followers immediately
    void forgetChanges();  // Nothing follows the changes so far.

    void changed(const XoDbObjectIdArray& ids);
    bool hasChanged(XoDbObjectId id) const { return m_changedSet.contains(id); }  // since the followers were updated
    void blockChanged(XoDbObjectId block);  // queues the users of the block for redrawing
    void queueForRedrawing(const XoDbObjectIdArray& ids) { m_toDraw.append(ids); }
    void objectsOfClass(const XoRxClass* objectClass, XoDbObjectIdArray& out);
    // Returns the leaders with that annotation, except those that have changed since the followers were last updated.
    XoDbObjectIdArray leadersOf(XoDbObjectId annotation);

    // Records a reference that was reloaded or removed. The objects that refer to its contents are updated when the
    // pending update is run.
    void recordReference(XoDbObjectId referenceBlock);
    void recordReloadedDrawing(const XoDbDatabase* reference);  // the same, at the end of the next command
    void recordAnchorsIntoReferences();                         // the same for anchors to any reference
    ZelPendingUpdate* pendingUpdate();                          // null if there is none

    void objectAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { note(object); }
    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }

    int followed() const { return m_followed; }  // the number of updates so far

private:
    void note(const XoDbObject* object);
    void add(XoDbObjectId id);
    void notifyFollower(XoDbObjectId follower, XoDbObjectId cause);
    void appendObjectsOnNodes(const std::unordered_set<XoDbObjectId>& hosts, XoDbObjectIdArray& out) const;

    XoDbDatabase* m_database;
    int m_nesting = 0, m_paused = 0, m_followed = 0;
    bool m_isRunning = false;
    XoDbObjectIdArray m_changed;  // in order of their first change
    std::unordered_set<XoDbObjectId> m_changedSet;
    std::unordered_set<XoDbObjectId> m_changedInDataOnly;  // those of them of which only the property data was changed
    std::optional<std::unordered_multimap<XoDbObjectId, XoDbObjectId>> m_leaders;  // by annotation; see leadersOf
    XoDbObjectIdArray m_toDraw;
    std::unordered_set<XoDbObjectId> m_changedLooks;  // styles and entities that others may show; also changed by undo
    std::unique_ptr<ZelPendingUpdate> m_pending;
};

class ZelPendingUpdate {
public:
    explicit ZelPendingUpdate(ZelUpdateController& controller) : m_controller(controller) {}
    void run() { m_controller.carryOut(); }

private:
    ZelUpdateController& m_controller;
};

// Scopes for beginChange and endChange, and for pause and resume. They do nothing for a drawing without a controller.
class ZelUpdateBracket {
public:
    explicit ZelUpdateBracket(XoDbDatabase* db);
    ~ZelUpdateBracket();
    ZelUpdateBracket(const ZelUpdateBracket&) = delete;
    ZelUpdateBracket& operator=(const ZelUpdateBracket&) = delete;

private:
    XoDbDatabase* m_database;
};
class ZelUpdateHold {
public:
    explicit ZelUpdateHold(XoDbDatabase* db);
    ~ZelUpdateHold();
    ZelUpdateHold(const ZelUpdateHold&) = delete;
    ZelUpdateHold& operator=(const ZelUpdateHold&) = delete;

private:
    XoDbDatabase* m_database;
};
