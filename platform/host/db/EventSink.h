// What the drawing database tells the editor's side about drawings, without knowing it.
#pragma once

#include "host/db/ObjectId.h"

class XoDbDatabase;
class XoDbIdMapping;

enum class XoDbXrefOperation { Bind, Attach, Overlay, Detach, Path, Reload, Unload };

// The steps in which a reference operation reports itself.
enum class XoDbXrefActivity { Starts = 0, Item = 2, ItemDone = 3, Ends = 4, Aborted = 6 };

// Every notice is silent here: drawings work without anybody listening.
class XoDbEventSink {
public:
    virtual ~XoDbEventSink();

    virtual void databaseConstructed(XoDbDatabase*) {}
    virtual void databaseToBeDestroyed(XoDbDatabase*) {}  // everything can still be read
    // Before any file is touched. False: the save is refused.
    virtual bool saveBegins(XoDbDatabase*, const wchar_t* /*file*/) { return true; }
    virtual void dxfInCompleted(XoDbDatabase*) {}
    virtual void deepCloneEnded(XoDbIdMapping&) {}

    virtual void xrefAttachBegins(XoDbDatabase* /*destination*/, const wchar_t* /*file*/, XoDbDatabase* /*source*/) {}
    virtual void xrefOtherAttach(XoDbDatabase* /*destination*/, XoDbDatabase* /*source*/) {}
    virtual void xrefAttachAborted(XoDbDatabase* /*source*/) {}
    virtual void xrefAttachEnded(XoDbDatabase* /*destination*/) {}
    // `item` is the block record of the reference, null where there is none yet; `path` is given for attach, overlay
    // and path, else null.
    virtual void xrefSubcommand(XoDbXrefOperation, XoDbDatabase* /*host*/, XoDbXrefActivity, XoDbObjectId /*item*/,
                                const wchar_t* /*path*/) {}
    virtual void xrefFileLockBegins() {}

    virtual void layoutToBeSwitched(const wchar_t* /*oldName*/, const wchar_t* /*newName*/) {}
    virtual void layoutSwitched(const wchar_t* /*newName*/) {}

    // Values that the drawing keeps, also when undo brings them back. Names in upper case.
    virtual void variableWillChange(XoDbDatabase*, const wchar_t* /*name*/) {}
    virtual void variableChanged(XoDbDatabase*, const wchar_t* /*name*/, bool /*success*/) {}
    virtual void viewChanged(XoDbDatabase*) {}

    virtual void regenerationAsked(XoDbDatabase*) {}
};

XoDbEventSink* xodbEventSink();                    // never null
void xodbSetEventSink(XoDbEventSink* sinkOrNull);  // not owned
