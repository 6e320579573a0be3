// What the editor reactor does when a command, an expression or a palette operation ends.
#include <algorithm>
#include <exception>

#include "app/CoreServices.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/documents/PathContainers.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/CommandSteps.h"
#include "app/reactors/LongTransactionReactor.h"
#include "app/subsystems/Blocks.h"
#include "app/subsystems/Graphics.h"
#include "app/subsystems/Profiles.h"
#include "app/subsystems/Schedule.h"
#include "app/subsystems/Styles.h"
#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/data/Dictionaries.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/relations/Updates.h"
#include "base/session/ActiveEdits.h"
#include "base/session/CommandMarks.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/DrawingHeader.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Faces.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/ed/selection/Selection.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/SysVarStack.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;
using namespace ZelCommandSteps;

namespace {

using Command = ZelRunningCommand;

// LISP expressions that pass the model to a renderer.
constexpr std::wstring_view kRenderExpressions[] = {L"(C:RENDER)", L"(C:3DSOUT)", L"(C:RMAT)",  L"(C:MATLIB)",
                                                    L"(C:LIGHT)",  L"(C:FOG)",    L"(C:SETUV)", L"(C:DRENDER)"};

}  // namespace

// --- Work postponed to the end of the command ---

namespace {

// A failure other than WasErased is reported and the loop goes on, so one object that can't be
// opened doesn't keep the others in the drawing.
void eraseExploded(const XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : ids) {
        const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite);
        if (object.status() != ErrorStatus::WasErased)  // as a part of another exploded object
            zelBaseReportStatus(object ? object->erase() : object.status());
    }
}

// Undo may have removed temporary objects or dialogs of a running edit.
void resumeEdits(XoDbDatabase* db, ZelDocumentDataZelCore& data) {
    beginInplaceEdit(db, data);
    if (!zelBaseEditInViewActive(db))
        return;
    attachEditInViewMessage(db);
    data.showEditInViewModelessDialog();
}

// Changing the variable and setting it back makes the host read its selection again.
void refreshPickfirst(XoDbDatabase* db) {
    int value = 0;
    if (Zelu::getSysVar(L"PICKFIRST", value, db) != ErrorStatus::Ok)
        return;
    // A value of 1 goes to 0 and back to 1, and a value of 0 goes to 1 and back to 0. The second
    // call writes the value that was read, so the user's setting is kept.
    Zelu::setSysVar(L"PICKFIRST", value ? 0 : 1, db);
    Zelu::setSysVar(L"PICKFIRST", value, db);
}

// The solids were added without an undo step, and are erased in the same way.
void erasePrintSolids(ZelDocumentDataZelCore& data) {
    // The exchange resets the flag first, so a second call finds nothing to do, whether the
    // command ended or was cancelled.
    if (!std::exchange(data.printObjectsPending, false) || data.printObjectIds.isEmpty())
        return;
    // Recording is switched off for the drawing of the first id, so all the solids must belong to
    // that one drawing.
    const Zel::Unrecorded unrecorded(data.printObjectIds.front().database());
    // The loop runs over a copy, so a change to printObjectIds while the solids are being erased
    // can't disturb it.
    for (XoDbObjectId id : XoDbObjectIdArray(data.printObjectIds))
        if (const XoDbOpened<XoDb3dSolid> solid(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); solid)
            solid->erase();
}

// Contexts in which references were opened end with the command that began them.
void endReferenceContexts(bool isOutermost) {
    using Context = ZelDbRefPlaceholderContext;
    // The manager is dereferenced at once, so the caller must have made sure that there is one, as
    // commandEnded does.
    ZelReferenceContextManager& contexts = *zelBaseReferenceContextManager(zelBaseSession());
    // Asks for the current context anew at each use, because finishing or ending one can change
    // which context is current. Without a context the kind is 0.
    const auto kind = [&] { return contexts.currentContext() ? contexts.currentContext()->contextKind() : 0; };
    const ZelDatabaseDataZelBase* data = workingData();
    // This step also runs at the end of nested commands: a reference edit context is finished as
    // soon as the drawing has no reference operation under way.
    if (kind() == Context::kReferenceEditKind && data && data->xrefOperation == ZelXrefOperation::None)
        contexts.currentContext()->finish();
    if (!isOutermost)
        return;
    if (kind() == Context::kReferenceEditKind)
        contexts.endContext(true);
    // Whatever context is still current at the end of the outermost command is dropped, except one
    // of the kept kind, which outlives the command.
    if (contexts.currentContext() && kind() != Context::kKeptKind)
        contexts.resetContexts();
}

// If INSERT has created a block without units, the block gets the units of the drawing.
void setInsertedUnits() {
    XoDbDatabase* const db = xodbWorkingDatabase();
    ZelDatabaseDataZelBase* data = workingData();
    XoDbObjectId id;
    // The exchange clears the request even if the block isn't found, so that a later INSERT
    // doesn't act on an old name.
    if (!data || !std::exchange(data->insertUnitsPending, false) ||
        Zel::findRecord(XoDbBlockTableRecord::desc(), data->insertUnitsBlock.c_str(), db, id) != ErrorStatus::Ok)
        return;
    if (const XoDbOpened<XoDbBlockTableRecord> block(id, XoDb::OpenMode::ForWrite); block)
        block->setInsertionUnits(db->header().integer(XoDbSetting::InsertionUnits));
}

void applyPendingXrefDisplayConfigurations() {
    ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(xodbWorkingDatabase());
    if (!data)
        return;
    // Taking the whole map out leaves an empty one behind, so each entry is handled once, even if
    // its reference can't be opened.
    for (const auto& [reference, configuration] : std::exchange(data->pendingXrefDisplayConfigurations, {})) {
        // The configuration id belongs to the referenced drawing, so its name is looked up with
        // that drawing's display manager. The reference in the working drawing then receives the
        // name, not the id.
        const ZelDisplayManager* display =
            configuration.isValid() ? zelBaseDisplayManager(zelBaseSession(), configuration.database()) : nullptr;
        const XoDbOpened<XoDbBlockReference> opened(reference, XoDb::OpenMode::ForWrite);
        if (opened && display)  // an undone reference no longer exists
            ZelDisplayManager::setXrefConfiguration(*opened, display->configurations().nameOf(configuration));
    }
}

// An exception in the steps at the end of a command breaks it off, and its changes are taken back. This object then
// leaves nothing of the command for the next one.
class CommandEnd {
public:
    // Expressions and palette operations don't count as running commands.
    explicit CommandEnd(bool isCommand = true) : m_commandsAround(std::max(0, runningCommands() - isCommand)) {}
    CommandEnd(const CommandEnd&) = delete;
    CommandEnd& operator=(const CommandEnd&) = delete;
    // The number of exceptions in flight is compared with the number at construction, so the
    // cleanup runs only when a new exception leaves the scope, and not when the steps return
    // normally.
    ~CommandEnd() {
        ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
        if (std::uncaught_exceptions() == m_exceptions || !data)
            return;
        // The count was taken before the steps ran, so it is right whether or not finishCommand
        // had already lowered commandDepth. If a command ends at depth 2, one command remains
        // around it; an expression that ends at depth 1 also leaves one.
        data->forgetCommands(m_commandsAround);
        // The exception may have left attachPropertySets between suspending and resuming the
        // recorder.
        data->resumeAutoAttachRecording();
        // Commands that are still running around this one need the recorded objects and changes at
        // their own end.
        if (m_commandsAround > 0)
            return;
        data->clearRecordedEntities();
        data->clearRecordedDefinitions();
        if (ZelUpdateController* const updates = workingUpdates())
            updates->forgetChanges();
    }

private:
    static int32_t runningCommands() {
        const ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
        return data ? data->commandDepth : 0;
    }

    int m_exceptions = std::uncaught_exceptions();
    int32_t m_commandsAround;
};

}  // namespace

// --- A command has ended ---

void ZelBaseEditorReactor::commandEnded(const wchar_t* name) {
    // Must stay the first local: it reads commandDepth before finishCommand lowers it, and as the
    // last to be destroyed it covers all the steps below.
    const CommandEnd end;
    const std::wstring_view command = name;
    XoApDocument* const document = xoapCurrentDocument();
    XoDbDatabase* const db = document ? document->database() : nullptr;
    if (!db)
        return;
    // These steps come before finishCommand because they use what it clears: the list of exploded
    // objects, when no command remains, and the flags of the running command.
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document)) {
        data->clear(&Command::explodeInProgress);
        notifyCompareUndo(db, command);
        if (command == L"EXPLODE" && !data->explodedObjectIds.isEmpty())
            eraseExploded(data->explodedObjectIds);
        if (data->pickfirstRefreshPending)
            refreshPickfirst(db);
        if (data->undoInProgress || data->redoInProgress) {
            resumeEdits(db, *data);
            bringUpToDate(*db);
        }
    }
    // Only a change between wireframe and another kind during the orbit needs a regeneration. An
    // orbit that starts at kind 1 and ends at kind 3 does nothing here; one that ends at kind 4
    // regenerates.
    const auto isWireframe = [](int kind) { return kind >= 1 && kind <= 3; };
    if (ZelUpdateController* updates = workingUpdates();
        updates && command == L"3DORBIT" && isWireframe(currentStyleKind()) != isWireframe(m_orbitStyleKind))
        updates->regenerate();

    finishCommand(name);

    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document);
    if (!data || !zelBaseReferenceContextManager(zelBaseSession()))
        return;
    // finishCommand has already taken this command off the count, so 0 means that no other command
    // surrounds it.
    const bool isOutermost = data->commandDepth == 0;
    endReferenceContexts(isOutermost);
    // While a reference is being edited, the drawing has a current long transaction. The merge
    // therefore waits for the REFCLOSE that ends it, or follows a REFEDIT that opened none.
    if (isOutermost && isOneOf(command, L"REFEDIT", L"REFCLOSE") &&
        xoapLongTransactionManagerPtr()->current(db).isNull())
        mergeContainers(db);
    if (isOneOf(command, L"INSERT", L"-INSERT"))
        setInsertedUnits();
    else if (isOneOf(command, L"XATTACH", L"-XATTACH"))
        applyPendingXrefDisplayConfigurations();
    else if (command == L"3DPRINT")
        erasePrintSolids(*data);
    else
        finishComparing(command);
}

void ZelBaseEditorReactor::commandCancelled(const wchar_t* name) {
    const CommandEnd end;
    finishCommand(name);
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    ZelReferenceContextManager* contexts = zelBaseReferenceContextManager(zelBaseSession());
    // Unlike endReferenceContexts, a cancelled outermost command drops the contexts without
    // looking at their kind, so one of the kept kind goes too.
    if (data && contexts && data->commandDepth == 0)
        contexts->resetContexts();
    if (std::wstring_view(name) == L"COMPARE")
        stopComparing();
    if (data && std::wstring_view(name) == L"3DPRINT")
        erasePrintSolids(*data);
}

void ZelBaseEditorReactor::commandFailed(const wchar_t* name) {
    commandCancelled(name);
}

// --- Steps for every command, however it ended ---

namespace {

// The recorder is suspended so that it doesn't list the property sets attached here.
void attachPropertySets(ZelDocumentDataZelCore& data) {
    data.suspendAutoAttachRecording();
    // forceAutoAttach holds for one pass: the exchange resets it before the call begins. The lists
    // are emptied while the recorder is still suspended, so the next command starts with empty
    // ones.
    autoAttachPropertySets(data.document(), data.recordedEntities(), data.recordedDefinitions(),
                           std::exchange(data.forceAutoAttach, false));
    data.clearRecordedEntities();
    data.clearRecordedDefinitions();
    data.resumeAutoAttachRecording();
}

// Closes what prepareCommand opened: beginChange for AUDIT, and beginRefEdit with the mark for
// REFEDIT and REFCLOSE. A step added on one side needs its counterpart on the other.
void endWideChange(ZelDatabaseDataZelBase& data, ZelUpdateController* updates) {
    if (updates)
        updates->endChange();
    zelBaseRefEditMark(zelBaseSession(), false);
    // The list is taken out before the loop, so an id added during a refresh stays in the data for
    // the next time instead of changing the list being walked.
    for (XoDbObjectId id : std::exchange(data.afterEditIds, {}))
        if (const XoDbOpened<ZelDbEntity> entity(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); entity)
            entity->refresh(true);
}

// Updates the objects that depend on those the command changed.
void finishUpdates(const wchar_t* command) {
    // The order matters: a wide change is closed first, then the updates run, and the lists of
    // changed objects are emptied only after that.
    ZelDatabaseDataZelBase* const data = workingData();
    ZelUpdateController* const updates = workingUpdates();
    if (data && isOneOf(std::wstring_view(command), L"AUDIT", L"REFCLOSE", L"REFEDIT"))
        endWideChange(*data, updates);
    if (updates) {
        updates->commandFinished();
        updates->clearRunning();
    }
    if (data)
        forgetChanges(*data);
    std::wstring running;
    // The idle work is done at once only if the host answers that no command is running. Inside
    // another command, or if the query fails, it is left undone here.
    if (updates && xoedGetCommandForDocument(xoapCurrentDocument(), running) == 0 && running.empty())
        updates->editorIdle();
}

}  // namespace

// Unlike finishUpdates, this does the idle work without asking whether a command is running, so
// callers must know that none is: lispEnded tests commandDepth, and modelessOperationEnded tests
// that the document is quiescent. Anchors are flushed first, as in finishCommand.
void ZelCommandSteps::updateDependentObjects(XoDbDatabase& db) {
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(&db);
    if (drawing && drawing->anchorReactor())
        flushAnchors(*drawing->anchorReactor());
    if (ZelUpdateController* const updates = zelBaseSession()->updates(&db)) {
        updates->commandFinished();
        updates->editorIdle();
    }
}

// Shared by commands that end, fail or are cancelled. Without a current document and drawing
// nothing happens, and the count of commands stays as it is. The document data, the drawing data
// and the base data can each be missing on their own, so each step tests the one it uses.
void ZelBaseEditorReactor::finishCommand(const wchar_t* name) {
    const std::wstring_view command = name;
    XoApDocument* const document = xoapCurrentDocument();
    XoDbDatabase* const db = document ? document->database() : nullptr;
    if (!db)
        return;
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(db);
    if (command == L"STRETCH")
        zelBaseStretchEnded(db);
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->commandFinished();
    if (data) {
        if (!m_lispActive)
            data->refreshLayerKeyOverridesMenu();
        data->clear(&Command::stretchInProgress);
        // An end whose start wasn't counted leaves 0 and not -1, with which the tests for the
        // outermost command would fail from then on.
        data->commandDepth = std::max(0, data->commandDepth - 1);
    }
    // Anchored objects come first because they still refer to the state of their hosts before the command.
    if (drawing && drawing->anchorReactor())
        flushAnchors(*drawing->anchorReactor());
    finishUpdates(name);
    bringReferencesUpToDate(*db);  // those that an inserted drawing brought
    // While references are being collected, the end of a nested command keeps them: at depth 1 the
    // pending drawings and paths stay, and at depth 0 they go. Without document data the
    // collecting flag alone decides.
    if ((data && data->commandDepth == 0) || !m_isCollectingReferences)
        forgetReferences();
    m_drawingOpening = false;
    m_viewportInvalidater.apply();
    if (ZelBaseLongTransactionReactor* reactor = zelCoreServices()->longTransactionReactor())
        reactor->clearCheckOutFlag();
    if (command == L"ZOOM") {
        const double height = currentViewHeight();
        // prepareCommand stored the height when ZOOM started. A difference within the tolerance is
        // treated as rounding and leaves the stored value alone.
        if (std::abs(height - m_viewHeight) > XoGeContext::gTol.equalPoint)
            m_viewHeight = height;
    } else if (command == L"QSELECT") {
        zelBaseQuickSelectMark(false);
    }
    if (ZelDatabaseDataZelBase* baseData = workingData())
        baseData->commandWatch.commandEnded();
    if (data) {
        // Comes after the updates, so that whatever was recorded during them is handled in the
        // same pass.
        attachPropertySets(*data);
        // An EXPLODE nested in another command leaves its list in place until the outermost
        // command ends.
        if (data->commandDepth == 0)
            data->explodedObjectIds.clear();
        data->clearCommandFlags();
    }
    reinstallAnchorSelectionFilter(document);
}

// --- Expressions and palettes ---

void ZelBaseEditorReactor::lispWillStart(const wchar_t* firstLine) {
    // Set for every expression, not just those that render. While it is set, commandWillStart
    // doesn't forget moved anchors, so moves made by earlier steps of the expression last until
    // its end.
    m_lispActive = true;
    ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current();
    // The whole first line must match, including case: (C:RENDER) is found, but the same call with
    // an argument is not.
    if (!data || std::ranges::find(kRenderExpressions, std::wstring_view(firstLine)) == std::end(kRenderExpressions))
        return;
    data->refreshLayerKeyOverridesMenu();
    data->renderInProgress = true;
    data->savedViewDirection = Zelu::viewDirection();
}

void ZelBaseEditorReactor::lispEnded() {
    const CommandEnd end(/*isCommand=*/false);
    if (ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::current()) {
        data->refreshLayerKeyOverridesMenu();
        data->renderInProgress = false;
        // An expression that runs inside a command leaves the updating to finishCommand, which
        // does it when that command ends.
        if (data->commandDepth == 0)
            updateDependentObjects(*data->document()->database());  // within the same undo step
        attachPropertySets(*data);
    }
    m_lispActive = false;
}

static void restorePickfirst(ZelDocumentDataZelCore& data) {
    std::vector<XoEdSelected> members;
    // Objects erased since the selection was noted are left out, because they can no longer be
    // selected.
    for (XoDbObjectId id : data.pickfirstIds)
        if (!id.isErased()) {
            members.emplace_back();
            members.back().entity = id;
        }
    XoEdSelectionSets::instance().setFirst(data.document(), members, members);
}

void ZelBaseEditorReactor::modelessOperationEnded(const wchar_t* context) {
    const CommandEnd end(/*isCommand=*/false);
    if (ZelCompareSession* compare = zelBaseCompareSession(zelBaseSession()))
        compare->commandFinished();
    XoApDocument* const document = xoapCurrentDocument();
    ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::of(document);
    // While a command is active in the document, the updates and property sets are left to the end
    // of that command.
    if (document && document->isQuiescent()) {
        refreshDisplayTabHighlight(document, context);
        ZelDocLockWrite access(document);  // reports a failure; the objects stay recorded for the next pass
        if (data && access.lock(true) == ErrorStatus::Ok) {
            updateDependentObjects(*document->database());
            attachPropertySets(*data);
        }
    }
    // The name is tested first, so other palette operations leave the request standing. The
    // selection is restored after the updates, and also when the document couldn't be locked.
    if (data && xoEqualNoCase(context, L"OPM_CHGPROP") &&
        std::exchange(data->restorePickfirstAfterPropertyChange, false))
        restorePickfirst(*data);
}
