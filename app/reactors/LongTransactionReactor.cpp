/*
 * Keeps product objects, their units and their links right while the host copies them out for
 * editing and back. Each callback builds an Ends, which finds the data and helpers of both
 * drawings. The begin callbacks suspend the recorders, set containers aside and raise the running
 * flag; the end and failure callbacks reverse these steps as far as their stage allows. During a
 * check-in, beginCheckIn saves values that originalsChanged restores, and convertAdded stores the
 * copied pairs and current sections that endCheckIn and originalsChanged use later.
 */
#include "app/reactors/LongTransactionReactor.h"

#include <unordered_set>

#include "app/Components.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/PathContainers.h"
#include "app/reactors/Applications.h"
#include "app/reactors/CommandSteps.h"
#include "app/reactors/EditedData.h"
#include "app/reactors/EditedDimensions.h"
#include "app/reactors/EditedHosts.h"
#include "app/reactors/EditedSizes.h"
#include "app/subsystems/Graphics.h"
#include "app/subsystems/Schedule.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/app/Application.h"
#include "base/app/Messages.h"
#include "base/data/Access.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/sections/Section2dResult.h"
#include "base/session/CommandMarks.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/xref/ExternalReferences.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelBaseLongTransactionReactor, XoApLongTransactionReactor, nullptr)

namespace {

// The origin and destination of an edit, and the objects to notify of it.
struct Ends {
    explicit Ends(const XoDbLongTransaction& transaction)
        : originBlock(transaction.originBlock()),
          origin(originBlock.database()),
          destination(transaction.destinationBlock().database()) {}

    ZelDatabaseDataZelBase* originData() const { return zelBaseDatabaseData(zelBaseSession(), origin); }
    ZelUpdateController* destinationUpdates() const { return zelBaseDeferredUpdates(zelBaseSession(), destination); }
    template <class Call>
    void notifyBase(Call call) const {
        if (ZelLongTransactionHandler* handler = zelBaseLongTransactionHandler(zelBaseSession()))
            call(*handler);
    }
    template <class Call>
    void forEachRecorder(Call call) const {
        // If both ends are the same database, its recorder gets the call twice. A call must
        // therefore bear repetition or be matched by as many opposite calls, as suspending and
        // resuming are.
        for (XoDbDatabase* db : {origin, destination})
            if (const ZelDatabaseDataZelCore* data = ZelDatabaseDataZelCore::of(db); data && data->autoAttachRecorder())
                call(*data->autoAttachRecorder());
    }
    // The copies of a check-out are placed and scaled together, so nothing has to follow them or is out of date.
    void setCopying(bool on) const {
        if (ZelDatabaseDataZelBase* data = zelBaseDatabaseData(zelBaseSession(), destination))
            data->underConversion = on;
    }
    void announceLockChange() const {
        if (ZelDisplayManager* display = zelBaseDisplayManager(zelBaseSession(), destination))
            zelBaseMarkLockChange(display, true);
    }

    // Must stay declared before origin: members are initialized in order of declaration, and
    // origin is read from this one.
    XoDbObjectId originBlock;
    XoDbDatabase *origin, *destination;
};

// The copies that a check-out or check-in makes must not be recorded as the user's new objects.
void suspendAutoAttachRecorders(const Ends& ends) {
    ends.forEachRecorder([](ZelPsdAutoAttachObjectsRecorder& recorder) { suspendRecorder(recorder, true); });
}
void resumeAutoAttachRecorders(const Ends& ends) {
    ends.forEachRecorder([](ZelPsdAutoAttachObjectsRecorder& recorder) { suspendRecorder(recorder, false); });
}

// Appends the components of the listed objects, recursively, and the leaders of tags, which follow these.
void expandCheckOutList(XoDbDatabase* origin, XoDbObjectIdArray& ids) {
    // Components come first so that the loop below also finds the leaders of tags that are
    // components.
    if (ZelRelationGraph* graph = zelBaseSession() ? zelBaseSession()->relationGraph(origin) : nullptr)
        graph->addRelated(ids, ZelRelationKind::Component);
    ZelUpdateController* const updates = zelBaseSession() ? zelBaseSession()->updates(origin) : nullptr;
    std::unordered_set<XoDbObjectId> listed(ids.begin(), ids.end());
    // Loops over a copy because the body appends to ids. Leaders found here are not searched for
    // leaders of their own: if A has component B and B has leader C, the list ends as A, B, C.
    for (const XoDbObjectId id : XoDbObjectIdArray(ids))
        for (const XoDbObjectId leader : updates ? updates->leadersOf(id) : XoDbObjectIdArray())
            if (listed.insert(leader).second)
                ids.append(leader);
}

// The length of the origin's unit in units of the destination; 1 if one of the drawings is unitless.
double unitsFactor(const Ends& ends) {
    const auto unitOf = [](const XoDbDatabase* db) {
        return db ? db->header().integer(XoDbSetting::InsertionUnits) : 0;
    };
    // For an origin in metres and a destination in millimetres the result is 1000. A missing
    // database counts as unit 0, and a failed conversion gives 1, which leaves sizes as they are.
    double factor = 1;
    return xodbUnitsFactor(unitOf(ends.origin), unitOf(ends.destination), factor) ? factor : 1;
}

}  // namespace

// --- Check-out ---

void ZelBaseLongTransactionReactor::beginCheckOut(XoDbLongTransaction& transaction, XoDbObjectIdArray& originIds) {
    const Ends ends(transaction);
    suspendAutoAttachRecorders(ends);
    m_isCheckOutRunning = true;
    ends.setCopying(true);
    setContainerAside(ends.destination);  // most drawings have none
    // Extends the host's own list in place. It has to happen before the list is stored and
    // announced below, so that both include the components and leaders.
    expandCheckOutList(ends.origin, originIds);
    if (ZelDatabaseDataZelBase* data = ends.originData())
        data->checkedOutIds = originIds;
    notifyApplications([&](ZelAppVrk& app) { app.checkOutBegins(ends.origin, ends.destination, originIds); });
    ends.notifyBase([&](ZelLongTransactionHandler& handler) {
        handler.checkOutBegins(ends.originBlock, ends.origin, ends.destination, originIds);
    });
}

void ZelBaseLongTransactionReactor::endCheckOut(XoDbLongTransaction& transaction) {
    const Ends ends(transaction);
    notifyApplications([&](ZelAppVrk& app) { app.checkOutEnded(ends.origin, ends.destination); });
    ends.notifyBase([&](ZelLongTransactionHandler& handler) {
        handler.checkOutEnded(ends.originBlock, ends.origin, ends.destination);
    });
    m_isCheckOutRunning = false;
    zelBaseReportStatus(transaction.setSizeFactor(unitsFactor(ends)));
    scaleWorkSetForUnits(transaction, ZelEditDirection::CheckOut);  // before what takes its sizes from others
    keepDimensionsOfCopies(transaction);
    for (const XoDbObjectId definition : transaction.copiedDefinitions())
        Zel::settleAnchor(definition);
    leadToWorkingCopies(transaction);
    // Cleared only after the copies are scaled, anchored and led to each other, since
    // zelIsDrawingBusy reports the destination as busy until then.
    ends.setCopying(false);
    resumeAutoAttachRecorders(ends);
}

// --- Check-in ---

void ZelBaseLongTransactionReactor::beginCheckIn(XoDbLongTransaction& transaction) {
    const Ends ends(transaction);
    suspendAutoAttachRecorders(ends);
    zelBaseDeferredUpdates(zelBaseSession(), ends.origin);  // records the changes from now on
    // Brings the working objects back to the origin's units before the host copies them. Both
    // endCheckIn and checkInFailed scale in the opposite direction afterwards.
    scaleWorkSetForUnits(transaction, ZelEditDirection::CheckIn);
    m_isCheckOutRunning = true;
    setContainerAside(ends.origin);
    // Appends instead of assigning, so the ids that beginCheckOut stored stay in the list.
    if (ZelDatabaseDataZelBase* data = ends.originData())
        for (const XoDbLongTransaction::Member& member : transaction.workSet())
            data->checkedOutIds.append(member.id);
    // Opens a change that endCheckIn or checkInFailed closes with endChange.
    if (ZelUpdateController* updates = ends.destinationUpdates())
        updates->beginRefEdit();
    // Must be created before originalsChanged runs, which uses it without a null test.
    m_unsharedValues = std::make_unique<ZelUnsharedValues>(transaction);
    notifyApplications([&](ZelAppVrk& app) { app.checkInBegins(ends.origin, ends.destination); });
    ends.notifyBase([&](ZelLongTransactionHandler& handler) {
        handler.checkInBegins(ends.originBlock, ends.origin, ends.destination);
    });
}

void ZelBaseLongTransactionReactor::endCheckIn(XoDbLongTransaction& transaction) {
    const Ends ends(transaction);
    scaleWorkSetForUnits(transaction, ZelEditDirection::CheckOut);  // other objects can use the copied definitions
    // Takes the pairs that convertAdded stored and leaves m_written empty, so they serve for one
    // check-in.
    leadToOriginals(transaction, std::exchange(m_written, {}));
    // This container has been aside since beginCheckOut. The origin's, set aside in beginCheckIn,
    // was merged in originalsChanged.
    mergeContainers(ends.destination);
    ends.announceLockChange();
    XoDbObjectIdArray ids;
    collectSameDrawingBlockIds(transaction, ids);  // none for an external reference
    notifyApplications([&](ZelAppVrk& app) { app.checkInEnded(ends.origin, ends.destination, ids); });
    ends.notifyBase([&](ZelLongTransactionHandler& handler) {
        handler.checkInEnded(ends.originBlock, ends.origin, ends.destination, ids);
    });
    if (ZelUpdateController* updates = ends.destinationUpdates())
        updates->endChange();
    // Lowered before the block updates below, so code that asks isCheckOutRunning during them gets
    // false.
    m_isCheckOutRunning = false;
    const bool isReference = transaction.type() == XoDbLongTransaction::kExternalReference;
    // The content of an external reference appears through blocks that show its database, so each
    // of those is reported. For an edit in the same drawing the origin block alone is enough.
    // Every database that uses such a block gets the news, not just the destination.
    for (const XoDbObjectId shown : isReference ? xodbBlocksShowing(*ends.origin) : XoDbObjectIdArray{ends.originBlock})
        for (XoDbDatabase* db : zelBaseDatabasesUsing(shown))
            if (ZelUpdateController* updates = zelBaseDeferredUpdates(zelBaseSession(), db))
                updates->blockChanged(shown);
    // A second notice for the handler alone, sent once the block changes have been passed on;
    // checkInEnded came before them.
    ends.notifyBase([&](ZelLongTransactionHandler& handler) {
        handler.checkInFinished(ends.originBlock, ends.origin, ends.destination, ids);
    });
    resumeAutoAttachRecorders(ends);
    if (ZelDatabaseDataZelCore* edited = ZelDatabaseDataZelCore::of(ends.origin))
        ++edited->savedEditsInPlace;
    if (isReference)
        bringReferencesUpToDate(*ends.destination);
}

void ZelBaseLongTransactionReactor::checkInFailed(XoDbLongTransaction& transaction) {
    const Ends ends(transaction);
    // Reverses the scaling of beginCheckIn, so the working objects have the destination's units
    // again.
    scaleWorkSetForUnits(transaction, ZelEditDirection::CheckOut);
    // Merges only what beginCheckIn set aside. The destination's container stays aside until
    // endCheckIn or abortLongTransaction merges it.
    mergeContainers(ends.origin);
    if (ZelUpdateController* updates = ends.destinationUpdates())
        updates->endChange();
    m_isCheckOutRunning = false;
    resumeAutoAttachRecorders(ends);
}

// Recomputes a product object in its present place. Returns false if that was not possible.
static bool refresh(XoDbObject& object) {
    auto* entity = xoCast<ZelDbEntity>(&object);
    // An object of another class is given the locked-layer status, so that both cases are skipped
    // without a report. Other failures are reported below.
    const ErrorStatus status = entity ? entity->upgradeOpen() : ErrorStatus::OnLockedLayer;
    if (status == ErrorStatus::OnLockedLayer)
        return false;
    // OpenForWrite means that the object was already open for writing, so the work can go on.
    if (status != ErrorStatus::Ok && status != ErrorStatus::OpenForWrite) {
        zelBaseReportStatus(status);
        return false;
    }
    int32_t passes = 0;
    entity->recompute(passes, true);
    entity->refresh(true);
    return true;
}

static void refreshObjectsOf(const XoDbBlockTableRecord& block) {
    XoDbDatabase* const db = block.database();
    const ZelUpdateHold hold(db);  // nothing has to follow an object that is only recomputed
    XoDbObjectIdArray refreshed;
    for (const XoDbObjectId id : block.entityIds()) {
        const XoDbOpened<XoDbObject> object(id);
        if (object && refresh(*object))
            refreshed.append(id);
    }
    // Only objects that were really recomputed are queued; those skipped by refresh have not
    // changed.
    if (ZelUpdateController* updates = zelBaseDeferredUpdates(zelBaseSession(), db))
        updates->queueForRedrawing(refreshed);
}

static XoDbObjectIdArray currentSectionsAmong(const XoDbIdMapping& copies) {
    XoDbObjectIdArray sections;
    // A pair that was not cloned yields a null id, which can't be opened, so the condition drops
    // it. Sections that were already out of date are left out as well, so that originalsChanged
    // does not mark them as current.
    for (const XoDbIdPair& pair : copies)
        if (const XoDbOpened<ZelDbSection2dResult> section(pair.isCloned ? pair.value : XoDbObjectId());
            section && section->outOfDateState() == ZelDbSection2dResult::kCurrent)
            sections.append(pair.value);
    return sections;
}

// The order matters: dimensions and anchors take sizes from styles and hosts that must have been converted.
void ZelBaseLongTransactionReactor::convertAdded(XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    convertAddedCopies(transaction, copies);
    countAddedPropertySets(transaction, copies);
    keepDimensionsOfOriginals(transaction, copies);
    anchorWithinReference(transaction, copies);
    showPiecesInSections(transaction, copies);
    m_written = copies;
    // Read here because the refreshing and updating in originalsChanged can change the state of
    // these sections.
    m_currentSections = currentSectionsAmong(copies);
}

// Anything that changes the originals must come before their file is saved.
void ZelBaseLongTransactionReactor::originalsChanged(XoDbLongTransaction& transaction) {
    const Ends ends(transaction);
    mergeContainers(ends.origin);  // there may be none
    // Comes before refreshObjectsOf, so that the objects are recomputed with the restored values.
    m_unsharedValues->restore();
    const XoDbOpened<XoDbBlockTableRecord> block(ends.originBlock);
    if (!block) {
        zelBaseReportStatus(block.status());
        return;
    }
    // Needed for both types of edit; the steps after the next test are for external references
    // only, whose originals are in a file of their own.
    refreshObjectsOf(*block);
    if (transaction.type() != XoDbLongTransaction::kExternalReference)
        return;
    ZelCommandSteps::updateDependentObjects(*ends.origin);
    // What the sections among the copies show was copied too, so they are still up to date.
    for (const XoDbObjectId id : m_currentSections)
        if (const XoDbOpened<ZelDbSection2dResult> section(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
            section)
            section->setOutOfDateState(ZelDbSection2dResult::kCurrent);
}

int32_t collectSameDrawingBlockIds(const XoDbLongTransaction& transaction, XoDbObjectIdArray& ids) {
    if (transaction.type() != XoDbLongTransaction::kSameDrawing)
        return transaction.type();
    const XoDbOpened<XoDbBlockTableRecord> block(transaction.originBlock());
    // Adds to what the caller's list already holds. If the block can't be opened the list stays as
    // it was, and only the returned number tells.
    if (block)
        ids.append(block->entityIds());
    return toNumber(block.status());
}

// --- Abort ---

void ZelBaseLongTransactionReactor::abortLongTransaction(XoDbLongTransaction& transaction) {
    const Ends ends(transaction);
    ends.announceLockChange();
    notifyApplications([&](ZelAppVrk& app) { app.longTransactionAborted(ends.origin, ends.destination); });
    ends.notifyBase(
        [&](ZelLongTransactionHandler& handler) { handler.aborted(ends.originBlock, ends.origin, ends.destination); });
    // An abort can come at different stages, so either container may be aside. Merging is also
    // called where there is none.
    mergeContainers(ends.destination);
    mergeContainers(ends.origin);
    m_isCheckOutRunning = false;
    ends.setCopying(false);  // if the check-out failed
    // The empty mapping says that no copies were written back, so links can only return to the
    // existing originals.
    leadToOriginals(transaction, {});
    // The recorders resume when the command ends.
    ends.forEachRecorder([](ZelPsdAutoAttachObjectsRecorder& recorder) {
        // Forgets what was recorded during the edit, so that the recorders don't treat it as new
        // objects when they resume.
        clearRecordedIds(recorder, ZelRecorded::Entities);
        clearRecordedIds(recorder, ZelRecorded::Definitions);
    });
}

std::shared_ptr<ZelBaseLongTransactionReactor> newLongTransactionReactor() {
    auto reactor = std::make_shared<ZelBaseLongTransactionReactor>();
    // The manager gets a plain pointer, so the returned shared pointer is what keeps the reactor
    // alive. Without a manager the reactor is returned unregistered.
    if (XoApLongTransactionManager* manager = xoapLongTransactionManagerPtr())
        manager->addReactor(reactor.get());
    return reactor;
}
