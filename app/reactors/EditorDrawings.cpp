// Handles drawings being opened, saved and merged, and the steps of commands for external references.
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/Applications.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/CommandSteps.h"
#include "app/reactors/ReferenceContexts.h"
#include "app/reactors/VersionNotice.h"
#include "app/subsystems/Graphics.h"
#include "app/subsystems/Schedule.h"
#include "base/app/SystemTools.h"
#include "base/display/NestedView.h"
#include "base/relations/Updates.h"
#include "base/session/ActiveEdits.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/EventSink.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/WinMsg.h"
#include "system/files/File.h"
#include "ui/cmd/dialogs/Warning.h"
#include "util/commands/RememberedAnswers.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

// These numbers select message texts through zelText and zelPrintFailure, so each value must stay
// matched to its text.
enum DrawingMessage : int32_t {
    kMixedVersionText = 11707,
    kFinishBeforeSaving = 11770,
    kScaledReference = 11900,
    kScaledReferenceAdvice = 11901,
    kMixedVersionAdvice = 12108
};

// Returns null for a null drawing, so callers can pass a database without checking it first and
// test only the result.
ZelDatabaseDataZelBase* baseData(const XoDbDatabase* db) {
    return db ? zelBaseDatabaseData(zelBaseSession(), db) : nullptr;
}
ZelUpdateController* updatesOf(XoDbDatabase* db) {
    return db ? zelBaseDeferredUpdates(zelBaseSession(), db) : nullptr;
}
bool hasDocument(XoDbDatabase* db) {
    return db && xoapDocManager() && xoapDocManager()->document(db);
}

}  // namespace

// --- Opening ---

void ZelRecoverHook::recoverBegins(XoDbDatabase* db) {
    // The data exists per drawing, so without it there is no place to note the recovery and no
    // later step could end it.
    ZelDatabaseDataZelBase* data = baseData(db);
    if (!data)
        return;
    zelBaseRecoveryStarted(data);
    data->recovering = true;
    // This beginChange is balanced by the endChange in drawingFileOpened, which runs only while
    // zelBaseIsRecovering holds for the same drawing. Changing one side without the other leaves
    // the controller's changes unbalanced.
    if (ZelUpdateController* updates = updatesOf(db))
        updates->beginChange();
}

// Drawings collected by xrefOtherAttach and paths collected by followAttach describe the same
// operation, so they are dropped together. A path left behind could match a block in the next
// operation.
void ZelBaseEditorReactor::forgetReferences() {
    m_pendingDatabases.clear();
    m_pendingNames.clear();
}

void ZelBaseEditorReactor::databaseConstructed(XoDbDatabase* db) {
    zelBaseDatabaseConstructed(db);
}

// The flag goes up here and comes down in drawingOpenEnded, drawingFileOpened or
// initialOpenComplete, whichever is called first.
void ZelBaseEditorReactor::drawingOpenBegins(const wchar_t*) {
    m_drawingOpening = true;
}

void ZelBaseEditorReactor::drawingOpenEnded(const wchar_t*, XoDbDatabase* db) {
    // The database can be null here. Then there is nothing to update, but the lists and the flag
    // below are still reset.
    if (db)
        bringUpToDate(*db);
    forgetReferences();
    m_drawingOpening = false;
    ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(db);
    if (data && data->autoAttachRecorder())
        suspendRecorder(*data->autoAttachRecorder(), false);
}

void ZelBaseEditorReactor::drawingFileOpened(XoDbDatabase* db, const wchar_t*) {
    m_drawingOpening = false;
    if (ZelDatabaseDataZelBase* data = baseData(db)) {
        data->fileOpened = true;
        // Closes what recoverBegins opened. The flag is cleared before endChange, so code that
        // runs from there no longer finds this drawing marked as recovering.
        if (zelBaseIsRecovering(data)) {
            data->recovering = false;
            if (ZelUpdateController* updates = updatesOf(db))
                updates->endChange();
        }
    }
    // The guard is a local object that lives to the end of the method, so it covers the whole call
    // below. Moving it into an inner block would end it too early.
    const AnnotativeAutoScaleGuard sizesStay(db);
    zelBaseOpenedDrawing(db, false);
}

void ZelBaseEditorReactor::nonCurrentVersionWarningAndInformation(XoDbDatabase* db, int versionCode) {
    zelShowVersionNotice(db, versionCode);
}

// Shared by the DWG and DXF paths. A drawing without base data gives no notice, because the
// version code is read from there.
static void reportVersion(XoDbDatabase* db) {
    if (const ZelDatabaseDataZelBase* data = baseData(db))
        ZelBaseEditorReactor::nonCurrentVersionWarningAndInformation(db, data->KWPDwgVersion);
}

void ZelBaseEditorReactor::initialOpenComplete(XoDbDatabase* db) {
    m_drawingOpening = false;
    // Only a database that owns a document gets the notice. Others still get their completion flag
    // below, so the flag does not imply that the user was told anything.
    if (xoapDocManager() && xoapDocManager()->ownDocument(db))
        reportVersion(db);
    if (ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(db))
        data->initialOpenComplete = true;
}

// Unlike initialOpenComplete, this reports the version without asking whether the database owns a
// document.
void ZelBaseEditorReactor::dxfInCompleted(XoDbDatabase* db) {
    reportVersion(db);
    if (ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(db))
        data->dxfInComplete = true;
}

// --- Saving ---

// The editions of the product that record their id in the drawings they save.
struct EditionRow {
    // The code is compared with ZelSystemTools::productCode(), and the id then names both the
    // owner stamp and the property set in the saved file. Changing an id would put the data of new
    // saves under another key than before.
    int productCode;
    XoGuid id;
};
constexpr EditionRow kEditions[] = {
    {3, XoGuid("{6D2B0F51-3C84-4E1A-9B27-51C80A7E43D6}")},
    {7, XoGuid("{15E97CA8-B062-4D3F-84F9-2E609D1B75C3}")},
};

// Runs before the drawing is written. An in-place edit can veto the save; otherwise dependent
// objects are refreshed if needed, and the edition's mark is put into the drawing so that it is
// saved with it.
void ZelBaseEditorReactor::saveBegins(XoDbDatabase* db, const wchar_t*) {
    constexpr int32_t kProductProperty = 258;
    constexpr const wchar_t* kRelease = L" 2026";
    const ZelDbInplaceEditor* edit = zelBaseActiveEdit(db);
    // The veto comes before anything is changed, so a refused save leaves the drawing without new
    // stamps.
    if (edit && zelBaseActiveEditBlocksSave(edit)) {
        zelPrintFailure(kFinishBeforeSaving);
        veto();
        return;
    }
    // A non-null block id means that this database is itself loaded as an external reference of
    // another drawing.
    if (db && !db->xrefBlockId().isNull())
        ZelCommandSteps::updateDependentObjects(*db);
    // Product code 7 finds the second row and its id. A code without a row, such as 5, gives the
    // end of the table, and the method returns without stamping.
    const auto edition = std::ranges::find(kEditions, ZelSystemTools::productCode(), &EditionRow::productCode);
    if (!db || edition == std::end(kEditions))
        return;
    stampOwnerApplication(db, edition->id);
    // The assignment creates the property set and the entry if they are absent and otherwise
    // overwrites them, so repeated saves keep one entry. The space at the start of kRelease
    // separates it from the product text.
    db->fileProperties().propertySets[edition->id][kProductProperty] =
        std::wstring(xodbHostApplicationServices()->productText(true)) + kRelease;
}

// --- Merging drawings ---

void ZelBaseEditorReactor::deepCloneEnded(XoDbIdMapping& mapping) {
    // Two independent jobs share this callback. The recorder is served after a clone of any kind,
    // while the warning below is limited to merges, so the early return must stay behind the
    // recorder.
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(mapping.destinationDatabase());
    if (drawing && drawing->autoAttachRecorder())
        forgetDefinitionsThatCameAlong(*drawing->autoAttachRecorder(), mapping);

    // These are the kinds of cloning for which the warning applies. A clone in any other context
    // returns without a warning, even if the destination is marked as mixed.
    constexpr int kMerging[] = {XoDbIdMapping::kXrefBind, XoDbIdMapping::kInsert, XoDbIdMapping::kXrefInsert,
                                XoDbIdMapping::kInsertCopy};
    const ZelDatabaseDataZelBase* data = baseData(mapping.destinationDatabase());
    if (std::ranges::find(kMerging, mapping.context()) == std::end(kMerging) || !data || !data->mixedVersion)
        return;
    // A window that kept the mouse capture would go on receiving the clicks meant for the dialog.
    CWnd::setCapture(nullptr);
    const auto text = [](int32_t number) { return zelText(number); };
    ZelUiDlgWarning warning(Zelu::kMixedVersion.key, text(Zelu::kMixedVersion.title), text(kMixedVersionText),
                            text(kMixedVersionAdvice), text(Zelu::kDoNotShowAgain), {}, ZelUiDlgWarning::kOk);
    warning.showNotice(VoloGetCurrentDwgView());
}

// Takes a snapshot of the block names in the source drawing at the start of the attach, mapping
// each name to its record.
void ZelBaseEditorReactor::xrefAttachBegins(XoDbDatabase*, const wchar_t*, XoDbDatabase* source) {
    ZelDatabaseDataZelBase* data = baseData(source);
    // Without base data a null id is opened instead, so a null source is never dereferenced.
    const XoDbOpened<XoDbSymbolTable> blocks(data ? source->tableId(XoDbTable::Blocks) : XoDbObjectId());
    if (!data)
        return;
    // Cleared before the table is tested, so a block table that can't be opened leaves an empty
    // map and not the names of an earlier attach.
    data->blockNames.clear();
    if (!blocks)
        return;
    for (const XoDbObjectId id : blocks->records())
        if (const XoDbOpened<XoDbBlockTableRecord> block(id); block)
            data->blockNames[block->name()] = id;
}

// The host reports each loaded drawing here between the start and the end of an attach, overlay,
// reload or change of path. Outside these the call is ignored. Duplicates are not filtered here;
// finishReload does that for its own list.
void ZelBaseEditorReactor::xrefOtherAttach(XoDbDatabase*, XoDbDatabase* source) {
    if (m_isCollectingReferences)
        m_pendingDatabases.append(source);
}

void ZelBaseEditorReactor::xrefAttachAborted(XoDbDatabase*) {
    forgetReferences();
}

// --- Steps of the commands for references ---

namespace {

// The host passes the step as a plain int. These copies of its values allow comparisons without a
// cast in each callback.
enum Activity : int {
    kStarts = static_cast<int>(XoDbXrefActivity::Starts),
    kItem = static_cast<int>(XoDbXrefActivity::Item),
    kItemDone = static_cast<int>(XoDbXrefActivity::ItemDone),
    kEnds = static_cast<int>(XoDbXrefActivity::Ends),
    kAborted = static_cast<int>(XoDbXrefActivity::Aborted)
};
using Operation = ZelXrefOperation;

// The base library's record of the running operation on references.
struct Bookkeeping {
    // An object of this type lives for one callback only. What must last from step to step is kept
    // in the drawing's data and in the session's context manager, to which it points. Test it as a
    // bool before using any other member, since either pointer can be null.
    ZelDatabaseDataZelBase* data;
    ZelReferenceContextManager* contexts;

    explicit Bookkeeping(const XoDbDatabase* db)
        : data(baseData(db)), contexts(zelBaseReferenceContextManager(zelBaseSession())) {}
    explicit operator bool() const { return data && contexts; }

    // Gives 0 if no context is current, so callers can compare kinds without a null check.
    int contextKind() const { return contexts->currentContext() ? contexts->currentContext()->contextKind() : 0; }
    void begin(Operation operation) {
        data->xrefOperation = operation;
        // The items of the previous operation are still there, because end() keeps them. Without
        // this line they would be handled again.
        data->xrefItems.clear();
        data->xrefPhase = kStarts;
    }
    void addItem(XoDbObjectId item) {
        data->xrefItems.append(item);
        data->xrefPhase = kItem;
    }
    void end() {
        data->xrefPhase = kEnds;
        data->xrefOperation = Operation::None;
    }
    // The phase outlasts the callback, so a later step can tell that an abort has already ended
    // the contexts.
    bool isAborted() const { return data->xrefPhase == kAborted; }
};

template <class Call>
void notifySink(Call call) {
    if (ZelReferenceSink* sink = zelBaseReferenceSink(zelBaseSession()))
        call(*sink);
}

int drawingUnits(XoDbDatabase* db) {  // 0 for a drawing without a setup
    const XoDbOpened<ZelDbDwgSetup> setup(db ? Zel::setupId(db) : XoDbObjectId());
    return setup ? setup->values().linearUnit : 0;
}

// Compares each axis with 1 and allows for rounding. A scale of 25.4 counts as scaled, and so does
// a mirrored axis: for -1 the difference is |-1 - 1| = 2.
bool isScaled(const XoDbBlockReference& reference) {
    constexpr double kSmallest = 1e-8;
    const XoGeScale3d scale = reference.scaleFactors();
    return std::abs(scale.sx - 1) > kSmallest || std::abs(scale.sy - 1) > kSmallest ||
           std::abs(scale.sz - 1) > kSmallest;
}

// A reference in another unit is shown at a scale. Once it is bound, its objects would have sizes in the wrong unit.
void checkUnitsOfBind(XoDbObjectId item) {
    const XoDbOpened<XoDbBlockTableRecord> block(item);
    if (!block)
        return;
    const int units = drawingUnits(block->referenceDatabase()), ownUnits = drawingUnits(xodbWorkingDatabase());
    // Units of 0 are unknown and can't be compared. With units 4 in the reference and 6 in the
    // working drawing the search goes on; with 4 and 4, or 0 and 6, it stops here.
    if (!units || !ownUnits || units == ownUnits)
        return;
    XoDbObjectIdArray references;
    block->referenceIds(references);
    for (const XoDbObjectId id : references)
        if (const XoDbOpened<XoDbBlockReference> reference(id); reference && isScaled(*reference)) {
            // The first scaled reference is enough. Returning here prints the advice once per
            // bound item, however many references the block has.
            xoutPrint(L"\n" + zelText(kScaledReference) + zelText(kScaledReferenceAdvice) + L"\n");
            return;
        }
}

// Binding loads references that were unloaded.
bool wasJustLoaded(XoDbObjectId item) {
    // Looks up the reference's number in the contents that the host drawing lists as up to date.
    // If that list has the numbers 3 and 5, a reference with number 7 counts as just loaded and
    // one with number 5 does not. A block that can't be opened or has no loaded drawing gives
    // false.
    const XoDbOpened<XoDbBlockTableRecord> block(item);
    const XoDbDatabase* const reference = block ? block->referenceDatabase() : nullptr;
    const ZelDatabaseDataZelCore* const data = reference ? ZelDatabaseDataZelCore::of(item.database()) : nullptr;
    return data && std::ranges::none_of(data->upToDateContents,
                                        [&](const auto& shown) { return shown.first == reference->number(); });
}

}  // namespace

// As in the other callbacks for references, the applications are told first, then the bookkeeping
// follows, and the sink comes last so that it sees the updated state. Binding alone has work to do
// before all of these.
void ZelBaseEditorReactor::xrefBindSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) {
    if (activity == kItem) {
        // A reference loaded only by the bind has not been updated yet, so that is done before its
        // units are checked and its contents are merged.
        if (wasJustLoaded(item))
            bringReferencesUpToDate(*host);
        checkUnitsOfBind(item);
        Zel::keepXrefConfigurations(item);
    }
    notifyApplications([&](ZelAppVrk& application) { application.xrefBind(host, activity, item); });
    if (Bookkeeping books(host); books) {
        if (activity == kStarts) {
            // The merge context is stacked only on top of an existing context of another kind. If
            // none is current, or a merge context already is, nothing is pushed.
            if (books.contexts->currentContext() && books.contextKind() != ZelDbRefMergeContext::kKind)
                books.contexts->pushContext(new ZelDbRefMergeContext);
            books.begin(Operation::Bind);
        } else if (activity == kItem) {
            // Appends directly and not through addItem, so the phase stays at the start value
            // during a bind.
            books.data->xrefItems.append(item);
        } else if (activity == kEnds) {
            books.contexts->endContext(true);
            books.end();
        } else if (activity == kAborted) {
            books.contexts->endContext(true);
            books.data->xrefPhase = kAborted;
        }
    }
    notifySink([&](ZelReferenceSink& sink) { sink.bind(host, activity, item, m_pendingDatabases); });
}

// If an attached drawing was already loaded, the host reports only its path.
void ZelBaseEditorReactor::findAttachedByName(XoDbDatabase* host) {
    // Searches the host's reference blocks for loaded drawings whose path was announced. Either
    // the original full path, which must exist on disk, or the path stored in the block may match.
    // Drawings already in the list are skipped, so two blocks for one drawing add it once.
    for (const XoDbObjectId id : xodbReferenceBlocks(*host)) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        XoDbDatabase* const source = block ? block->referenceDatabase() : nullptr;
        std::wstring path;
        if (source && xodbOriginalXrefFullPathFor(source, path) == ErrorStatus::Ok && XoFile::exists(path) &&
            (isPending(path.c_str()) || isPending(block->pathName())) && !m_pendingDatabases.contains(source))
            m_pendingDatabases.append(source);
    }
}

bool ZelBaseEditorReactor::isPending(const wchar_t* name) const {
    return std::ranges::any_of(m_pendingNames, [&](const ZelRmCString& known) { return known.equalsNoCase(name); });
}

// Shared by attach and overlay. The start clears the lists and opens the collection,
// xrefOtherAttach then adds drawings while finished items add their paths, and the end evaluates
// both.
void ZelBaseEditorReactor::followAttach(XoDbDatabase* host, int activity, const wchar_t* path, bool isOverlay) {
    if (activity == kStarts) {
        m_isCollectingReferences = true;
        forgetReferences();
    } else if (activity == kItemDone && path && !isPending(path)) {
        m_pendingNames.append(path);
    } else if (activity == kAborted) {
        m_isCollectingReferences = false;
    }
    if (activity != kEnds)
        return;
    // The names are only a fallback. If the host reported at least one drawing, the list is used
    // as it is.
    if (host && m_pendingDatabases.isEmpty() && !m_pendingNames.isEmpty())
        findAttachedByName(host);
    // A database that is not open in a document skips the follow-up work, but the collection below
    // is closed all the same.
    if (hasDocument(host)) {
        zelBaseReferencesAttached(host, m_pendingDatabases, isOverlay);
        if (!m_pendingDatabases.isEmpty())
            updateSectionsInDatabase(m_pendingDatabases[0], /*isReference=*/true);  // leaves out those of an overlay
    }
    m_isCollectingReferences = false;
    // With a path the lists are kept after the end, because the caller still hands
    // m_pendingDatabases to the sink.
    if (!path)  // nothing was attached
        forgetReferences();
}

void ZelBaseEditorReactor::xrefAttachSubcommand(XoDbDatabase* host, int activity, const wchar_t* path) {
    // At the end step the applications get the list as the host reported it, while the sink below
    // also sees drawings that findAttachedByName added in between.
    notifyApplications(
        [&](ZelAppVrk& application) { application.xrefAttach(host, activity, path, m_pendingDatabases); });
    followAttach(host, activity, path, false);
    notifySink([&](ZelReferenceSink& sink) { sink.attach(host, activity, path, m_pendingDatabases); });
}

void ZelBaseEditorReactor::xrefOverlaySubcommand(XoDbDatabase* host, int activity, const wchar_t* path) {
    notifyApplications(
        [&](ZelAppVrk& application) { application.xrefOverlay(host, activity, path, m_pendingDatabases); });
    followAttach(host, activity, path, true);
    notifySink([&](ZelReferenceSink& sink) { sink.overlay(host, activity, path, m_pendingDatabases); });
}

void ZelBaseEditorReactor::xrefDetachSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) {
    notifyApplications([&](ZelAppVrk& application) { application.xrefDetach(host, activity, item); });
    ZelUpdateController* const updates = updatesOf(host);
    if (Bookkeeping books(host); books) {
        if (activity == kStarts) {
            books.begin(Operation::Detach);
        } else if (activity == kItem) {
            books.data->xrefItems.append(item);
        } else if (activity == kEnds && books.data->xrefOperation == Operation::Detach && updates) {
            // The items were gathered one by one and are recorded together at the end, then a
            // pending update is run at once. The check of the operation keeps items of another
            // command out.
            for (const XoDbObjectId detached : books.data->xrefItems)
                updates->recordReference(detached);
            if (ZelPendingUpdate* pending = updates->pendingUpdate())
                pending->run();
        }
    }
    notifySink([&](ZelReferenceSink& sink) { sink.detach(host, activity, item, m_pendingDatabases); });
}

// --- Reloading, from the same path or another one ---

static void recordItems(const XoArray<XoDbDatabase*>& databases, const XoDbObjectIdArray& items) {
    // Records every item in every database that has a controller. Two such databases and three
    // items make six entries.
    for (XoDbDatabase* db : databases)
        if (ZelUpdateController* updates = updatesOf(db))
            for (const XoDbObjectId item : items)
                updates->recordReference(item);
}

// `host` is null for a change of path.
void ZelBaseEditorReactor::finishReload(XoDbDatabase* host, const XoDbObjectIdArray& items) {
    // Called only from followReload after its bookkeeping was tested, which is why the manager is
    // dereferenced without a check.
    ZelReferenceContextManager& contexts = *zelBaseReferenceContextManager(zelBaseSession());
    const auto isCurrent = [&](int kind) {
        return contexts.currentContext() && contexts.currentContext()->contextKind() == kind;
    };
    XoDbDatabase* const db = host ? host : xodbWorkingDatabase();
    // Unwinds the stack that followReload built. The reference context was pushed last and is
    // ended first, which uncovers the database context handled below.
    contexts.endContext(true);
    if (isCurrent(ZelDbRefXrefContext::kKind))
        contexts.endContext(true);

    XoArray<XoDbDatabase*> resolved, reloaded;
    if (isCurrent(ZelDbRefPlaceholderContext::kDatabaseKind)) {
        notifySink([&](ZelReferenceSink& sink) { sink.resolved(db, items); });
        // The current context fills the list of databases it resolved. This must happen before it
        // is ended, since currentContext() would then give another one or null. Without a database
        // context the list stays empty and the last line records nothing.
        contexts.currentContext()->resolve(items, resolved);
        contexts.currentContext()->finish();
        contexts.endContext(true);
    }
    for (const XoDbObjectId item : items) {
        const XoDbOpened<XoDbBlockTableRecord> block(item);
        XoDbDatabase* const source = block ? block->referenceDatabase() : nullptr;
        // Only drawings that xrefOtherAttach collected during this operation count, each once. If
        // two items refer to the same drawing, it appears a single time.
        if (source && m_pendingDatabases.contains(source) && !reloaded.contains(source))
            reloaded.append(source);
    }
    bringReferencesUpToDate(*db);
    // A change of path has no host to test, so it is reported in any case, for the working
    // database.
    if (!host || hasDocument(host))
        zelBaseReferencesReloaded(db, reloaded);
    recordItems(resolved, items);
}

// The common course of reload and change of path. The start pushes contexts, the items are
// collected, and the end evaluates them in finishReload. An abort ends the contexts itself and
// marks the phase, so that a following end step does not do it again.
void ZelBaseEditorReactor::followReload(XoDbDatabase* host, int activity, XoDbObjectId item,
                                        ZelXrefOperation operation) {
    XoDbDatabase* const db = host ? host : xodbWorkingDatabase();
    Bookkeeping books(db);
    if (!books) {
        // Even without bookkeeping the collected drawings must not survive into the next
        // operation.
        if (activity == kEnds)
            forgetReferences();
        return;
    }
    // Both kinds are accepted because the items of a change of path arrive as steps of a reload.
    const bool isRunning =
        books.data->xrefOperation == Operation::Reload || books.data->xrefOperation == Operation::Path;
    if (activity == kStarts) {
        // Avoids a second database context when one is already current.
        if (books.contextKind() != ZelDbRefPlaceholderContext::kDatabaseKind)
            books.contexts->pushContext(zelBaseNewDatabaseContext(nullptr, db));
        books.begin(operation);
        // Must come after the database context, because finishReload and the abort end this one
        // first.
        books.contexts->pushContext(new ZelDbRefXrefContext);
        m_isCollectingReferences = true;
    } else if (activity == kItem && isRunning) {
        books.addItem(item);
    } else if (activity == kItemDone && isRunning) {
        books.data->xrefPhase = kItemDone;
    } else if (activity == kEnds) {
        if (!books.isAborted()) {
            // The items are passed by reference from the drawing's data, and finishReload needs
            // the contexts, so end() has to wait until it returns.
            finishReload(host, books.data->xrefItems);
            books.end();
            m_isCollectingReferences = false;
        }
        forgetReferences();
    } else if (activity == kAborted) {
        // Ends the reference context and the database context below it. A second abort finds the
        // phase already set and leaves the contexts of others alone.
        if (!books.isAborted()) {
            books.contexts->endContext(true);
            books.contexts->endContext(true);
        }
        books.data->xrefPhase = kAborted;
        m_isCollectingReferences = false;
    }
}

void ZelBaseEditorReactor::xrefPathSubcommand(int activity, XoDbObjectId item, const wchar_t* newPath) {
    notifyApplications(
        [&](ZelAppVrk& application) { application.xrefPath(activity, item, newPath, m_pendingDatabases); });
    // The skipped items still reach the bookkeeping through xrefReloadSubcommand, so collecting
    // them here too would enter them twice.
    if (activity != kItem && activity != kItemDone)  // the host also reports these steps as a reload
        followReload(nullptr, activity, item, Operation::Path);
    notifySink([&](ZelReferenceSink& sink) { sink.path(activity, item, newPath, m_pendingDatabases); });
}

void ZelBaseEditorReactor::xrefReloadSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) {
    notifyApplications(
        [&](ZelAppVrk& application) { application.xrefReload(host, activity, item, m_pendingDatabases); });
    followReload(host, activity, item, Operation::Reload);
    notifySink([&](ZelReferenceSink& sink) { sink.reload(host, activity, item, m_pendingDatabases); });
}

void ZelBaseEditorReactor::xrefUnloadSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) {
    notifyApplications([&](ZelAppVrk& application) { application.xrefUnload(host, activity, item); });
    if (Bookkeeping books(host); books) {
        if (activity == kStarts) {
            books.begin(Operation::Unload);
        } else if (activity == kItem && books.data->xrefOperation == Operation::Unload) {
            books.addItem(item);
        } else if (activity == kItemDone) {
            books.data->xrefPhase = kItemDone;
        } else if (activity == kEnds) {
            XoArray<XoDbDatabase*> databases;
            // After an abort, or if another operation is recorded, the list stays empty and
            // recordItems below has no effect.
            if (books.data->xrefOperation == Operation::Unload && !books.isAborted())
                zelBaseDatabasesOfItems(books.data->xrefItems, databases, books.contexts);
            recordItems(databases, books.data->xrefItems);
            books.end();
        } else if (activity == kAborted) {
            if (!books.isAborted())
                books.contexts->endContext(true);
            books.data->xrefPhase = kAborted;
        }
    }
    notifySink([&](ZelReferenceSink& sink) { sink.unload(host, activity, item, m_pendingDatabases); });
}
