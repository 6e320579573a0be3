/*
 * Passes the events of the editor on to its reactors. Most methods hand a line of text and a call
 * for one XoEditorReactor method to notify(); the two about a database's creation and destruction
 * write to the log themselves and go to m_reactors directly. Subcommands of external references
 * share one entry point, which picks the reactor method from a table. Two methods do more than
 * report: saveBegins() first ends waiting prompts and returns a result, and spaceSwitched() tells
 * no reactor but drops what belonged to the space that was left.
 */
#include "host/ed/Editor.h"

#include "host/ap/DocumentManager.h"
#include "host/ap/EventLog.h"
#include "host/ed/input/InputWait.h"
#include "host/ed/selection/GripEdit.h"
#include "host/ed/selection/Selection.h"
#include "host/gs/Screen.h"
#include "host/rx/SystemRegistry.h"
#include "system/text/Format.h"

XO_HOST_CLASS_BODY(XoRxEventReactor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEditorReactor, XoRxEventReactor, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEdCommandReactor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEdCommandStackReactor, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoRxEvent, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEditor, XoRxEvent, nullptr, nullptr)

namespace {

// Gives reactor methods with different parameters one signature, so that xrefSubcommand() can call
// them alike. Each `tell` leaves out the arguments its method doesn't take.
struct OperationRow {
    // Rows are found by position, not by this field, so a new row must stand at the place that
    // equals its enumerator's value.
    XoDbXrefOperation operation;
    const wchar_t* name;
    void (*tell)(XoEditorReactor&, XoDbDatabase*, int activity, XoDbObjectId, const wchar_t* path);
};

// Indexed by XoDbXrefOperation.
constexpr OperationRow kOperations[] = {
    {XoDbXrefOperation::Bind, L"Bind",
     [](XoEditorReactor& r, XoDbDatabase* host, int activity, XoDbObjectId item, const wchar_t*) {
         r.xrefBindSubcommand(host, activity, item);
     }},
    {XoDbXrefOperation::Attach, L"Attach",
     [](XoEditorReactor& r, XoDbDatabase* host, int activity, XoDbObjectId, const wchar_t* path) {
         // An attached or overlaid reference is reported by its path, and the object id is
         // dropped.
         r.xrefAttachSubcommand(host, activity, path);
     }},
    {XoDbXrefOperation::Overlay, L"Overlay",
     [](XoEditorReactor& r, XoDbDatabase* host, int activity, XoDbObjectId, const wchar_t* path) {
         r.xrefOverlaySubcommand(host, activity, path);
     }},
    {XoDbXrefOperation::Detach, L"Detach",
     [](XoEditorReactor& r, XoDbDatabase* host, int activity, XoDbObjectId item, const wchar_t*) {
         r.xrefDetachSubcommand(host, activity, item);
     }},
    {XoDbXrefOperation::Path, L"Path",
     [](XoEditorReactor& r, XoDbDatabase*, int activity, XoDbObjectId item, const wchar_t* path) {
         // The only row that passes both the id and the path, and the only one without the host
         // database.
         r.xrefPathSubcommand(activity, item, path);
     }},
    {XoDbXrefOperation::Reload, L"Reload",
     [](XoEditorReactor& r, XoDbDatabase* host, int activity, XoDbObjectId item, const wchar_t*) {
         r.xrefReloadSubcommand(host, activity, item);
     }},
    {XoDbXrefOperation::Unload, L"Unload",
     [](XoEditorReactor& r, XoDbDatabase* host, int activity, XoDbObjectId item, const wchar_t*) {
         r.xrefUnloadSubcommand(host, activity, item);
     }},
};

// A null or empty `about` gives the notice alone, without a space at the end. For example,
// "layoutSwitched" and "Layout1" give "layoutSwitched Layout1". The check also keeps a null
// pointer out of the string.
std::wstring line(const wchar_t* notice, const wchar_t* about) {
    return about && *about ? notice + std::wstring(L" ") + about : notice;
}

}  // namespace

void XoEditor::log(const std::wstring& line) {
    xoapEventLog().add(line);
}

void XoEditor::databaseConstructed(XoDbDatabase* database) {
    // Logged before the reactors are called, so that lines which they cause come after this one.
    log(L"databaseConstructed");
    // Addresses the reactors as XoRxEventReactor, the base class, whereas the calls through
    // notify() need an XoEditorReactor.
    m_reactors.notify([&](XoRxEventReactor& r) { r.databaseConstructed(database); });
}

void XoEditor::databaseToBeDestroyed(XoDbDatabase* database) {
    log(L"databaseToBeDestroyed");
    m_reactors.notify([&](XoRxEventReactor& r) { r.databaseToBeDestroyed(database); });
}

bool XoEditor::saveBegins(XoDbDatabase* database, const wchar_t* file) {
    // If the prompts can't all be ended, no reactor hears of the save.
    if (!xoedEndWaitingPrompts(*database))
        return false;
    // The result is inverted: true from notify() makes this method return false, the same answer
    // as for prompts that could not be ended.
    return !notify(line(L"saveBegins", file), [&](XoEditorReactor& r) { r.saveBegins(database, file); });
}

void XoEditor::drawingRead(XoDbDatabase* database) {
    notify(L"drawingRead", [&](XoEditorReactor& r) { r.drawingRead(database); });
}

void XoEditor::dxfInCompleted(XoDbDatabase* database) {
    notify(L"dxfInCompleted", [&](XoEditorReactor& r) { r.dxfInCompleted(database); });
}

void XoEditor::deepCloneEnded(XoDbIdMapping& mapping) {
    notify(L"deepCloneEnded", [&](XoEditorReactor& r) { r.deepCloneEnded(mapping); });
}

void XoEditor::xrefAttachBegins(XoDbDatabase* destination, const wchar_t* file, XoDbDatabase* source) {
    // The text names only the file; the two databases reach the reactors but not the text.
    notify(line(L"xrefAttachBegins", file), [&](XoEditorReactor& r) { r.xrefAttachBegins(destination, file, source); });
}

void XoEditor::xrefOtherAttach(XoDbDatabase* destination, XoDbDatabase* source) {
    notify(L"xrefOtherAttach", [&](XoEditorReactor& r) { r.xrefOtherAttach(destination, source); });
}

// Of the two databases given to xrefAttachBegins(), an aborted attachment reports the source, and
// xrefAttachEnded() reports the destination.
void XoEditor::xrefAttachAborted(XoDbDatabase* source) {
    notify(L"xrefAttachAborted", [&](XoEditorReactor& r) { r.xrefAttachAborted(source); });
}

void XoEditor::xrefAttachEnded(XoDbDatabase* destination) {
    notify(L"xrefAttachEnded", [&](XoEditorReactor& r) { r.xrefAttachEnded(destination); });
}

void XoEditor::xrefSubcommand(XoDbXrefOperation operation, XoDbDatabase* host, XoDbXrefActivity activity,
                              XoDbObjectId item, const wchar_t* path) {
    // The operation is used as an index, so it must be one that has a row in the table.
    const OperationRow& row = kOperations[static_cast<size_t>(operation)];
    const int number = static_cast<int>(activity);
    // For Reload with activity number 2, the text is "xrefReloadSubcommand 2". The item and the
    // path are both handed over, and the row takes what its method needs.
    notify(xoFormat(L"xref%sSubcommand %d", row.name, number),
           [&](XoEditorReactor& r) { row.tell(r, host, number, item, path); });
}

void XoEditor::xrefFileLockBegins() {
    notify(L"xrefFileLockBegins", [](XoEditorReactor& r) { r.xrefFileLockBegins(); });
}

void XoEditor::layoutToBeSwitched(const wchar_t* oldName, const wchar_t* newName) {
    notify(xoFormat(L"layoutToBeSwitched %s %s", oldName, newName),
           [&](XoEditorReactor& r) { r.layoutToBeSwitched(oldName, newName); });
}

void XoEditor::layoutSwitched(const wchar_t* newName) {
    notify(line(L"layoutSwitched", newName), [&](XoEditorReactor& r) { r.layoutSwitched(newName); });
}

// What the user pointed at in the other space means nothing in this one.
void XoEditor::spaceSwitched(XoDbDatabase* database) {
    const XoApDocument* const document = xoapDocManager() ? xoapDocManager()->document(database) : nullptr;
    // Only a database that is open as a document has a selection, a cursor and grips to clear
    // here. Without a document manager there is nothing to do either.
    if (!document)
        return;
    XoGsScreen::of(database).redraw();  // its vectors belong to the space that was left
    XoEdSelectionSets::instance().leaveSpace(document);
    XoEdCursor::forget(document);
    XoEdGrips::instance().leave();
}

// The database is not passed on: reactors learn the variable's name but not the drawing it belongs
// to. The same holds for variableChanged().
void XoEditor::variableWillChange(XoDbDatabase*, const wchar_t* name) {
    notify(line(L"sysVarWillChange", name), [&](XoEditorReactor& r) { r.sysVarWillChange(name); });
}

void XoEditor::variableChanged(XoDbDatabase*, const wchar_t* name, bool success) {
    // Success is written as a digit, so a failed change of LTSCALE gives "sysVarChanged LTSCALE
    // 0". Reactors are told of failed changes too.
    notify(xoFormat(L"sysVarChanged %s %d", name, success ? 1 : 0),
           [&](XoEditorReactor& r) { r.sysVarChanged(name, success); });
}

void XoEditor::viewChanged(XoDbDatabase*) {
    notify(L"viewChanged", [](XoEditorReactor& r) { r.viewChanged(); });
}

void XoEditor::pickfirstModified() {
    notify(L"pickfirstModified", [](XoEditorReactor& r) { r.pickfirstModified(); });
}

// Looks the editor up by name on each call and keeps no pointer, so callers get what the registry
// holds at that moment.
XoEditor* xoedEditor() {
    return xorxRegistered<XoEditor>(L"XoEditor");
}
