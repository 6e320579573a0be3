// Lets objects follow those that they are anchored to or show data of, once for a command.
//
// A change only puts the object's id into a list. At the end of the command, the followers of the listed objects are
// opened and notified, each after all of its hosts (see FollowingOrder.h). Each object follows once, so a ring of
// followers comes to an end. All of it lies in the command's undo step.
//
// Never earlier: while a command runs, reactors first have to correct what the objects know of their hosts.
#pragma once

#include <unordered_set>

#include "base/relations/Relations.h"
#include "host/db/Reactors.h"

class ZelPendingUpdate;

class ZelUpdateController : public XoDbDatabaseReactor {
public:
    explicit ZelUpdateController(XoDbDatabase* db);
    ~ZelUpdateController() override;

    // Several changes as one: nothing follows between the two. They nest, and surplus ends are harmless.
    void beginChange() { ++m_nesting; }
    void endChange(const wchar_t* commandName = nullptr);
    void beginRefEdit() { beginChange(); }
    // Nothing that changes meanwhile is followed, now or later.
    void pause() { ++m_paused; }
    void resume();
    void notify() { carryOut(); }

    void commandFinished();  // what changed is followed, unless something above is open
    void clearRunning() { m_isRunning = false; }
    void editorIdle();                                 // draws again what waits for it
    void regenerate();                                 // all product entities wait to be drawn again
    void carryOut(int = 0, bool = true, bool = true);  // follows now

    void changed(const XoDbObjectIdArray& ids);
    void blockChanged(XoDbObjectId block, bool);  // whoever uses it is drawn again
    void recordRefreshed(const XoDbObjectIdArray& ids) { m_toDraw.append(ids); }
    void objectsOfClass(const XoRxClass* objectClass, XoDbObjectIdArray& out);

    // References that were reloaded or went: who names something in them follows when the update is run.
    void takeItem(XoDbObjectId referenceBlock);
    void takeDrawing(const XoDbDatabase* reference);  // followed at the next command's end
    void takeAnchorsIntoReferences();                 // the same for all anchors whose host lies in any reference
    ZelPendingUpdate* pendingUpdate();                // null when nothing waits

    void objectAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectModified(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectErased(XoDbDatabase*, const XoDbObject* object, bool) override { note(object); }
    void objectUnAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }
    void objectReAppended(XoDbDatabase*, const XoDbObject* object) override { note(object); }

    int followed() const { return m_followed; }  // how many objects were told, ever

private:
    void note(const XoDbObject* object);
    void add(XoDbObjectId id);
    void letFollow(XoDbObjectId follower, XoDbObjectId cause);
    void queueUsersOfChangedLooks();

    XoDbDatabase* m_database;
    int m_nesting = 0, m_paused = 0, m_followed = 0;
    bool m_isRunning = false;
    XoDbObjectIdArray m_changed;  // in order of their first change
    std::unordered_set<XoDbObjectId> m_isChanged;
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

// Scopes; a drawing without a controller is fine.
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
