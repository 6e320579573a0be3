// Reactors that notify modules of events in the editor: commands, drawings, references, variables and views.
#pragma once

#include "host/db/EventSink.h"
#include "host/rx/Class.h"
#include "host/rx/ReactorList.h"

struct resbuf;
class XoEdCommand;

// Notifies of the construction and destruction of databases.
class XoRxEventReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoRxEventReactor)
public:
    virtual void databaseConstructed(XoDbDatabase*) {}
    virtual void databaseToBeDestroyed(XoDbDatabase*) {}
};

// Command names arrive in upper case, global and without prefixes, variable names in upper case.
class XoEditorReactor : public XoRxEventReactor {
    XO_CLASS(XoEditorReactor)
public:
    virtual void drawingOpenBegins(const wchar_t* /*file*/) {}                // An empty text for a new drawing.
    virtual void drawingOpenEnded(const wchar_t* /*file*/, XoDbDatabase*) {}  // Null if opening failed.
    virtual void drawingFileOpened(XoDbDatabase*, const wchar_t* /*file*/) {}
    virtual void initialOpenComplete(XoDbDatabase*) {}
    virtual void drawingRead(XoDbDatabase*) {}  // from any ".dwg" file, also one that is inserted or referenced
    virtual void dxfInCompleted(XoDbDatabase*) {}
    virtual void saveBegins(XoDbDatabase*, const wchar_t* /*file*/) {}  // veto() refuses the save
    virtual void deepCloneEnded(XoDbIdMapping&) {}

    virtual void xrefAttachBegins(XoDbDatabase* /*destination*/, const wchar_t* /*file*/, XoDbDatabase* /*source*/) {}
    virtual void xrefOtherAttach(XoDbDatabase* /*destination*/, XoDbDatabase* /*source*/) {}
    virtual void xrefAttachAborted(XoDbDatabase* /*source*/) {}
    virtual void xrefAttachEnded(XoDbDatabase* /*destination*/) {}
    // Activities are those of XoDbXrefActivity.
    virtual void xrefBindSubcommand(XoDbDatabase* /*host*/, int /*activity*/, XoDbObjectId /*item*/) {}
    virtual void xrefAttachSubcommand(XoDbDatabase* /*host*/, int /*activity*/, const wchar_t* /*path*/) {}
    virtual void xrefOverlaySubcommand(XoDbDatabase* /*host*/, int /*activity*/, const wchar_t* /*path*/) {}
    virtual void xrefDetachSubcommand(XoDbDatabase* /*host*/, int /*activity*/, XoDbObjectId /*item*/) {}
    virtual void xrefPathSubcommand(int /*activity*/, XoDbObjectId /*item*/, const wchar_t* /*newPath*/) {}
    virtual void xrefReloadSubcommand(XoDbDatabase* /*host*/, int /*activity*/, XoDbObjectId /*item*/) {}
    virtual void xrefUnloadSubcommand(XoDbDatabase* /*host*/, int /*activity*/, XoDbObjectId /*item*/) {}
    virtual void xrefFileLockBegins() {}

    virtual void commandWillStart(const wchar_t* /*name*/) {}
    virtual void commandEnded(const wchar_t* /*name*/) {}
    virtual void commandCancelled(const wchar_t* /*name*/) {}
    virtual void commandFailed(const wchar_t* /*name*/) {}
    virtual void lispWillStart(const wchar_t* /*firstLine*/) {}
    virtual void lispEnded() {}
    virtual void lispCancelled() {}
    virtual void modelessOperationEnded(const wchar_t* /*context*/) {}

    virtual void sysVarWillChange(const wchar_t* /*name*/) {}
    virtual void sysVarChanged(const wchar_t* /*name*/, bool /*success*/) {}
    virtual void pickfirstModified() {}
    virtual void layoutToBeSwitched(const wchar_t* /*oldName*/, const wchar_t* /*newName*/) {}
    virtual void layoutSwitched(const wchar_t* /*newName*/) {}
    virtual void viewChanged() {}
    virtual void quitWillStart() {}
};

// Observes one command. `commandEnded` is always called at the end; `commandAborted` follows if the command was
// cancelled or failed.
class XoEdCommandReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdCommandReactor)
public:
    virtual void commandWillStart(XoEdCommand*) {}
    virtual void commandEnded(XoEdCommand*) {}
    virtual void commandAborted(XoEdCommand*) {}
};

// Observes all commands of the stack. `commandEnded` is also called if the command was cancelled or failed.
class XoEdCommandStackReactor : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdCommandStackReactor)
public:
    virtual void commandAdded(XoEdCommand*) {}
    virtual void commandToBeRemoved(XoEdCommand*) {}
    virtual void commandWillStart(XoEdCommand*) {}
    virtual void commandEnded(XoEdCommand*) {}
};
