#include "base/relations/Updates.h"

#include "base/anchors/CellAnchor.h"
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/NodeAnchor.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/app/Messages.h"
#include "base/entity/AnchorableEntity.h"
#include "base/entity/DbEntity.h"
#include "base/layout/Hosts.h"
#include "base/layout/LayoutCurve.h"
#include "base/properties/DataChanges.h"
#include "base/relations/FollowingOrder.h"
#include "base/relations/OutdatedSections.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Leader.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"

namespace {

constexpr const wchar_t* kMessageSource = L"ZelBase80";
constexpr int32_t kStaysOnBase = 13508;

ZelUpdateController* controllerOf(XoDbDatabase* db) {
    return zelBaseSession() ? zelBaseSession()->updates(db) : nullptr;
}

// Lets the anchor take over a new rotation or size of its entity. Otherwise the next change of the host would undo the
// rotation, or make the entity jump or turn. If this fails, the anchor keeps its former values.
void recordEditInAnchor(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    if (!entity || !entity->isAnchored())
        return;
    if (const ZelOpenedAnchor<ZelDbCurveAnchor> onCurve(*entity, XoDb::OpenMode::ForWrite); onCurve) {
        if (const auto curve = onCurve->hostCurve())
            onCurve->takeExactPlaceOf(*entity, *curve);
    } else if (const ZelOpenedAnchor<ZelDbNodeAnchor> onNode(*entity, XoDb::OpenMode::ForWrite); onNode) {
        onNode->takeRotationOf(*entity);
    }
}

// In its cell, an entity that was turned or got another size has another place.
void returnToCell(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    if (entity && ZelOpenedAnchor<ZelDbCellAnchor>(*entity))
        entity->updateFromAnchor();
}

// A layout curve lies where its base lies. Returns true if it was moved or rotated alone and has been put back.
bool returnToBase(XoDbObjectId id) {
    const XoDbOpened<ZelDbLayoutCurve> curve(id, XoDb::OpenMode::ForWrite);
    return curve && !curve->isOnBase() && curve->returnToBase() == Volo::ErrorStatus::Ok;
}

}  // namespace

ZelUpdateController::ZelUpdateController(XoDbDatabase* db) : m_database(db) {
    db->addReactor(this);
}
ZelUpdateController::~ZelUpdateController() = default;

void ZelUpdateController::note(const XoDbObject* object) {
    if (m_database->dbInstanceCount(ZelDbEntity::desc()) == 0)
        return;  // there are no followers
    if (object->isKindOf(ZelDbStyle::desc()) || object->isKindOf(ZelDbEntity::desc()))
        m_changedLooks.insert(object->id());
    if (object->isKindOf(XoDbEntity::desc()))
        m_changedLooks.insert(object->ownerId());  // a definition can show the block that contains it
    const ZelDatabaseDataZelBase* data = zelBaseSession()->databaseData(m_database);
    const bool isQuiet = m_paused > 0 || object->isUndoing() ||
                         (data && (data->isLoading() || data->hiding || data->restoring || data->underConversion));
    if (!isQuiet)
        add(object->id());
}

void ZelUpdateController::add(XoDbObjectId id) {
    m_changedInDataOnly.erase(id);
    if (m_changedSet.insert(id).second)
        m_changed.append(id);
}

void ZelUpdateController::changed(const XoDbObjectIdArray& ids) {
    for (XoDbObjectId id : ids)
        add(id);
}

void ZelUpdateController::endChange() {
    m_nesting = std::max(0, m_nesting - 1);
}
void ZelUpdateController::resume() {
    m_paused = std::max(0, m_paused - 1);
}

void ZelUpdateController::commandFinished() {
    if (m_nesting == 0 && m_paused == 0)
        carryOut();
}

void ZelUpdateController::notifyFollower(XoDbObjectId follower, XoDbObjectId cause) {
    if (const XoDbOpened<ZelDbEntity> entity(follower, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); entity) {
        entity->follow(cause);
        ++m_followed;
    }
}

void ZelUpdateController::carryOut() {
    ZelRelationGraph* graph = zelBaseSession()->relationGraph(m_database);
    if (!graph || m_isRunning)
        return;
    m_isRunning = true;
    // Also after an exception, since the changes are then taken back.
    struct End {
        ZelUpdateController& controller;
        ~End() { controller.forgetChanges(); }
    } const end{*this};
    // Anchors measure from the size of their entity, which can change with its definition.
    XoDbObjectIdArray edited = m_changed;
    graph->usersOfLooks(m_changedSet, edited);
    // What follows an edited entity needs its final place. If the host was changed too, the entity follows below.
    for (const XoDbObjectId id : edited)
        if (id.database() == m_database && !m_changedSet.contains(Zel::anchorHostOf(id))) {
            recordEditInAnchor(id);
            returnToCell(id);
        }
    std::unordered_set<XoDbObjectId> done;
    for (size_t next = 0; next < m_changed.size();) {  // following may change further objects
        const size_t first = next;
        for (; next < m_changed.size(); ++next)
            for (const XoDbObjectId id : Zel::objectsAffectedByData(m_changed[next], *graph))
                if (!m_changedSet.contains(id)) {
                    add(id);
                    m_changedInDataOnly.insert(id);
                }
        for (const ZelFollower& follower : Zel::followersInOrder(std::span(m_changed).subspan(first), *graph)) {
            const auto cause =
                std::ranges::find_if(follower.hosts, [&](XoDbObjectId host) { return m_changedSet.contains(host); });
            if (cause != follower.hosts.end() && done.insert(follower.id).second)
                notifyFollower(follower.id, *cause);
        }
    }
    int returned = 0;
    for (const XoDbObjectId id : XoDbObjectIdArray(m_changed))
        if (id.database() == m_database && !done.contains(id))
            returned += returnToBase(id);
    if (returned > 0)
        Zel::printMessage(kMessageSource, kStaysOnBase, returned);
    std::erase_if(m_changed,
                  [this](XoDbObjectId id) { return m_changedInDataOnly.contains(id); });  // sections don't show it
    Zel::markOutdatedSections(*m_database, m_changed, *graph);
}

void ZelUpdateController::forgetChanges() {
    m_changed.clear();
    m_changedInDataOnly.clear();
    std::unordered_set<XoDbObjectId>().swap(m_changedSet);  // clear() would keep, and wipe, all the buckets.
    m_leaders.reset();
    m_pending.reset();
    m_isRunning = false;
}

// Leaders show the nodes of their hosts, which undo can bring back without a change to the anchored objects.
void ZelUpdateController::appendObjectsOnNodes(const std::unordered_set<XoDbObjectId>& hosts,
                                               XoDbObjectIdArray& out) const {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(m_database);
    for (const XoDbObjectId host : hosts) {
        ZelRelations users;
        if (graph && host.isKindOf(ZelDbNodeHost::desc()))
            graph->relatedTo(host, users);
        for (const ZelRelation& user : users)
            if (user.kind == ZelRelationKind::AnchorHost)
                out.append(user.id);
    }
}

void ZelUpdateController::editorIdle() {
    appendObjectsOnNodes(m_changedLooks, m_toDraw);
    std::unordered_set<XoDbObjectId> changedLooks = std::exchange(m_changedLooks, {});
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(m_database))
        graph->usersOfLooks(std::move(changedLooks), m_toDraw);
    const XoDbObjectIdArray toDraw = std::exchange(m_toDraw, {});
    xodbQueueForRegen(toDraw);
    zelBaseQueueProgressiveUpdate(toDraw);
}

void ZelUpdateController::regenerate() {
    objectsOfClass(ZelDbEntity::desc(), m_toDraw);
}

void ZelUpdateController::visualStyleChanged(const XoDbObjectIdArray& watched) {
    regenerate();
    m_toDraw.append(watched);
    if (ZelDatabaseDataZelBase* const data = zelBaseSession()->databaseData(m_database))
        data->perCommandFlag = data->commandWatch.isRunning();
}

void ZelUpdateController::objectsOfClass(const XoRxClass* objectClass, XoDbObjectIdArray& out) {
    if (ZelRelationGraph* graph = zelBaseSession()->relationGraph(m_database))
        graph->objectsOfClass(objectClass, out);
}

XoDbObjectIdArray ZelUpdateController::leadersOf(XoDbObjectId annotation) {
    if (!m_leaders) {
        m_leaders.emplace();
        m_database->forEachObject(XoDbLeader::desc(), [&](XoDbObjectId id) {
            if (const XoDbOpened<XoDbLeader> leader(id); leader)
                m_leaders->emplace(leader->annotationId(), id);
        });
    }
    XoDbObjectIdArray leaders;
    for (auto [next, end] = m_leaders->equal_range(annotation); next != end; ++next)
        if (!m_changedSet.contains(next->second))
            leaders.append(next->second);
    return leaders;
}

void ZelUpdateController::blockChanged(XoDbObjectId block) {
    // This drawing receives no events when objects inside an external reference change.
    add(block);
    recordAnchorsIntoReferences();
    XoDbObjectIdArray references;
    if (const XoDbOpened<XoDbBlockTableRecord> record(block); record)
        record->referenceIds(references);
    m_toDraw.append(references);
    m_changedLooks.insert(block);
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(m_database);
    if (graph)
        graph->referringTo(block, m_toDraw);
    // The end of the reference edit touches the entities that show the block, since their size may be another one.
    if (ZelDatabaseDataZelBase* const data = zelBaseSession()->databaseData(m_database); data && graph)
        graph->usersOfLooks({block}, data->afterEditIds);
}

// A reloaded drawing has new ids, so the graph must resolve the paths of these anchors again.
void ZelUpdateController::recordAnchorsIntoReferences() {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(m_database);
    if (!graph || m_database->dbInstanceCount(ZelDbPathAnchor::desc()) == 0)
        return;
    XoDbObjectIdArray anchors;
    graph->objectsOfClass(ZelDbPathAnchor::desc(), anchors);
    for (const XoDbObjectId id : anchors)
        if (const XoDbOpened<ZelDbPathAnchor> anchor(id); anchor && anchor->storedPath().entersExternalReference()) {
            graph->readAgain(id);
            add(anchor->storedPath().outermost());
        }
}

void ZelUpdateController::recordReference(XoDbObjectId referenceBlock) {
    add(referenceBlock);
    if (const XoDbOpened<XoDbBlockTableRecord> block(referenceBlock); block && block->referenceDatabase())
        recordReloadedDrawing(block->referenceDatabase());
    m_pending = std::make_unique<ZelPendingUpdate>(*this);
}

void ZelUpdateController::recordReloadedDrawing(const XoDbDatabase* reference) {
    if (reference == m_database)
        return;  // nothing has changed for its own objects
    for (const XoDbObjectId block : xodbBlocksShowing(*reference))
        add(block);  // Sections through the reference are out of date.
    recordAnchorsIntoReferences();
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(m_database);
    if (!graph)
        return;
    XoDbObjectIdArray objects;
    graph->objectsOfClass(ZelDbEntity::desc(), objects);
    for (XoDbObjectId id : objects) {
        ZelRelations relations;
        graph->related(id, relations);
        for (const ZelRelation& relation : relations)
            if (relation.id.database() == reference)
                add(relation.id);
    }
}

ZelPendingUpdate* ZelUpdateController::pendingUpdate() {
    return m_pending.get();
}

ZelUpdateBracket::ZelUpdateBracket(XoDbDatabase* db) : m_database(db) {
    if (ZelUpdateController* controller = controllerOf(db))
        controller->beginChange();
}
ZelUpdateBracket::~ZelUpdateBracket() {
    if (ZelUpdateController* controller = controllerOf(m_database))
        controller->endChange();
}
ZelUpdateHold::ZelUpdateHold(XoDbDatabase* db) : m_database(db) {
    if (ZelUpdateController* controller = controllerOf(db))
        controller->pause();
}
ZelUpdateHold::~ZelUpdateHold() {
    if (ZelUpdateController* controller = controllerOf(m_database))
        controller->resume();
}
