/*
 * Collects the ids of entities and property set definitions in one drawing whose property sets may
 * need attaching. The notice before a change takes a snapshot of the object's class, style,
 * classifications or filters, and the notice after it compares the object with that snapshot and
 * records an id on a difference. New objects are recorded without a comparison. A changed style is
 * traced to the entities that use it. The free functions at the end let the application read and
 * clear the lists.
 */
#include "schedule/autoattach/Recorder.h"

#include "app/subsystems/Schedule.h"
#include "base/entity/DbEntity.h"
#include "base/properties/PropertySetDef.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/tables/BlockTableRecord.h"
#include "util/ClassAnnouncement.h"
#include "util/documents/SysVarStack.h"

using Recorder = ZelPsdAutoAttachObjectsRecorder;

ZEL_CORE_CLASS_BODY(ZelPsdAutoAttachObjectsRecorder, XoDbDatabaseReactor, nullptr)

static ZelClassificationArray copyOf(const ZelClassificationArray* classifications) {
    // Null becomes an empty array, so an object without classifications still gets a snapshot that
    // later ones can differ from.
    return classifications ? *classifications : ZelClassificationArray();
}

void Recorder::IdList::add(XoDbObjectId id) {
    // The set decides whether the id is new, which spares a search through the array. Adding 7, 9
    // and 7 again leaves 7, 9.
    if (listed.insert(id).second)
        ids.append(id);
}

Recorder::ZelPsdAutoAttachObjectsRecorder(XoDbDatabase* database) : m_database(database) {
    // Without a database there is nothing to register with, and the variable stays Unknown, which
    // records nothing.
    if (!database)
        return;
    readAutoAttachVariable();
    database->addReactor(this);
}

void Recorder::clearEntities() {
    // Replaces the array and its set together. If the set kept its ids, add would refuse them the
    // next time. The snapshots go too, so an object opened before this call and modified after it
    // has nothing to be compared with.
    m_entities = IdList();
    m_classes.clear();
    m_styles.clear();
    m_classifications.clear();
}

void Recorder::clearDefinitions() {
    m_definitions = IdList();
    m_filters.clear();
}

void Recorder::forgetDefinitionsThatCameAlong(const XoDbIdMapping& copies) {
    // Picks the clones that were copied only because a primary object needed them. The set is
    // asked first, so the array is searched just for ids that are listed, and both stay in step.
    for (const XoDbIdPair& pair : copies)
        if (pair.isCloned && !pair.isPrimary && m_definitions.listed.erase(pair.value) > 0)
            std::erase(m_definitions.ids, pair.value);
}

void Recorder::readAutoAttachVariable() {
    // Reset first, so that the early return below leaves Unknown and the next notice tries again.
    // This matters for a database that has no document yet.
    m_variable = Variable::Unknown;
    if (!m_database || !xoapDocManager() || !xoapDocManager()->document(m_database))
        return;
    int value = 0;
    Zelu::getSysVar(L"ZELPSDAUTOATTACH", value, m_database);  // stays 0 if it cannot be read
    m_variable = value > 0 ? Variable::On : Variable::Off;
}

// --- Notices ---

bool Recorder::isRecording(const XoDbDatabase* database, const XoDbObject* object) {
    if (database != m_database || !object || m_isSuspended)
        return false;
    // On and Off are kept, so a notice does not read the variable each time. A changed value takes
    // effect once readAutoAttachVariable is called again.
    if (m_variable == Variable::Unknown)
        readAutoAttachVariable();
    return m_variable == Variable::On;
}

void Recorder::objectAppended(XoDbDatabase* database, const XoDbObject* object) {
    if (isRecording(database, object))
        recordNewObject(*object);
}

void Recorder::objectOpenedForModify(XoDbDatabase* database, const XoDbObject* object) {
    if (isRecording(database, object))
        snapshotBeforeChange(*object);
}

void Recorder::objectModified(XoDbDatabase* database, const XoDbObject* object) {
    if (isRecording(database, object))
        recordChangedObject(*object);
}

void Recorder::recordNewObject(const XoDbObject& object) {
    if (object.isKindOf(ZelDbPropertySetDef::desc()))
        m_definitions.add(object.id());
    if (object.isKindOf(XoDbEntity::desc()))
        m_entities.add(object.id());
}

void Recorder::snapshotBeforeChange(const XoDbObject& object) {
    if (object.isKindOf(XoDbEntity::desc()))
        m_classes[object.id()] = object.isA();
    // Overwrites the filters of an earlier opening, so the comparison is with the latest one.
    // Unlike operator[], this needs no default constructor.
    if (const auto* const definition = xoCast<ZelDbPropertySetDef>(&object))
        m_filters.insert_or_assign(object.id(), ZelPsdFilters(*definition));
    if (const auto* const entity = xoCast<ZelDbEntity>(&object)) {
        m_styles[object.id()] = entity->styleId();
        m_classifications[object.id()] = copyOf(entity->classifications());
    }
    if (const auto* const style = xoCast<ZelDbStyle>(&object))
        m_classifications[object.id()] = copyOf(style->classifications());
}

// Runs the tests one after another, without else, because an object can pass several. An entity
// that was converted and also got a new style is added twice, and IdList keeps it once.
void Recorder::recordChangedObject(const XoDbObject& object) {
    // A converted object keeps its id.
    if (const auto former = m_classes.find(object.id()); former != m_classes.end() && former->second != object.isA())
        m_entities.add(object.id());
    if (const auto* const definition = xoCast<ZelDbPropertySetDef>(&object))
        recordChangedDefinition(*definition);
    if (const auto* const entity = xoCast<ZelDbEntity>(&object))
        recordChangedEntity(*entity);
    if (const auto* const style = xoCast<ZelDbStyle>(&object))
        recordChangedStyle(*style);
}

bool Recorder::haveClassificationsChanged(XoDbObjectId id, const ZelClassificationArray* present) const {
    const auto former = m_classifications.find(id);
    // Without a snapshot the answer is no, since there is nothing to compare with.
    return former != m_classifications.end() && ZelClassificationArray::differs(&former->second, present);
}

void Recorder::recordChangedDefinition(const ZelDbPropertySetDef& definition) {
    const auto former = m_filters.find(definition.id());
    // Changes to the definition that leave its filters alone are not recorded.
    if (former != m_filters.end() && former->second.differsFrom(ZelPsdFilters(definition)))
        m_definitions.add(definition.id());
}

void Recorder::recordChangedEntity(const ZelDbEntity& entity) {
    const auto formerStyle = m_styles.find(entity.id());
    if (formerStyle == m_styles.end())
        return;
    if (formerStyle->second != entity.styleId() || haveClassificationsChanged(entity.id(), entity.classifications()))
        m_entities.add(entity.id());
}

void Recorder::recordChangedStyle(const ZelDbStyle& style) {
    if (!haveClassificationsChanged(style.id(), style.classifications()))
        return;
    ZelRelationGraph* const graph = zelBaseSession() ? zelBaseSession()->relationGraph(m_database) : nullptr;
    if (!graph)
        return;
    // An entity without a style id uses "Standard" without referring to it, so the candidates are all entities.
    XoDbObjectIdArray users;
    graph->objectsOfClass(ZelDbEntity::desc(), users);
    // Keeps the entities that refer to this style, and also drops ids that cannot be opened.
    std::erase_if(users, [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbEntity> entity(id);
        return !entity || entity->styleId() != style.id();
    });
    recordEntityOrContainers(std::move(users));
}

// Records the entities that lie on a layout, and for the others the outermost block references that show them.
void Recorder::recordEntityOrContainers(XoDbObjectIdArray queue) {
    // The references of a block are queued once, however many of its entities are in the queue.
    // This also ends the loop if blocks lead back to each other.
    std::unordered_set<XoDbObjectId> visitedBlocks;
    // Uses an index and reads the size anew because the queue grows inside the loop, which can
    // invalidate iterators. Say entity E lies in block B, shown by R1 on a layout and by R2 in
    // block C, which R3 on a layout shows. The queue becomes E, R1, R2, R3, and R1 and R3 are
    // recorded.
    for (size_t i = 0; i < queue.size(); ++i) {
        const XoDbOpened<XoDbObject> entity(queue[i]);
        const XoDbOpened<XoDbBlockTableRecord> block(entity ? entity->ownerId() : XoDbObjectId());
        if (block && block->isLayout()) {
            m_entities.add(queue[i]);
        } else if (block && visitedBlocks.insert(block->id()).second) {
            XoDbObjectIdArray references;
            block->referenceIds(references);
            queue.insert(queue.end(), references.begin(), references.end());
        }
    }
}

// --- What the application calls ---

std::shared_ptr<Recorder> newAutoAttachRecorder(XoDbDatabase* db) {
    return std::make_shared<Recorder>(db);
}

XoDbObjectIdArray recordedIds(const Recorder& recorder, ZelRecorded kind) {
    // Returns a copy, so the caller can go through the ids after the recorder's list has been
    // cleared.
    return kind == ZelRecorded::Entities ? recorder.entities() : recorder.definitions();
}

void clearRecordedIds(Recorder& recorder, ZelRecorded kind) {
    kind == ZelRecorded::Entities ? recorder.clearEntities() : recorder.clearDefinitions();
}

void forgetDefinitionsThatCameAlong(Recorder& recorder, const XoDbIdMapping& copies) {
    recorder.forgetDefinitionsThatCameAlong(copies);
}

void suspendRecorder(Recorder& recorder, bool suspended) {
    recorder.setSuspended(suspended);
}

void readAutoAttachVariable(Recorder& recorder) {
    recorder.readAutoAttachVariable();
}
