/*
 * Passes document events on to the per-document data, the view state, the modeless dialogs and the
 * notifier, and vetoes commands that an edit in progress doesn't allow. Deactivating a document
 * hides its dialogs and saves its view; activating it restores that view and sets the tolerances
 * from its units; closing it discards the view before the data packets are deleted. Commands are
 * judged when the lock mode changes: the name is brought to its global form, checked against the
 * edits that are active, and refused with a message followed by veto().
 */
#include "app/reactors/BaseDocumentReactor.h"

#include "app/Components.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/subsystems/Graphics.h"
#include "app/subsystems/Profiles.h"
#include "app/subsystems/Styles.h"
#include "base/app/SystemTools.h"
#include "base/display/DisplayManager.h"
#include "base/session/ActiveEdits.h"
#include "base/session/CommandMarks.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "base/units/Units.h"
#include "host/ap/LongTransactionManager.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Variables.h"
#include "util/ClassAnnouncement.h"
#include "util/documents/Documents.h"
#include "util/selection/Pickfirst.h"
#include "util/text/CoreTexts.h"

ZEL_CORE_CLASS_BODY(ZelBaseDocumentReactor, XoApDocManagerReactor, nullptr)

// --- Creating, activating and closing documents ---

static XoArray<ZelDocumentDataMgr*> allManagers() {
    XoArray<ZelDocumentDataMgr*> managers;
    ZelDocumentDataMgrDictionary::allManagers(managers);
    return managers;
}

void ZelBaseDocumentReactor::documentCreated(XoApDocument* document) {
    for (ZelDocumentDataMgr* manager : allManagers())
        manager->documentCreated(document);
}

// Each dialog is hidden only while its kind of edit is active in the drawing. Closing and
// deactivating a document both use this.
static void hideDialogs(ZelDocumentDataZelCore& data) {
    const XoDbDatabase* db = data.document()->database();
    if (zelBaseInPlaceEditActive(db))
        data.hideInPlaceEditModelessDialog();
    if (zelBaseEditInViewActive(db))
        data.hideEditInViewModelessDialog();
}

void ZelBaseDocumentReactor::documentToBeDestroyed(XoApDocument* document) {
    if (!document)
        return;
    // The core data is used before the managers delete their packets for the document, and the
    // notifier is called after that. Keep this order, since `data` may not outlive the deletion.
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document)) {
        hideDialogs(*data);
        const auto& view = data->savedViewState;
        zelBaseDiscardViewState(zelBaseSession(), document->database(), view.record, view.serial);
    }
    for (ZelDocumentDataMgr* manager : allManagers())
        manager->deletePacket(document);
    if (ZelDocumentNotifier* notifier = zelBaseDocumentNotifier())
        notifier->databaseToBeDestroyed(document->database());
}

void ZelBaseDocumentReactor::documentBecameCurrent(XoApDocument* document) {
    // A null document leaves the notifier null too, so nothing is dereferenced.
    if (ZelDocumentNotifier* notifier = document ? zelBaseDocumentNotifier() : nullptr)
        notifier->databaseBecameCurrent(document->database());
}

void ZelBaseDocumentReactor::documentToBeActivated(XoApDocument* document) {
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document);
    // Only the dialog of the edit in view is shown again here, although deactivation can hide
    // both.
    if (data && zelBaseEditInViewActive(document->database()))
        data->showEditInViewModelessDialog();
}

void ZelBaseDocumentReactor::documentToBeDeactivated(XoApDocument* document) {
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document);
    if (!data)
        return;
    hideDialogs(*data);
    auto& view = data->savedViewState;
    // The database is stored with the view, so that activation can pass both it and the document's
    // database at that time.
    view.database = document->database();
    zelBaseSaveViewState(zelBaseSession(), view.database, view.record, view.serial);
}

// These editions keep one set of tolerances for all drawings.
static bool keepsTolerances(int productCode) {
    return productCode == 3 || productCode == 7 || productCode == 11;
}

void ZelBaseDocumentReactor::documentActivated(XoApDocument* document) {
    if (!document)
        return;
    const ZelBaseSession* session = zelBaseSession();
    // The edition matters only for this reset, which comes first because the drawing's own units
    // are applied further down.
    if (session && session->tolerancesMustBeReset && !keepsTolerances(ZelSystemTools::productCode()))
        Zel::resetGlobalTolerancesBasedOnDatabaseUnits();
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document);
    if (!data)
        return;
    data->refreshLayerKeyOverridesMenu();
    Zel::setGlobalTolerancesBasedOnDatabaseUnits(document->database());
    // Taking the state out leaves an empty one behind, so a saved view is used for one activation
    // only.
    const auto view = std::exchange(data->savedViewState, {});
    zelBaseRestoreViewState(zelBaseSession(), view.database, document->database(), view.record, view.serial);
    data->psdVisibility = XoRxVariablesDictionary::theDictionary()->getInt16(L"ZELPSDVISIBILITY");
}

// --- Refusing commands ---

namespace {

// Message numbers for zelPrintFailure(), which also gets the command name or, for
// kFinishBeforeClosing, the file name.
enum VetoMessage : int32_t {
    kFinishBeforeClosing = 11766,
    kNotDuringInPlaceEdit = 11768,
    kNotWithEditedObjects = 11769,
    kNotNow = 11913,
    kNotDuringReferenceEdit = 11914,
    kNotDuringEditInView = 11952
};

// Returns the command's global name in upper case, as reactors get it. Returns an empty text for a LISP expression.
ZelRmCString globalNameOf(const wchar_t* name) {
    if (*name == L'(' || *name == L'!')
        return {};
    const XoEdCommandStack* stack = xoedCommandStack();
    // The name is tried as a global one first and as a local one only if that fails. A name
    // unknown to the stack is returned as it came, without a change to upper case.
    const XoEdCommand* command = stack ? stack->lookupGlobal(name) : nullptr;
    if (!command && stack)
        command = stack->lookupLocal(name);
    return command ? ZelRmCString(xoUpper(command->globalName())) : ZelRmCString(name);
}

bool isProductCommand(const ZelRmCString& globalName) {
    const std::wstring_view name = globalName;
    // Case is ignored because names that the stack doesn't know keep their own. "ZelTest" and
    // "-ZELTEST" both count, while "-TEST" doesn't. Names shorter than the prefix simply don't
    // match.
    return xoEqualNoCase(name.substr(0, 3), L"ZEL") || xoEqualNoCase(name.substr(0, 4), L"-ZEL");
}

// Returns true so that callers can print and refuse in one expression. In a chain of conditions it
// must come last, or the message would appear for commands that are allowed.
bool refuse(int32_t message, const ZelRmCString& argument) {
    zelPrintFailure(message, argument);
    return true;
}

// An in-place edit refuses commands that would leave the drawing or change the objects being edited.
bool isRefusedByInPlaceEdit(XoApDocument* document, const ZelRmCString& command) {
    int32_t kind = 0;
    if (!zelBaseInPlaceEditClaimsCommand(document->database(), command.c_str(), kind))
        return false;
    if (kind == ZelInPlaceClaim::kLeavesDrawing) {
        // CLOSE and QUIT get a message that names the drawing; other commands that leave it are
        // named themselves.
        if (command != L"CLOSE" && command != L"QUIT")
            return refuse(kNotDuringInPlaceEdit, command);
        ZelRmCString file;
        Zelu::getDrawingFileName(document->database(), file);
        return refuse(kFinishBeforeClosing, file);
    }
    XoDbObjectIdArray ids;
    Zelu::getPickfirstIds(ids);
    bool isRejected = false;
    // An empty selection can't be rejected, so a claimed command that doesn't leave the drawing
    // may then run.
    if (!ids.isEmpty())
        zelBaseInPlaceEditRejectsSelection(ids, isRejected);
    // A command of the kind kFiltersPicks may run even with a rejected selection.
    return isRejected && kind != ZelInPlaceClaim::kFiltersPicks && refuse(kNotWithEditedObjects, command);
}

// Called when the document has been locked for a command.
bool isRefusedAtStart(XoApDocument* document, const ZelRmCString& command) {
    XoDbDatabase* const db = document->database();
    if (zelBaseProductCommandsBarred(db) && isProductCommand(command)) {
        zelBaseBarredCommandNotice();
        return true;
    }
    const bool isInPlace = zelBaseInPlaceEditActive(db);
    const bool isReferenceEdit = !xoapLongTransactionManagerPtr()->current(document).isNull();
    // The dispatcher is asked even if no edit is active, and kNotNow covers a refusal in that
    // case. If both kinds of edit are active, the message for the in-place edit is used.
    if (dispatchInplaceEditRequest(isInPlace || isReferenceEdit, command.c_str()))
        return refuse(isInPlace ? kNotDuringInPlaceEdit : isReferenceEdit ? kNotDuringReferenceEdit : kNotNow, command);
    return isInPlace && isRefusedByInPlaceEdit(document, command);
}

}  // namespace

void ZelBaseDocumentReactor::lockModeWillChange(XoApDocument* document, int, int, int, const wchar_t*) {
    if (ZelDisplayManager* display = document ? zelBaseDisplayManager(zelBaseSession(), document->database()) : nullptr)
        zelBaseMarkLockChange(display, true);
}

void ZelBaseDocumentReactor::lockModeChanged(XoApDocument* document, int previousOwnMode, int ownMode, int,
                                             const wchar_t* globalName) {
    if (!document)
        return;
    // Done before the name is examined, so the tolerances and the tab highlight follow lock
    // changes that belong to no command as well.
    Zel::setGlobalTolerancesBasedOnDatabaseUnits(document->database());
    refreshDisplayTabHighlight(document, globalName);
    if (!globalName || !*globalName || *globalName == L'#')  // the lock doesn't belong to a command
        return;
    const ZelRmCString command = globalNameOf(globalName);
    // A command starts when the document goes from NotLocked to Write. The way back, from Write to
    // NotLocked, is not a start and meets only the check for the edit in view.
    const bool isStart = previousOwnMode == XoApLock::NotLocked && ownMode == XoApLock::Write;
    const auto isRefusedByEditInView = [&] {
        return zelBaseEditInViewActive(document->database()) && isEditInViewEndingCommand(command.c_str()) &&
               refuse(kNotDuringEditInView, command);
    };
    // The edit in view is checked at each lock change for a command, but only if the start wasn't
    // refused already. This prevents a second message and a second veto.
    if ((isStart && isRefusedAtStart(document, command)) || isRefusedByEditInView())
        veto();
}

std::shared_ptr<ZelBaseDocumentReactor> newDocumentReactor() {
    auto reactor = std::make_shared<ZelBaseDocumentReactor>();
    // Without a document manager the reactor is still returned, but it is not registered. The
    // manager gets a raw pointer, so the caller must keep the returned one while it is.
    if (XoApDocManager* documents = xoapDocManager())
        documents->addReactor(reactor.get());
    return reactor;
}
