// The interface through which the drawing database notifies the editor, on which it must not depend.
#pragma once

#include "host/db/ObjectId.h"

class XoDbDatabase;
class XoDbIdMapping;

enum class XoDbXrefOperation { Bind, Attach, Overlay, Detach, Path, Reload, Unload };

// The steps of an operation on references that are reported to xrefSubcommand.
enum class XoDbXrefActivity { Starts = 0, Item = 2, ItemDone = 3, Ends = 4, Aborted = 6 };

// The default implementations do nothing, so drawings also work without an editor.
class XoDbEventSink {
public:
    virtual ~XoDbEventSink();

    virtual void databaseConstructed(XoDbDatabase*) {}
    virtual void databaseToBeDestroyed(XoDbDatabase*) {}  // the drawing can still be read
    // Called before any file is written. Returning false prevents the save.
    virtual bool saveBegins(XoDbDatabase*, const wchar_t* /*file*/) { return true; }
    virtual void drawingRead(XoDbDatabase*) {}  // from any ".dwg" file, also one that is inserted or referenced
    virtual void dxfInCompleted(XoDbDatabase*) {}
    virtual void deepCloneEnded(XoDbIdMapping&) {}

    virtual void xrefAttachBegins(XoDbDatabase* /*destination*/, const wchar_t* /*file*/, XoDbDatabase* /*source*/) {}
    virtual void xrefOtherAttach(XoDbDatabase* /*destination*/, XoDbDatabase* /*source*/) {}
    virtual void xrefAttachAborted(XoDbDatabase* /*source*/) {}
    virtual void xrefAttachEnded(XoDbDatabase* /*destination*/) {}
    // `item` is the block record of the reference, or null if there is none yet. `path` is the path of the file for
    // attach and overlay, the new path for the step Item of a change of path, and null otherwise.
    virtual void xrefSubcommand(XoDbXrefOperation, XoDbDatabase* /*host*/, XoDbXrefActivity, XoDbObjectId /*item*/,
                                const wchar_t* /*path*/) {}
    virtual void xrefFileLockBegins() {}

    virtual void layoutToBeSwitched(const wchar_t* /*oldName*/, const wchar_t* /*newName*/) {}
    virtual void layoutSwitched(const wchar_t* /*newName*/) {}
    // The user has gone from the model to a sheet, from there to the model, or to another sheet.
    virtual void spaceSwitched(XoDbDatabase*) {}

    // A system variable that is stored in the drawing changes, possibly by undo or redo. The name is in upper case.
    virtual void variableWillChange(XoDbDatabase*, const wchar_t* /*name*/) {}
    virtual void variableChanged(XoDbDatabase*, const wchar_t* /*name*/, bool /*success*/) {}
    virtual void viewChanged(XoDbDatabase*) {}

    virtual void regenerationAsked(XoDbDatabase*) {}
};

XoDbEventSink* xodbEventSink();                    // never null
void xodbSetEventSink(XoDbEventSink* sinkOrNull);  // not owned
