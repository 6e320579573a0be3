#include "blocks/anchors/AnchorReactor.h"

#include "app/documents/CoreDocumentData.h"
#include "app/documents/InputContextReactor.h"
#include "app/subsystems/Blocks.h"
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/Frames.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/relations/FollowingOrder.h"
#include "blocks/anchors/AnchorTexts.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

ZEL_CORE_CLASS_BODY(ZelAnchorReactor, XoDbDatabaseReactor, nullptr)

namespace {

class Busy {
public:
    explicit Busy(bool& flag) : m_flag(flag), m_former(std::exchange(flag, true)) {}
    ~Busy() { m_flag = m_former; }

private:
    bool& m_flag;
    bool m_former;
};

// Lets the anchor describe where its object is now. Returns whether the object was released, because the anchor can't.
// That happens beyond the corners of an outline.
bool takeNewPlace(ZelDbAnchorableEntity& entity) {
    const XoGeMatrix3d place = entity.localToWorld();
    entity.setLocation(entity.location());  // if this fails, the anchor keeps its former position
    return !Zel::isSamePlace(entity.location(), Zel::originOf(place)) &&
           entity.anchorId().isKindOf(ZelDbCurveAnchor::desc()) && entity.releaseAnchor() == Volo::ErrorStatus::Ok &&
           entity.setCoordinateSystem(place) == Volo::ErrorStatus::Ok;
}

// Recomputes the anchor of each moved object from its location. Returns the number of released objects. The object's
// hosts are brought up to date first, because a host that was not moved itself may still have to follow its own host,
// and the object must not follow that move again.
int takeNewPlaces(const XoDbObjectIdArray& queue) {
    int released = 0;
    const std::unordered_set<XoDbObjectId> moved(queue.begin(), queue.end());
    std::unordered_set<XoDbObjectId> settled;
    for (const XoDbObjectId first : queue) {
        XoDbObjectIdArray chain;
        for (XoDbObjectId id = first; id.database() == first.database() && settled.insert(id).second;
             id = Zel::anchorHostOf(id))
            chain.append(id);
        for (auto id = chain.rbegin(); id != chain.rend(); ++id) {
            const XoDbOpened<ZelDbAnchorableEntity> entity(*id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
            if (entity && entity->isAnchored() && moved.contains(*id))
                released += takeNewPlace(*entity);
            else if (entity && entity->isAnchored())
                entity->updateFromAnchor();
        }
    }
    return released;
}

}  // namespace

ZelAnchorReactor::ZelAnchorReactor(XoDbDatabase* database) : m_database(database) {
    if (database)
        database->addReactor(this);
}

// The queue is dropped: the drawing is being closed or the module unloaded, and neither may write to it.
ZelAnchorReactor::~ZelAnchorReactor() {
    if (m_database)
        m_database->removeReactor(this);
}

void ZelAnchorReactor::flush() {
    const Busy busy(m_isBusy);
    m_stretchedHosts.finish({updateQueue.begin(), updateQueue.end()});
    m_cutFollowers.finish(releaseCutOff() + takeNewPlaces(std::exchange(updateQueue, {})));
    std::unordered_set<XoDbObjectId> each(heldIds.begin(), heldIds.end());
    std::erase_if(each, [](XoDbObjectId id) { return Zel::anchorHostOf(id).isNull(); });  // released since
    if (!each.empty())
        zelPrint(ZelAnchors::Text::kHeldCount, static_cast<int>(each.size()));
    forget();
}

// Only the host's commands that cut curves erase what was on the removed part.
int ZelAnchorReactor::releaseCutOff() {
    int released = 0;
    for (const auto& [id, host] : std::exchange(m_cutOff, {})) {
        const bool isOnPiece = Zel::anchorHostOf(id) != host;
        const XoDbOpened<ZelDbAnchorableEntity> entity(isOnPiece ? XoDbObjectId() : id, XoDb::OpenMode::ForWrite,
                                                       {.onLockedLayer = true});
        released += entity && entity->releaseAnchor() == Volo::ErrorStatus::Ok;
    }
    return released;
}

void ZelAnchorReactor::forget() {
    updateQueue.clear();  // setLocation queues objects again
    recordedHosts.clear();
    heldIds.clear();
    m_cutFollowers = {};
    m_entries = {};
    m_stretchedHosts = {};
    m_appended.clear();
    m_cutOff.clear();
    subject = m_pendingHost = {};
}

// --- Notifications ---

ZelAnchorReactor::Mode ZelAnchorReactor::modeFor(const XoDbObject* object) {
    const ZelDocumentDataZelCore* const command = m_isBusy ? nullptr : ZelDocumentDataZelCore::current();
    if (!command || !xoCast<XoDbCurve>(object))
        return Mode::None;
    if (command->breakInProgress || (command->explodeInProgress && !xoCast<ZelDbEntity>(object)))
        return Mode::Cut;
    if (command->gripStretchInProgress || command->stretchInProgress)
        return Mode::Stretch;
    if (!command->trimInProgress)
        return Mode::None;
    // The command's Undo keyword takes back the whole cut, including what the reactor did.
    if (!command->inputContext() || !command->inputContext()->wasUndoPicked())
        return Mode::Cut;
    m_appended.clear();
    m_pendingHost = {};
    return Mode::None;
}

void ZelAnchorReactor::objectOpenedForModify(XoDbDatabase*, const XoDbObject* object) {
    const Mode mode = modeFor(object);
    if (mode == Mode::None || m_database->dbInstanceCount(ZelDbEntity::desc()) == 0)
        return;
    const XoDbObjectId id = object->id();
    const auto& curve = *xoCast<XoDbCurve>(object);
    if (mode == Mode::Stretch) {
        // A product entity is also modified when it merely follows its own host.
        const bool isStretched = !object->isKindOf(ZelDbEntity::desc()) || id == subject;
        if (isStretched && m_stretchedHosts.record(curve))
            recordedHosts.append(id);
        return;
    }
    const ZelDocumentDataZelCore& command = *ZelDocumentDataZelCore::current();
    m_cutFollowers.record(curve, /*mayLosePieces=*/command.breakInProgress || !command.trimInProgress);
    if (m_database->dbInstanceCount(ZelDbCurveAnchor::desc()) == 0)
        return;
    const bool isNewPiece = !m_appended.isEmpty() && id == m_appended.back();  // which now gets its property data
    if (id != m_pendingHost && !isNewPiece)
        m_pendingHost = {};
    record(curve);
}

void ZelAnchorReactor::objectModified(XoDbDatabase*, const XoDbObject* object) {
    const auto entry = modeFor(object) == Mode::Cut ? m_entries.find(object->id()) : m_entries.end();
    const auto curve = entry == m_entries.end() ? std::nullopt : ZelHostCurve::of(*xoCast<XoDbCurve>(object));
    if (!curve)
        return;
    const Busy busy(m_isBusy);
    followCut(object->id(), entry->second, *curve);
}

void ZelAnchorReactor::objectAppended(XoDbDatabase*, const XoDbObject* object) {
    if (modeFor(object) != Mode::Cut)
        return;
    const auto entry = m_entries.find(m_pendingHost);
    // The parts of a polyline or circle can be lines and arcs.
    const bool isPart = object->isKindOf(XoDbLine::desc()) || object->isKindOf(XoDbArc::desc());
    const bool mayBePiece = entry != m_entries.end() && (isPart || m_pendingHost.runtimeClass() == object->isA());
    const auto piece = mayBePiece ? ZelHostCurve::of(*xoCast<XoDbCurve>(object)) : std::nullopt;
    m_appended.append(object->id());
    if (!piece)
        return;
    const Busy busy(m_isBusy);
    const bool isShape = entry->second.hostCopy.isClosed() && piece->isClosed();
    moveToPiece(entry->second, object->id(), *piece, /*hasNewEdges=*/isShape);
}

// --- The passes ---

void ZelAnchorReactor::record(const XoDbCurve& host) {
    const auto hostCopy = ZelHostCurve::of(host);
    if (!hostCopy)
        return;
    ZelAnchorHostEntry entry{*hostCopy, ZelAnchorRecord::onHost(host.id(), *hostCopy)};
    if (const auto former = m_entries.find(host.id()); former != m_entries.end())
        for (const ZelAnchorRecord& record : former->second.records)
            if (record.isCutOff && record.objectId.isErased())  // a piece that is appended later may bring it back
                entry.records.push_back(record);
    if (entry.records.empty())
        m_entries.erase(host.id());
    else if (m_entries.insert_or_assign(host.id(), std::move(entry)).second)
        recordedHosts.append(host.id());
}

void ZelAnchorReactor::followCut(XoDbObjectId host, ZelAnchorHostEntry& entry, const ZelHostCurve& curve) {
    for (ZelAnchorRecord& record : entry.records) {
        if (record.isCutOff)
            continue;
        if (curve.contains(record.foot)) {
            record.reattach(host, curve);
        } else {
            const bool erases = ZelDocumentDataZelCore::current()->geometryEditInProgress;
            record.cutOff(curve, erases);
            if (!erases)
                m_cutOff.emplace(record.objectId, host);
            m_pendingHost = host;
        }
    }
    for (const XoDbObjectId earlier : m_appended) {
        if (std::ranges::none_of(entry.records, &ZelAnchorRecord::isCutOff))
            break;
        if (const auto piece = earlier == host ? std::nullopt : ZelHostCurve::of(earlier))
            moveToPiece(entry, earlier, *piece, /*hasNewEdges=*/false);
    }
}

// A curve is a piece only if it lies on the host as it was when the object was recorded. But if a closed shape was cut,
// its pieces are closed along the cuts.
void ZelAnchorReactor::moveToPiece(ZelAnchorHostEntry& entry, XoDbObjectId piece, const ZelHostCurve& curve,
                                   bool hasNewEdges) {
    const ZelHostCurve* tested = nullptr;
    bool isPiece = false;
    for (ZelAnchorRecord& record : entry.records) {
        if (!record.isCutOff)
            continue;
        if (!tested || !tested->isSameCopy(record.hostCopy)) {
            tested = &record.hostCopy;
            isPiece = hasNewEdges || tested->contains(curve);
        }
        if (isPiece && curve.contains(record.foot))
            record.reattach(piece, curve);
    }
    std::erase_if(entry.records, [](const ZelAnchorRecord& record) { return !record.isCutOff; });
}

// --- For the application ---

std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase* db) {
    return std::make_shared<ZelAnchorReactor>(db);
}

void flushAnchors(ZelAnchorReactor& reactor) {
    reactor.flush();
}

void forgetAnchors(ZelAnchorReactor& reactor) {
    reactor.forget();
}

XoDbObjectIdArray* anchorIds(ZelAnchorReactor& reactor, ZelAnchorList list) {
    return list == ZelAnchorList::Held            ? &reactor.heldIds
           : list == ZelAnchorList::RecordedHosts ? &reactor.recordedHosts
                                                  : &reactor.updateQueue;
}

void setAnchorSubject(ZelAnchorReactor& reactor, XoDbObjectId id) {
    reactor.subject = id;
}
