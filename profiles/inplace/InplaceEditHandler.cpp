/*
 * Carries out one step of an in-place edit, chosen by the state in execute(). A start attaches the
 * editor to the parent, stores the options and the user's UCS in it, and then checks the
 * components out or leaves showing them to a listener. A step that ends or applies an edit first
 * looks up the running editor from the parent, because a new handler does not know it, and then
 * asks the hooks. Starting, committing and discarding are announced through the session's editor
 * events, and a step stops at the first refusal or failure.
 */
#include "profiles/inplace/InplaceEditHandler.h"

#include "base/display/DisplayManager.h"
#include "base/inplace/EditInPlaceProfile.h"
#include "base/inplace/InplaceEdits.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "base/units/Ucs.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/Ucs.h"
#include "profiles/inplace/InplaceMessages.h"
#include "profiles/inplace/InplaceSession.h"
#include "profiles/inplace/InplaceTexts.h"
#include "system/resources/Menu.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;
using ZelInplace::Text;
using Event = ZelEditorEvents::Event;

namespace {

// Without a session the event is dropped and the step goes on.
void notify(Event event, XoDbObjectId parent) {
    if (ZelBaseSession* const session = zelBaseSession())
        session->editorEvents()->notify(event, parent);
}

// Two edits at once would share the document's selection filter and its one long transaction.
bool isAnyEditRunning(const XoDbDatabase* db) {
    return zelBaseInPlaceEditActive(db) || !xoapLongTransactionManagerPtr()->current(db).isNull();
}

// An editor without components is refused here, because startEdit takes component 0 without a
// further check.
bool canStart(XoDbObjectId editorId) {
    const XoDbOpened<ZelDbInplaceEditor> editor(editorId);
    return editor && !editor->cannotStart() && editor->componentCount() > 0;
}

}  // namespace

bool ZelUiInplaceEditorCommandHandler::execute() {
    switch (state) {
        case State::Start:
            return start();
        case State::Discard:
            return discardEdit();
        case State::Commit:
            return commitEdit();
        case State::Save:
            return endAfterSave ? commitEdit() : applyEdit();
        default:
            // With the default of endAfterSave, a handler made from a parent alone has State::None
            // and therefore commits.
            return !endAfterSave || commitEdit();
    }
}

// --- Starting ---

bool ZelUiInplaceEditorCommandHandler::start() {
    notify(Event::StartBegins, parentId);
    // The clean-up depends on how far the start came. After a failed attach there is none here, a
    // refusal by onBeforeStart ends the edit without calling onAfterEnd, and a failed startEdit
    // leads to onAfterEnd. In all three cases StartAbandoned follows, so listeners can drop what
    // they prepared at StartBegins.
    if (attachEditData()) {
        if (!onBeforeStart())
            ZelInplaceEdits::end(parentId);
        else if (startEdit())
            return true;
        else
            onAfterEnd();
    }
    notify(Event::StartAbandoned, parentId);
    return false;
}

bool ZelUiInplaceEditorCommandHandler::attachEditData() {
    if (!editData || parentId.isNull())
        return false;
    // Tested before the hook is asked and the parent is opened for write. The message tells
    // whether this parent or something else is being edited.
    if (isAnyEditRunning(parentId.database())) {
        zelPrintFailure(ZelInplaceEdits::isEdited(parentId) ? Text::AlreadyEdited : Text::AnotherEditRuns);
        return false;
    }
    if (!onBeforeAttach())
        return false;
    // The parent stays open for write only until this function returns; startEdit opens it again
    // for read.
    const XoDbOpened<ZelDbEntity> parent(parentId, OpenMode::ForWrite);
    return parent && ZelInplaceEdits::start(*parent, editData, editorId) == ErrorStatus::Ok;
}

bool ZelUiInplaceEditorCommandHandler::startEdit() {
    if (!canStart(editorId)) {
        // The hook is told, but its answer is not used, because an editor that cannot start has to
        // be removed in any case. start() calls onAfterEnd afterwards.
        onBeforeEnd();
        ZelInplaceEdits::end(parentId);
        return false;
    }
    XoDbObjectId firstComponent;
    {
        // This block closes the editor and the parent at its end, before checkOut opens the editor
        // for write again.
        const XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForWrite);
        const XoDbOpened<ZelDbEntity> parent(parentId);
        if (!editor || !parent)
            return false;
        editor->setOptions({.pickMode = pickMode, .switchesUcs = switchUcs});
        // Must come before the current UCS is replaced below, or the component's frame would be
        // stored as the user's UCS.
        editor->setUcs(Zel::ucsToWorldMatrix(parent->database()));
        attachInplaceEditMessages(*parent, *editor, attachEditorMessages);
        firstComponent = editor->componentAt(0);
    }
    // One component is enough, because the representations are chosen by class and added to the
    // sets of the whole drawing.
    addInplaceProfileDisplayReps(firstComponent);
    // If the component yields no frame, the current UCS stays.
    if (XoGeMatrix3d frame; zelBaseObjectUcs({firstComponent}, frame) == ErrorStatus::Ok)
        xoedSetCurrentUCS(frame);

    // Exactly one of the two ways is taken. A failed check-out returns before the edit is shown
    // and before anything is selected.
    if (!useLongTransaction)
        notify(Event::StartedInPlace, parentId);
    else if (!checkOut())
        return false;
    showInplaceEdit(editorId);
    if (pickMode != ZelInplacePickMode::None)
        Zelu::setPickfirstId(pickMode == ZelInplacePickMode::Parent ? parentId : firstComponent);
    return true;
}

bool ZelUiInplaceEditorCommandHandler::checkOut() {
    const XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForWrite);
    if (!editor)
        return false;
    editor->prepareForCheckOut();
    XoDbObjectIdArray ids = editor->components();
    // In this mode the parent is the object to be selected, so it is checked out as well, but not
    // twice: components A and B with parent P give A, B, P, while A and P stay as they are.
    if (pickMode == ZelInplacePickMode::Parent && !ids.contains(parentId))
        ids.append(parentId);
    XoDbObjectId transaction;
    XoDbIdMapping errors;
    const XoDbObjectId space = currentSpaceId(editor->database());  // the parent can be on a sheet
    // The transaction id is stored only after a successful check-out; if either call fails, the
    // start fails.
    return xoapLongTransactionManagerPtr()->checkOut(transaction, ids, space, errors) == ErrorStatus::Ok &&
           editor->setTransactionId(transaction) == ErrorStatus::Ok;
}

// --- Ending ---

bool ZelUiInplaceEditorCommandHandler::findEditor() {
    editorId = ZelInplaceEdits::runningEditor(parentId);
    if (editorId.isNull())
        zelPrintFailure(Text::NotEdited);
    return !editorId.isNull();
}

bool ZelUiInplaceEditorCommandHandler::discardEdit() {
    // The order matters: the hook can refuse while the edit is still untouched, and it can already
    // use editorId.
    if (!findEditor() || !onBeforeEnd() || !finishInplaceEdit(parentId, {}))
        return false;
    const bool result = onAfterEnd();
    notify(Event::Ended, parentId);
    return result;
}

bool ZelUiInplaceEditorCommandHandler::commitEdit() {
    // onBeforeFinish is shared with applyEdit and comes first. Both hooks are asked before
    // CommitBegins, so a refusal sends no event.
    if (!findEditor() || !onBeforeFinish() || !onBeforeCommit())
        return false;
    notify(Event::CommitBegins, parentId);
    XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForWrite);
    // If the editor could not be opened, the status of the opening takes the place of the
    // commit's. The commit data still belongs to the handler.
    const ErrorStatus status = editor ? editor->commit(commitData.get()) : editor.status();
    // Closed before the listeners are told and the edit is finished, so that neither finds the
    // editor open for write.
    editor.close();
    if (status != ErrorStatus::Ok) {
        zelBaseReportStatus(status);
        return false;
    }
    notify(Event::Committed, parentId);
    if (!finishInplaceEdit(parentId, {.isCommitted = true, .restoresUcs = switchUcs}))
        return false;
    const bool result = onAfterCommit();
    notify(Event::Ended, parentId);
    return result;
}

bool ZelUiInplaceEditorCommandHandler::applyEdit() {
    if (!findEditor() || !onBeforeFinish())
        return false;
    // No event is sent and finishInplaceEdit is not called, so the edit goes on with the same
    // editor.
    const XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForWrite);
    return editor && editor->apply(applyIndex, commitData.get()) == ErrorStatus::Ok;
}

// --- Around an edit ---

void ZelUiInplaceEditorCommandHandler::updateContextMenuItem(CMenu* menu, XoDbObjectId parent, bool isWanted,
                                                             int32_t item) {
    if (menu && !isWanted)
        menu->remove(item);
    else if (menu && isAnyEditRunning(parent.database()))
        menu->enable(item, kMenuGreyed);
}

void addInplaceProfileDisplayReps(XoDbObjectId component) {
    ZelDisplayManager* const display = zelBaseDisplayManager(zelBaseSession(), component.database());
    if (!display || !component.runtimeClass()->isDerivedFrom(ZelDbEditInPlaceProfile::desc()))
        return;
    display->currentConfiguration();  // makes the standard sets if nothing has been drawn yet
    XoDbObjectIdArray sets;
    display->sets().ids(sets);
    // A set that already has a representation is passed over, so starting a second edit in the
    // drawing adds nothing twice.
    for (const XoDbObjectId representation : display->repsOfClass(ZelDbEditInPlaceProfile::desc()))
        for (const XoDbObjectId id : sets)
            if (const XoDbOpened<ZelDbDispRepSet> set(id, OpenMode::ForWrite); set && !set->has(representation))
                set->add(representation);
}
