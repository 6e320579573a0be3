// Objects of the session that receive the events of drawings and write them to a readable log.
#pragma once

#include <functional>

#include "base/app/Application.h"
#include "host/db/ObjectId.h"

class XoRxLibraryRange;

class ZelEventLog {
public:
    const std::vector<std::wstring>& log() const { return m_lines; }
    void clearLog() { m_lines.clear(); }

protected:
    void note(std::wstring line);

private:
    std::vector<std::wstring> m_lines;  // only the latest ones
};

// Receives each step of an operation on external references, after the applications and with the same arguments.
class ZelReferenceSink : public ZelEventLog {
public:
    using Databases = ZelAppVrk::Databases;
    virtual ~ZelReferenceSink() = default;
    virtual void bind(XoDbDatabase* host, int activity, XoDbObjectId item, const Databases& sources);
    virtual void attach(XoDbDatabase* host, int activity, const wchar_t* path, const Databases& sources);
    virtual void overlay(XoDbDatabase* host, int activity, const wchar_t* path, const Databases& sources);
    virtual void detach(XoDbDatabase* host, int activity, XoDbObjectId item, const Databases& sources);
    virtual void path(int activity, XoDbObjectId item, const wchar_t* newPath, const Databases& sources);
    virtual void reload(XoDbDatabase* host, int activity, XoDbObjectId item, const Databases& sources);
    virtual void unload(XoDbDatabase* host, int activity, XoDbObjectId item, const Databases& sources);
    virtual void resolved(XoDbDatabase* db, const XoDbObjectIdArray& items);  // after a reload or a change of path
};

// Receives the stages of a long transaction, which checks out the objects of a block or a reference and edits them
// elsewhere.
class ZelLongTransactionHandler : public ZelEventLog {
public:
    virtual ~ZelLongTransactionHandler() = default;
    virtual void checkOutBegins(XoDbObjectId originBlock, XoDbDatabase* origin, XoDbDatabase* destination,
                                XoDbObjectIdArray& ids);
    virtual void checkOutEnded(XoDbObjectId originBlock, XoDbDatabase* origin, XoDbDatabase* destination);
    virtual void checkInBegins(XoDbObjectId originBlock, XoDbDatabase* origin, XoDbDatabase* destination);
    virtual void checkInEnded(XoDbObjectId originBlock, XoDbDatabase* origin, XoDbDatabase* destination,
                              const XoDbObjectIdArray& ids);
    virtual void checkInFinished(XoDbObjectId originBlock, XoDbDatabase* origin, XoDbDatabase* destination,
                                 const XoDbObjectIdArray& ids);
    virtual void aborted(XoDbObjectId originBlock, XoDbDatabase* origin, XoDbDatabase* destination);
};

// Receives the events of in-place edits and passes them to listeners. `parent` is the edited object.
class ZelEditorEvents : public ZelEventLog {
public:
    enum class Event {
        StartBegins,
        StartedInPlace,  // without a long transaction
        StartAbandoned,
        CommitBegins,
        Committed,
        EndedInPlace,  // without a long transaction
        Ended
    };
    using Listener = std::function<void(Event, XoDbObjectId parent)>;
    void notify(Event event, XoDbObjectId parent);
    int addListener(Listener listener);  // returns the number for removeListener
    void removeListener(int number);
    size_t removeThoseOf(const XoRxLibraryRange& library);  // returns how many listeners those were

private:
    std::vector<std::pair<int, Listener>> m_listeners;
    int m_lastNumber = 0;
};

// A comparison of two drawings that is being shown. The session has none unless one is set.
class ZelCompareSession {
public:
    virtual ~ZelCompareSession() = default;
    bool isRunning = false;
    virtual bool activeFor(XoDbDatabase*) const { return isRunning; }
    virtual bool claims(XoDbDatabase*) const { return isRunning; }
    virtual bool mayCloseReference() const { return true; }
    virtual void commandFinished() {}
};
