/*
 * Runs the session of the base library: it links the library to the host's events, gives out
 * services for each drawing and answers the zelBase functions. begin() makes the session, whose
 * constructor registers the data classes, the reactors and an idle callback. Events then reach the
 * reactors, which look up the drawing's data with databaseData() or pass the work on. Many free
 * functions use the file-wide session pointer without testing it, so begin() must have run before
 * them; end() clears the pointer again. Saved view states and the queue for progressive updates
 * are file-wide too.
 */
#include "base/session/Session.h"

#include "base/anchors/ObjectAnchor.h"
#include "base/app/Decorators.h"
#include "base/app/EditorServices.h"
#include "base/app/Messages.h"
#include "base/data/CopyContext.h"
#include "base/data/Dictionaries.h"
#include "base/display/NestedView.h"
#include "base/display/StreamVolo.h"
#include "base/entity/DbEntity.h"
#include "base/entity/EntRef.h"
#include "base/properties/Copies.h"
#include "base/properties/LeaderEnds.h"
#include "base/relations/ConnectionGraph.h"
#include "base/relations/ExplodedReferences.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Rollover.h"
#include "base/session/ViewState.h"
#include "base/units/DwgSetup.h"
#include "base/units/UnitConversion.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/ViewRecords.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Editor.h"
#include "host/ed/HostLoop.h"
#include "host/gs/DrawnScene.h"
#include "host/gs/View.h"
#include "host/rx/LibraryRange.h"

using Volo::ErrorStatus;

namespace {

// The constructor, the destructor and databaseData() must use the same name, or the data of a
// drawing is not found.
constexpr const wchar_t* kAppName = L"ZelBase80";
constexpr size_t kObjectsInSlice = 100;

ZelBaseSession* session = nullptr;  // not deleted if the process exits without calling end()
double lastViewHeight = 100;
std::deque<XoDbObjectId> progressiveQueue;

struct ViewState {
    int viewportNumber;
    XoDbObjectId viewport;
};
// Keyed by serial number. A map does not move its entries when others are added or erased, so the
// record pointer given to a caller stays valid until its own entry is discarded.
std::map<int64_t, ViewState> viewStates;
int64_t lastViewSerial = 0;

// Lets the applications set the default annotation scale, which they do only if it is pending for the drawing.
void applyAnnotationScales(XoDbDatabase* db) {
    const XoArray<ZelAppVrk*> applications = Zel::loadedApplications();
    for (ZelAppVrk* app : applications)
        if (db)
            app->applyDefaultAnnotationScale(db);
}

void applyWhenIdle() {
    // There may be no working drawing when the host is idle; a null is passed on and does nothing.
    applyAnnotationScales(xodbHostApplicationServices()->workingDatabase());
}

// Returns how many listeners were removed, and 0 if there is no session to hold any.
const XoRxLeftoverCheck kForgetsListeners(L"a listener to in-place edits", [](const XoRxLibraryRange& library) {
    return session ? session->editorEvents()->removeThoseOf(library) : 0;
});
// A comparison that belongs to the library is taken out of the session, which would otherwise keep
// a pointer into it.
const XoRxLeftoverCheck kForgetsComparison(L"a comparison", [](const XoRxLibraryRange& library) {
    const bool isGone = session && library.owns(session->compareSession());
    if (isGone)
        session->setCompareSession(nullptr);
    return size_t{isGone};
});

void adoptSourceFrames(XoDbDatabase& db) {
    db.forEachObject(ZelDbEntRef::desc(), [&](XoDbObjectId id) {
        const Zel::Unrecorded unrecorded(&db);
        if (const XoDbOpened<ZelDbEntRef> reference(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); reference)
            reference->adoptSourceFrame();
    });
}

// When INSERT ends, a block that it made from a drawing without units gets the units of the drawing that it is in.
void noteBlockWithoutUnits(const XoDbIdMapping& copies, ZelDatabaseDataZelBase& data) {
    std::wstring command;
    xoedGetCommandForDocument(xoapCurrentDocument(), command);
    const auto copy = std::ranges::find_if(copies, &XoDbIdPair::isPrimary);
    if ((command != L"INSERT" && command != L"-INSERT") || copy == copies.end())
        return;
    const XoDbOpened<XoDbObject> entity(copy->value);
    const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
    if (!block || block->isLayout() || block->insertionUnits() != 0)
        return;
    data.insertUnitsBlock = block->name();
    data.insertUnitsPending = true;
}

}  // namespace

// --- Reactors for the host's events ---

class ZelSessionEditorReactor : public XoEditorReactor {
public:
    void databaseConstructed(XoDbDatabase* db) override { ZelDatabaseDataRegistry::databaseConstructed(db); }
    void databaseToBeDestroyed(XoDbDatabase* db) override { ZelDatabaseDataRegistry::databaseToBeDestroyed(db); }
    void initialOpenComplete(XoDbDatabase* db) override { Zel::setUpDatabase(db); }
    void drawingRead(XoDbDatabase* db) override { adoptSourceFrames(*db); }
    void dxfInCompleted(XoDbDatabase* db) override {
        if (ZelDatabaseDataZelBase* data = zelBaseSession()->databaseData(db))
            data->dxfInComplete = true;
    }
    void deepCloneEnded(XoDbIdMapping& mapping) override {
        // These three steps apply to cloning within one drawing as well as between two. Everything
        // after the early return below concerns copies between drawings alone.
        Zel::mendCopiedPropertyData(mapping);
        Zel::releaseCopiedLeaders(mapping);
        Zel::handOverToPieces(mapping);
        XoDbDatabase* const origin = mapping.originDatabase();
        // True for cloning within one drawing, except for a reference edit. The pairs are then
        // gone through only if a long transaction is current in that drawing.
        const bool isCopying =
            origin && origin == mapping.destinationDatabase() && mapping.context() != XoDbIdMapping::kReferenceEdit;
        if (isCopying && !xodbCurrentLongTransaction(*origin).isNull())
            for (const XoDbIdPair& pair : mapping)
                Zel::adoptCopiedHost(pair.key, pair.value);
        ZelDatabaseDataZelBase* const data = zelBaseSession()->databaseData(mapping.destinationDatabase());
        if (!data || !origin || origin == mapping.destinationDatabase())
            return;
        // Stays set once a source had another version, because a later copy from a current drawing
        // cannot clear it.
        data->mixedVersion |= Zel::setupValues(origin).versionCode != ZelDatabaseDataZelBase::kCurrentVersion;
        noteBlockWithoutUnits(mapping, *data);
        if (mapping.context() == XoDbIdMapping::kWblock) {
            Zel::handOverUnit(origin, mapping.destinationDatabase());
            for (const XoDbIdPair& pair : mapping)  // the objects were moved to the base point
                if (pair.isCloned)
                    Zel::settleCopiedAnchor(pair.key, pair.value);
        }
        Zel::keepXrefConfigurations(mapping);
        Zel::convertCopies(mapping);
    }
    void saveBegins(XoDbDatabase* db, const wchar_t*) override {
        // Runs before the file is written, so that the settings and the version held in memory get
        // into it.
        if (ZelDatabaseDataZelBase* data = zelBaseSession()->databaseData(db)) {
            data->storeSettings();
            data->storeVersion();
        }
    }
};

class ZelSessionPointMonitor : public XoEdInputPointMonitor {
public:
    ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override {
        ZelRollover::run(input, result);
        // What the monitors return does not count; the host gets Ok either way.
        return ErrorStatus::Ok;
    }
};

// Adds the point monitor to every document.
class ZelSessionDocumentReactor : public XoApDocManagerReactor {
public:
    void documentCreated(XoApDocument* document) override { watch(document); }
    // The documents share one monitor, which lives in this reactor. A document without an input
    // point manager is skipped.
    void watch(const XoApDocument* document) {
        if (XoEdInputPointManager* manager = document->inputPointManager())
            manager->addPointMonitor(&m_monitor);
    }

private:
    ZelSessionPointMonitor m_monitor;
};

class ZelSessionNotifier : public ZelDocumentNotifier {
public:
    void databaseBecameCurrent(XoDbDatabase* db) override { applyAnnotationScales(db); }
    void databaseToBeDestroyed(XoDbDatabase* db) override {
        // The queue can hold ids of several drawings. Those of the dying drawing must go before a
        // later step tries to draw them.
        std::erase_if(progressiveQueue, [&](XoDbObjectId id) { return id.database() == db; });
    }
};

// Holds the objects whose addresses are given to the host or to callers. They live as long as the
// session.
struct ZelBaseSession::HostLinks {
    ZelSessionEditorReactor editorReactor;
    ZelSessionDocumentReactor documentReactor;
    ZelSessionNotifier notifier;
    ZelCopyContext copyContext;
};

ZelBaseSession::ZelBaseSession() : m_links(std::make_unique<HostLinks>()) {
    ZelDatabaseDataRegistry::registerClass(kAppName, ZelDatabaseDataZelBase::desc());
    ZelDatabaseDataRegistry::registerClass(ZelConnectionData::kName, ZelConnectionData::desc());
    xoedHostLoop().addIdleCallback(&applyWhenIdle);
    if (XoEditor* editor = xoedEditor())
        editor->addReactor(&m_links->editorReactor);
    if (XoApDocManager* documents = xoapDocManager()) {
        documents->addReactor(&m_links->documentReactor);
        // documentCreated() reports only later documents, so those already open get the monitor
        // here.
        for (const XoApDocument* document : documents->documents())
            m_links->documentReactor.watch(document);
    }
}

ZelBaseSession::~ZelBaseSession() {
    xoedHostLoop().removeIdleCallback(&applyWhenIdle);
    ZelDatabaseDataRegistry::unregisterClass(ZelConnectionData::kName);
    ZelDatabaseDataRegistry::unregisterClass(kAppName);
}

void ZelBaseSession::begin() {
    // Deletes a session that is still running, so a second call replaces it.
    end();
    session = new ZelBaseSession;
    if (const XoApDocManager* documents = xoapDocManager())
        for (const XoApDocument* document : documents->documents())
            if (document->isNamed())  // It was opened before this library could be notified.
                Zel::setUpDatabase(document->database());
}
void ZelBaseSession::end() {
    // The pointer is null before the destructor runs, so zelBaseSession() returns null during it.
    // Calling this without a session does nothing.
    delete std::exchange(session, nullptr);
}

// --- Services by drawing ---

bool ZelBaseSession::isWithheld(Service service, const XoDbDatabase* db) const {
    // An entry with a null drawing withholds the service from all drawings, an entry with a
    // drawing from that one alone.
    return m_withheld.contains({service, nullptr}) || m_withheld.contains({service, db});
}

ZelDatabaseDataZelBase* ZelBaseSession::databaseData(const XoDbDatabase* db) const {
    const ZelDatabaseDataRegistration* own = ZelDatabaseDataRegistry::registration(kAppName);
    if (!db || !own || isWithheld(Service::DatabaseData, db))
        return nullptr;
    return static_cast<ZelDatabaseDataZelBase*>(own->find(db));
}

ZelReferenceContextManager* ZelBaseSession::referenceContexts() {
    return isWithheld(Service::ReferenceContexts) ? nullptr : &m_referenceContexts;
}

// Builds on databaseData(), as do relationGraph() and updates(), so withholding DatabaseData from
// a drawing takes away these three services as well.
ZelDisplayManager* ZelBaseSession::displayManager(XoDbDatabase* db) const {
    ZelDatabaseDataZelBase* data = databaseData(db);
    return data && !isWithheld(Service::DisplayManager, db) ? &data->displayManager() : nullptr;
}

ZelRelationGraph* ZelBaseSession::relationGraph(XoDbDatabase* db) const {
    ZelDatabaseDataZelBase* data = databaseData(db);
    return data && !isWithheld(Service::RelationGraph, db) ? &data->relationGraph() : nullptr;
}

ZelUpdateController* ZelBaseSession::updates(XoDbDatabase* db) const {
    ZelDatabaseDataZelBase* data = databaseData(db);
    return data && !isWithheld(Service::UpdateController, db) ? &data->updates() : nullptr;
}

ZelCopyContext* ZelBaseSession::copyContext() const {
    return isWithheld(Service::CopyContext) ? nullptr : &m_links->copyContext;
}

ZelBaseSession* zelBaseSession() {
    return session;
}
// Here and in the similar functions below, the parameter hides the file's own session pointer, and
// it must not be null.
ZelDatabaseDataZelBase* zelBaseDatabaseData(ZelBaseSession* session, const XoDbDatabase* db) {
    return session->databaseData(db);
}
ZelDisplayManager* zelBaseDisplayManager(ZelBaseSession* session, XoDbDatabase* db) {
    return session->displayManager(db);
}
ZelUpdateController* zelBaseDeferredUpdates(ZelBaseSession* session, XoDbDatabase* db) {
    return session->updates(db);
}
ZelUpdateController* zelBaseDeferredUpdateController(ZelBaseSession* session, XoDbDatabase* db) {
    return session->updates(db);
}
ZelCompareSession* zelBaseCompareSession(ZelBaseSession* session) {
    return session->compareSession();
}
ZelReferenceSink* zelBaseReferenceSink(ZelBaseSession* session) {
    return session->referenceSink();
}
ZelLongTransactionHandler* zelBaseLongTransactionHandler(ZelBaseSession* session) {
    return session->longTransactionHandler();
}
ZelReferenceContextManager* zelBaseReferenceContextManager(ZelBaseSession* session) {
    return session->referenceContexts();
}
void zelBaseSetOutputMode(ZelBaseSession* session, uint32_t mode, bool on) {
    session->setOutputMode(mode, on);
}

// --- The life of a drawing ---

void zelBaseDatabaseConstructed(XoDbDatabase* db) {
    ZelDatabaseDataRegistry::databaseConstructed(db);
}

void zelBaseOpenedDrawing(XoDbDatabase* db, bool) {
    ZelDatabaseDataZelBase* data = session->databaseData(db);
    if (!data)
        return;
    data->fileOpened = true;
    // Without a setup object the version fields keep what they held.
    if (const XoDbOpened<ZelDbDwgSetup> setup(Zel::setupId(db)); setup) {
        data->KWPDwgVersion = setup->values().versionCode;
        data->version = setup->values().version;
        const Zel::Unrecorded unrecorded(db);
        setup->showLengthsInForm();  // Earlier versions stored the form without telling the host.
    }
    adoptSourceFrames(*db);  // Done already, unless this library was loaded after the drawing.
}

void zelBaseRecoveryStarted(ZelDatabaseDataZelBase* data) {
    data->recovering = true;
}
bool zelBaseIsRecovering(const ZelDatabaseDataZelBase* data) {
    return data->recovering;
}
void zelBaseAuditStarted(ZelDatabaseDataZelBase* data) {
    data->afterEditIds.clear();
}

bool zelBaseDatabaseFileName(const XoDbDatabase* db, ZelRmCString& name) {
    // A drawing without a file name returns false and leaves the caller's text unchanged.
    if (!db || !*db->getFilename())
        return false;
    name = db->getFilename();
    return true;
}

ZelDocumentNotifier* zelBaseDocumentNotifier() {
    // Belongs to the session, so the pointer must not be used after end().
    return session ? &session->m_links->notifier : nullptr;
}

// --- External references ---

void zelBaseReferencesAttached(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references, bool) {
    zelBaseReferencesReloaded(host, references);
}

void zelBaseReferencesReloaded(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references) {
    // Records the drawings without calling carryOut(), which zelBaseEndDrawingOpen() does.
    if (ZelUpdateController* updates = session->updates(host))
        for (const XoDbDatabase* reference : references)
            updates->recordReloadedDrawing(reference);
}

// Only objects that find their host elsewhere are changed, so sections through unchanged references stay current.
void zelBaseEndDrawingOpen(XoDbDatabase* host, bool) {
    // Testing for path anchors and references first spares other drawings the search through the
    // graph.
    if (host->dbInstanceCount(ZelDbPathAnchor::desc()) == 0 || xodbReferenceBlocks(*host).isEmpty())
        return;
    ZelUpdateController* const updates = session->updates(host);
    ZelRelationGraph* const graph = session->relationGraph(host);
    if (!updates || !graph)
        return;
    const Zel::Unrecorded unrecorded(host);
    XoDbObjectIdArray anchors;
    graph->objectsOfClass(ZelDbPathAnchor::desc(), anchors);
    XoDbObjectIdArray moved;
    for (const XoDbObjectId id : anchors) {
        XoDbObjectId follower, cause;
        // The anchor is closed again at the end of this block, before the graph reads it again and
        // its owner is opened for writing.
        if (const XoDbOpened<ZelDbPathAnchor> anchor(id); anchor && anchor->storedPath().entersExternalReference()) {
            follower = anchor->ownerId();
            cause = anchor->storedPath().outermost();
        }
        if (follower.isNull())
            continue;
        graph->readAgain(id);            // a reloaded drawing has new ids
        const ZelUpdateHold hold(host);  // following counts as a change even if nothing moves
        const XoDbOpened<ZelDbEntity> entity(follower, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
        const XoGeMatrix3d before = entity ? entity->getEcs() : XoGeMatrix3d();
        if (entity)
            entity->follow(cause);
        // Comparing the frames before and after picks out real movement: if 3 of 50 followers
        // moved, 3 ids are reported.
        if (entity && !entity->getEcs().isEqualTo(before))
            moved.append(follower);
    }
    // The holds have ended with the loop, so the changes that count are reported here and carried
    // out once for all followers.
    updates->changed(moved);
    updates->carryOut();
}

static void followWithinReferences(const XoDbDatabase& drawing, std::unordered_set<const XoDbDatabase*>& visited) {
    for (const XoDbObjectId id : xodbReferenceBlocks(drawing)) {
        const XoDbOpened<XoDbBlockTableRecord> block(id);
        XoDbDatabase* const reference = block ? block->referenceDatabase() : nullptr;
        // Each drawing is entered once, which also ends circular references.
        if (!reference || !visited.insert(reference).second)
            continue;
        // The deepest drawings come first, so a drawing follows its references after they have
        // followed theirs. If A uses B and C, and both use D, the order is D, B, C.
        followWithinReferences(*reference, visited);
        zelBaseEndDrawingOpen(reference, false);
    }
}

void zelBaseFollowWithinReferences(XoDbDatabase* host) {
    // The host is not put into the set, so its own anchors are left alone unless a reference leads
    // back to it.
    std::unordered_set<const XoDbDatabase*> visited;
    followWithinReferences(*host, visited);
}

void zelBaseDatabasesOfItems(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases,
                             ZelReferenceContextManager*) {
    ZelDbRefPlaceholderContext().resolve(items, databases);
}

XoArray<XoDbDatabase*> zelBaseDatabasesUsing(XoDbObjectId block) {
    XoArray<XoDbDatabase*> databases;
    // Climbs from the drawing of the block to the one that holds its reference block, and so on: a
    // block in C, which B uses, which A uses, gives C, B, A. A repeated drawing ends the walk, so
    // a circle cannot keep it going.
    for (XoDbDatabase* db = block.database(); db && !databases.contains(db); db = db->xrefBlockId().database())
        databases.append(db);
    return databases;
}

// --- Views and the user interface ---

ZelUiState* zelBaseUiState(const XoDbDatabase* db) {
    ZelDatabaseDataZelBase* data = session->databaseData(db);
    return data ? &data->uiState : nullptr;
}
void zelBaseResetUiState(ZelUiState* state) {
    state->reset();
}

void zelBaseSaveViewState(ZelBaseSession*, XoDbDatabase* db, void*& record, int64_t& serial) {
    // Serials start at 1. The record and the serial lead to the same entry, but restoring and
    // discarding go by the serial.
    serial = ++lastViewSerial;
    record = &viewStates[serial];
    viewStates[serial] = {db->header().integer(XoDbSetting::ViewportNumber), xodbCurrentViewId(db)};
}

void zelBaseRestoreViewState(ZelBaseSession* session, XoDbDatabase*, XoDbDatabase*, void*, int64_t serial) {
    const auto at = viewStates.find(serial);
    // An unknown serial leaves the current view as it is. The entry stays in the map, so it can be
    // restored again until it is discarded.
    if (at != viewStates.end())
        *session->currentView() = {at->second.viewportNumber, at->second.viewport, false};
}

void zelBaseDiscardViewState(ZelBaseSession*, XoDbDatabase*, void*, int64_t serial) {
    viewStates.erase(serial);
}

void zelBaseSetLastViewHeight(double height) {
    lastViewHeight = height;
}
double zelBaseLastViewHeight() {
    return lastViewHeight;
}

void zelBaseNotifyDbVariable(XoDbDatabase* db, const wchar_t* name, int, bool) {
    const std::wstring_view setting = name;
    // The product's graphics depend on the display configuration of the viewport and on the annotation scale.
    const bool isAnnotationScale = setting.ends_with(L"|CANNOSCALE");
    // The annotation scale is matched by its ending, whatever stands before the bar, and the other
    // setting by its full name.
    const bool changesPictures = setting == L"ZELDISPLAY|CONFIGSETONOBJ" || isAnnotationScale;
    // Comes before regenerate(), so the pictures are made again after the drawing has followed the
    // new scale.
    if (isAnnotationScale && db)
        zelBaseReportStatus(Zel::followAnnotationScale(db));
    if (ZelUpdateController* updates = changesPictures && session ? session->updates(db) : nullptr)
        updates->regenerate();
}

void zelBaseQueueProgressiveUpdate(const XoDbObjectIdArray& ids) {
    // Small sets are not queued: 101 ids start the timer, 100 do not. Without editor services
    // nothing is queued either.
    ZelAppEditorServices* const editor = ids.size() > kObjectsInSlice ? ZelAppEditorServices::get() : nullptr;
    if (!editor)
        return;
    editor->startProgressiveUpdateTimer();
    progressiveQueue.insert(progressiveQueue.end(), ids.begin(), ids.end());
}

void zelBaseProgressiveUpdateStep() {
    XoDbObjectIdArray slice;
    // Takes up to 100 ids from the front, so 250 queued ids need three steps of 100, 100 and 50.
    // An empty queue gives an empty slice.
    while (!progressiveQueue.empty() && slice.size() < kObjectsInSlice) {
        slice.append(progressiveQueue.front());
        progressiveQueue.pop_front();
    }
    XoGsDrawnScene::drawAhead(slice);
}
bool zelBaseProgressiveUpdatePending() {
    return !progressiveQueue.empty();
}

bool zelBaseDrawingCache(const wchar_t*, XoDbDatabase*&, bool&) {
    return false;
}

int zelBaseVisualStyleKind(const XoGsView* view) {
    XoGiVisualStyle style;
    // A missing view, or a view without a visual style, counts as kind 1.
    return view && view->visualStyle(style) ? Zel::visualStyleKind(style) : 1;
}
