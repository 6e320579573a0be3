/*
 * Sets up, takes down and ends the document's side of an in-place edit, and passes edit operations
 * to the command groups. beginInplaceEdit attaches the messages and shows the edit; undo can later
 * hide and show it through the same two functions. finishInplaceEdit copies what it needs from the
 * editor and closes it before it hides the edit, ends it in the drawing and hands back the kept
 * objects. No state is held here between calls, as the editor is looked up again from the parent,
 * a component or the database.
 */
#include "profiles/inplace/InplaceSession.h"

#include "app/Components.h"
#include "app/CoreServices.h"
#include "app/documents/CoreDocumentData.h"
#include "app/subsystems/Profiles.h"
#include "base/entity/DbEntity.h"
#include "base/grip/GripManager.h"
#include "base/inplace/InplaceEdits.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "host/ap/Document.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/objects/SortentsTable.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/selection/Selection.h"
#include "profiles/inplace/InplaceMessages.h"
#include "profiles/inplace/InplaceTexts.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/styles/StyleRegister.h"
#include "util/documents/Documents.h"
#include "util/documents/LispSymbols.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// The first list, and with `both` the second as well.
XoDbObjectIdArray keptObjects(const ZelDbInplaceEditor& editor, bool both) {
    // Only a ZelDbKeptListsEditor has such lists. Any other editor gives an empty array, so the
    // callers' loops simply do nothing.
    const auto* const keeper = xoCast<ZelDbKeptListsEditor>(&editor);
    XoDbObjectIdArray ids = keeper ? keeper->keptAlways() : XoDbObjectIdArray();
    if (keeper && both)
        ids.append(keeper->keptUnlessCommitted());
    return ids;
}

// The user can have gone to another space since the edit began.
void restoreUcs(XoDbObjectId parent, const XoGeMatrix3d& ucs) {
    // The parent may be erased by now, but its owner still tells which space the edit belonged to.
    // If it cannot be opened at all, a null owner is passed on.
    const XoDbOpened<XoDbEntity> entity(parent, OpenMode::ForRead, {.erased = true});
    XoDbSpaces& spaces = parent.database()->spaces();
    zelBaseReportStatus(spaces.setUcs(spaces.spaceOf(entity ? entity->ownerId() : XoDbObjectId()), ucs));
}

// The draw order goes back first, because restoring it reads the destination block from the
// transaction that is then checked in.
void checkIn(XoDbObjectId transaction) {
    restoreInplaceEditDrawOrder(transaction);
    XoDbIdMapping errors;
    zelBaseReportStatus(xoapLongTransactionManagerPtr()->checkIn(transaction, errors));
}

}  // namespace

// --- The document's side ---

void showInplaceEdit(XoDbObjectId editorId) {
    const XoDbOpened<ZelDbInplaceEditor> editor(editorId);
    if (!editor)
        return;
    // Depending on the pick mode, the state goes to the components or to the parent; any other
    // mode sets none.
    ZelEditStateRegistry& states = ZelGripManager::instance().editStates();
    if (editor->options().pickMode == ZelInplacePickMode::Components)
        states.set(editor->components(), editor->componentEditState());  // does nothing without a class
    else if (editor->options().pickMode == ZelInplacePickMode::Parent)
        states.set(XoDbObjectIdArray{editor->parentId()}, editor->parentEditState());
    // Marks both lists, since it is not yet known how the edit will end. hideInplaceEdit goes
    // through the same two lists to undo this.
    for (const XoDbObjectId style : keptObjects(*editor, true))
        ZelStyleRegister::theRegister().markStyle(style);
    // A database without document data still gets its edit states and marks, but no selection
    // filter, variable or window.
    if (auto* const data = ZelDocumentDataZelCore::ofDatabase(editorId.database())) {
        data->installInPlaceEditSelectionReactor(data->document());
        setInplaceEditInProgress(true, *data);
    }
}

void hideInplaceEdit(XoDbObjectId editorId) {
    // When undo removes the editor it is already erased at this point, yet its component list and
    // options are still needed.
    if (const XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForRead, {.erased = true}); editor) {
        ZelEditStateRegistry& states = ZelGripManager::instance().editStates();
        // Components are cleared in every pick mode, the parent only in the mode that gave it a
        // state.
        for (const XoDbObjectId component : editor->components())
            states.clear(component);
        if (editor->options().pickMode == ZelInplacePickMode::Parent)
            states.clear(editor->parentId());
        for (const XoDbObjectId style : keptObjects(*editor, true))
            ZelStyleRegister::theRegister().markStyle(style, true);
    }
    // Stands outside the block above, so that the filter, the variable and the window go even if
    // the editor cannot be opened.
    if (auto* const data = ZelDocumentDataZelCore::ofDatabase(editorId.database())) {
        data->removeInPlaceEditSelectionReactor();
        setInplaceEditInProgress(false, *data);
    }
}

void setInplaceEditInProgress(bool on, ZelDocumentDataZelCore& data) {
    Zelu::setRxVariable(L"ZELEIPINPROGRESS", on, data.document()->database());
    xoedSetKeepPickfirstSelectionSet(false);
    if (!Zelu::isRibbonOn())
        on ? data.showInPlaceEditModelessDialog() : data.hideInPlaceEditModelessDialog();
}

// Works on the first editor found in the database, and does nothing unless both it and its parent
// can be opened.
void beginInplaceEdit(XoDbDatabase* db, ZelDocumentDataZelCore&) {
    const XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::firstEditor(db));
    if (!editor)
        return;
    const XoDbOpened<ZelDbEntity> parent(editor->parentId());
    if (!parent)
        return;
    attachInplaceEditMessages(*parent, *editor, true);
    showInplaceEdit(editor->id());
    if (editor->wantsParentRedrawn())
        xodbQueueForRegen({parent->id()});
}

// --- Ending ---

bool finishInplaceEdit(XoDbObjectId parent, const ZelInplaceEnding& ending) {
    const XoDbObjectId editorId = ZelInplaceEdits::runningEditor(parent);
    XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForWrite);
    if (!editor)
        return false;
    // Comes first, because a parent erased during the ending would otherwise offer EndFromOutside
    // for an edit that is already being ended.
    detachInplaceEditMessages(*editor);
    // From here on the values are copies, since the editor is closed before they are used.
    const XoGeMatrix3d ucs = editor->ucs();
    const XoDbObjectId transaction = editor->transactionId();
    // With two objects always kept and three kept unless committed, a commit hands back two and
    // any other ending all five.
    const XoDbObjectIdArray kept = keptObjects(*editor, !ending.isCommitted);
    // hideInplaceEdit opens the same editor for reading, which the write access held here would
    // prevent.
    editor.close();

    hideInplaceEdit(editorId);
    zelBaseReportStatus(ZelInplaceEdits::end(parent, ending.keptComponents));
    // The selection is cleared only if no component stays; otherwise it is left as it is.
    if (ending.keptComponents.isEmpty())
        Zelu::setPickfirstIds({});
    if (ending.restoresUcs)
        restoreUcs(parent, ucs);
    // An edit with a long transaction is finished by its check-in, and EndedInPlace is not sent
    // from here in that case.
    if (transaction.isNull())
        zelBaseSession()->editorEvents()->notify(ZelEditorEvents::Event::EndedInPlace, parent);
    else
        checkIn(transaction);
    ZelInplaceEdits::handBack(kept);
    return true;
}

void endInplaceEditSession(XoDbObjectId parent) {
    // The defaults apply: the edit counts as not committed, so both lists of kept objects are
    // handed back, and the UCS is restored.
    ZelInplaceEnding ending;
    xoedGetCurrentSelectionSet(ending.keptComponents);
    if (!finishInplaceEdit(parent, ending))
        zelPrintFailure(ZelInplace::Text::NoEdit);
}

void restoreInplaceEditDrawOrder(XoDbObjectId transactionId) {
    constexpr const wchar_t* kSavedOrderKey = L"VOLO_REFEDIT";
    // A transaction, block or dictionary that cannot be opened leaves `extras` empty, and so ends
    // in the same early return as a missing saved order.
    const XoDbOpened<XoDbLongTransaction> transaction(transactionId);
    const XoDbOpened<XoDbBlockTableRecord> block(transaction ? transaction->destinationBlock() : XoDbObjectId());
    const XoDbOpened<XoDbDictionary> extras(block ? block->extensionDictionaryId() : XoDbObjectId(),
                                            OpenMode::ForWrite);
    if (!extras || !extras->has(kSavedOrderKey))
        return;
    // The current order has to go first, so that its key is free for the saved one.
    extras->remove(kXoDbSortentsKey);
    extras->rename(kSavedOrderKey, kXoDbSortentsKey);
}

// --- Operations for the command groups ---

bool offerInplaceEditOperation(ZelInplaceOperation operation, XoDbObjectId argument, XoDbObjectId parent) {
    // A parent without a running editor makes the offer fail, just as a missing command group
    // manager does.
    const XoDbObjectId editor = ZelInplaceEdits::runningEditor(parent);
    ZelUiCmdMgr* const groups = zelCommandGroupManager();
    return groups && !editor.isNull() &&
           groups->doInplaceEditOperation(editor.runtimeClass(), parent.runtimeClass(), operation,
                                          {.argument = argument, .editor = editor, .parent = parent});
}

bool dispatchInplaceEditOperation(ZelInplaceOperation operation, XoDbObjectId component) {
    return offerInplaceEditOperation(operation, component, ZelInplaceEdits::parentOf(component));
}

bool handComponentToInplaceEditParent(XoDbObjectId parent, XoDbObjectId component) {
    XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::runningEditor(parent), OpenMode::ForWrite);
    // The editor takes the component before any command group hears of it. So false can mean that
    // nothing was taken, or that it was taken and no group handled the operation.
    if (!editor || editor->takeComponent(component) != ErrorStatus::Ok)
        return false;
    // Gives up the write access, so that a command group can open the editor while it handles the
    // operation.
    editor.close();
    return offerInplaceEditOperation(ZelInplaceOperation::ComponentHandedOver, component, parent);
}

bool dispatchInplaceEditRequestForDatabase(const XoDbDatabase* db, const wchar_t* command) {
    return dispatchInplaceEditRequest(zelBaseInPlaceEditActive(db), command);
}
