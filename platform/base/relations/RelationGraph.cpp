/*
 * Keeps the relations between the product objects of a drawing in both directions, so that callers
 * can ask what an object refers to and what refers to it. A change merely marks an id. The next
 * query reads the marked objects and corrects the tables, and the first one reads the whole
 * drawing. Relations of an object that a product entity owns are filed under that entity, its
 * subject. The tables must change together, because old backward entries are found through the
 * relations stored at the last reading.
 */
#include "base/relations/RelationGraph.h"

#include <span>

#include "base/entity/DbEntity.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

bool isProductClass(const XoRxClass* record) {
    return record && (record->isDerivedFrom(ZelDbEntity::desc()) || record->isDerivedFrom(ZelDbObject::desc()));
}

ZelRelations relationsOf(const XoDbObject& object) {
    ZelRelations relations;
    if (const auto* entity = xoCast<ZelDbEntity>(&object))
        entity->relations(relations);
    else if (const auto* other = xoCast<ZelDbObject>(&object))
        other->relations(relations);
    // Without this, relations that lead nowhere would gather in the backward table under the null
    // id.
    std::erase_if(relations, [](const ZelRelation& relation) { return relation.id.isNull(); });
    return relations;
}

std::wstring textOf(XoDbObjectId id) {
    const XoRxClass* const record = id.runtimeClass();
    return xoFormat(L"%X %s", id.handle().value(), record ? record->name() : L"?");
}

}  // namespace

ZelRelationGraph::ZelRelationGraph(XoDbDatabase* db) : m_database(db) {
    db->addReactor(this);
}

// Nothing needs to be marked before the first query, because that one lists the whole drawing.
void ZelRelationGraph::mark(const XoDbObject* object) {
    // Another object can have taken the place of a product object.
    if (m_isBuilt && (isProductClass(object->isA()) || m_sources.contains(object->id())))
        m_marked.insert(object->id());
}

void ZelRelationGraph::bringUpToDate() {
    if (!m_isBuilt) {
        // The flag is set before the reading because mark() ignores changes while it is false.
        m_isBuilt = true;
        const auto read = [&](XoDbObjectId id) { m_marked.insert(id); };
        m_database->forEachObject(ZelDbEntity::desc(), read);
        m_database->forEachObject(ZelDbObject::desc(), read);
    }
    if (m_marked.empty())
        return;
    // The set is copied and emptied before the loop because read() puts back an object that it
    // can't open yet. Emptying the set afterwards would lose that mark.
    std::vector<XoDbObjectId> marked(m_marked.begin(), m_marked.end());
    std::sort(marked.begin(), marked.end());            // oldest first
    std::unordered_set<XoDbObjectId>().swap(m_marked);  // clear() keeps all buckets and has to wipe them each time.
    try {
        for (XoDbObjectId id : marked)
            read(id);
    } catch (...) {
        m_isBuilt = false;  // Everything is read again.
        // Part of the marked ids may have been read when the exception came, and the marks are
        // gone, so the tables can't be continued. m_objects and m_known stay: they list ids
        // without relations, and m_known keeps an id from being listed twice when it is read
        // again.
        m_sources.clear();
        m_owned.clear();
        m_backward.clear();
        throw;
    }
}

void ZelRelationGraph::read(XoDbObjectId id) {
    if (!id.isValid() || id.isErased()) {
        forget(id);
        return;
    }
    const XoDbOpened<XoDbObject> object(id);
    if (!object) {
        m_marked.insert(id);  // It is open for write. Until it is closed, its known relations are used.
        return;
    }
    // For an object owned by a product entity the owner becomes the subject, so queries name the
    // entity and not its part. This looks one level up, not further.
    const XoRxClass* ownerClass = object->ownerId().runtimeClass();
    const bool isPart = ownerClass && ownerClass->isDerivedFrom(ZelDbEntity::desc());
    Source source{isPart ? object->ownerId() : id, relationsOf(*object)};
    const auto known = m_sources.find(id);
    // The short way needs the same subject, because each backward entry stores it. After a change
    // of owner they would all name the former one, so they are removed and entered anew below.
    if (known != m_sources.end() && known->second.subject == source.subject) {
        replaceRelations(id, known->second, source.relations);
        return;
    }
    // An id is listed once, at its first reading, and forget() leaves it in the list.
    if (m_known.insert(id).second)
        m_objects.append(id);
    // This must come before the new entries, since it erases those under this id. For an id that
    // was not known it does nothing.
    forget(id);
    for (const ZelRelation& relation : source.relations)
        m_backward[relation.id].emplace(id, Backward{source.subject, relation.kind});
    m_owned[source.subject].append(id);
    m_sources.emplace(id, std::move(source));
}

// Leaves alone what both lists begin and end with, because a section can show thousands of objects.
void ZelRelationGraph::replaceRelations(XoDbObjectId id, Source& source, const ZelRelations& relations) {
    const std::span<const ZelRelation> former(source.relations), present(relations);
    // From a, b, c, d to a, x, c, d, `same` is 1 and `sameAtEnd` is 2, so only b is taken out and
    // x put in. The limit `shorter - same` keeps the two stretches from overlapping: from a, a to
    // a, the counts are 1 and 0, and one a is taken out.
    const size_t shorter = std::min(former.size(), present.size());
    size_t same = 0, sameAtEnd = 0;
    while (same < shorter && former[same] == present[same])
        ++same;
    while (sameAtEnd < shorter - same &&
           former[former.size() - 1 - sameAtEnd] == present[present.size() - 1 - sameAtEnd])
        ++sameAtEnd;
    for (const ZelRelation& relation : former.subspan(same, former.size() - same - sameAtEnd)) {
        const auto at = m_backward.find(relation.id);
        if (at == m_backward.end())
            continue;
        const auto [begin, end] = at->second.equal_range(id);
        // One entry is erased for each former relation. The object can refer to the same target in
        // several ways, and erasing by id would also remove entries that are still valid.
        const auto entry = std::find_if(begin, end, [&](const auto& one) { return one.second.kind == relation.kind; });
        if (entry != end)
            at->second.erase(entry);
        if (at->second.empty())
            m_backward.erase(at);
    }
    for (const ZelRelation& relation : present.subspan(same, present.size() - same - sameAtEnd))
        m_backward[relation.id].emplace(id, Backward{source.subject, relation.kind});
    // This must come last, because `former` is a view of the list that is replaced here.
    source.relations = relations;
}

void ZelRelationGraph::forget(XoDbObjectId id) {
    const auto known = m_sources.find(id);
    if (known == m_sources.end())
        return;
    // If the object refers to one target twice, the first round removes both backward entries and
    // possibly the target's whole record. The second round then finds nothing, which is why the
    // result of find() is tested.
    for (const ZelRelation& relation : known->second.relations)
        if (const auto at = m_backward.find(relation.id); at != m_backward.end()) {
            at->second.erase(id);  // a style may have thousands of users
            if (at->second.empty())
                m_backward.erase(at);
        }
    if (const auto at = m_owned.find(known->second.subject); at != m_owned.end()) {
        at->second.remove(id);
        if (at->second.isEmpty())
            m_owned.erase(at);
    }
    m_sources.erase(known);
}

// m_owned lists the objects filed under a subject, so the relations of an entity and its parts
// come out together, unsorted and with duplicates. A part's relations are found under its owner's
// id, not under its own.
void ZelRelationGraph::related(XoDbObjectId id, ZelRelations& out) {
    bringUpToDate();
    if (const auto owned = m_owned.find(id); owned != m_owned.end())
        for (XoDbObjectId source : owned->second)
            out.append(m_sources.at(source).relations);
}

// The ids given are subjects. Two parts of one entity that refer to the same object therefore give
// that entity twice.
void ZelRelationGraph::relatedTo(XoDbObjectId id, ZelRelations& out) {
    bringUpToDate();
    if (const auto at = m_backward.find(id); at != m_backward.end())
        for (const auto& [source, one] : at->second)
            out.append({one.subject, one.kind});
}

void ZelRelationGraph::addRelated(XoDbObjectIdArray& ids, ZelRelationKind kind) {
    std::unordered_set<XoDbObjectId> known(ids.begin(), ids.end());
    // The list is its own queue: what is appended is visited later in the same loop, so relations
    // are followed to any depth. An index is used because appending can move the elements. `known`
    // ends the search in a ring.
    for (size_t i = 0; i < ids.size(); ++i) {
        ZelRelations relations;
        related(ids[i], relations);
        for (const ZelRelation& relation : relations)
            if (relation.kind == kind && known.insert(relation.id).second)
                ids.append(relation.id);
    }
}

// Goes one level up, and drops the duplicates that relatedTo() can give as well as ids that the
// caller's list already has.
void ZelRelationGraph::referringTo(XoDbObjectId id, XoDbObjectIdArray& ids) {
    ZelRelations relations;
    relatedTo(id, relations);
    std::unordered_set<XoDbObjectId> known(ids.begin(), ids.end());
    for (const ZelRelation& relation : relations)
        if (known.insert(relation.id).second)
            ids.append(relation.id);
}

// `changed` is taken by value because it grows into the set of everything seen. The ids it starts
// with are therefore not appended to `ids`, even if a ring leads back to them.
void ZelRelationGraph::usersOfLooks(std::unordered_set<XoDbObjectId> changed, XoDbObjectIdArray& ids) {
    std::vector<XoDbObjectId> waiting(changed.begin(), changed.end());
    while (!waiting.empty()) {
        ZelRelations users;
        relatedTo(waiting.back(), users);
        waiting.pop_back();
        for (const ZelRelation& user : users) {
            const bool showsIt = user.kind == ZelRelationKind::Style || user.kind == ZelRelationKind::Component;
            if (showsIt && changed.insert(user.id).second) {
                waiting.push_back(user.id);
                ids.append(user.id);
            }
        }
    }
}

void ZelRelationGraph::objectsOfClass(const XoRxClass* objectClass, XoDbObjectIdArray& ids) {
    bringUpToDate();
    for (XoDbObjectId id : m_objects) {
        const XoRxClass* record = id.runtimeClass();
        // m_objects keeps the ids of erased objects, so they have to be sorted out here.
        if (record && record->isDerivedFrom(objectClass) && !id.isErased())
            ids.append(id);
    }
}

// A section source is linked both ways: its results refer to it, while it refers itself to the
// objects that it shows.
void ZelRelationGraph::linkedObjects(XoDbObjectId source, XoDbObjectIdArray& results, XoDbObjectIdArray& shown) {
    ZelRelations backward, forward;
    relatedTo(source, backward);
    related(source, forward);
    for (const ZelRelation& relation : backward)
        if (relation.kind == ZelRelationKind::ResultSource)
            results.append(relation.id);
    for (const ZelRelation& relation : forward)
        if (relation.kind == ZelRelationKind::SectionSource)
            shown.append(relation.id);
}

ErrorStatus ZelRelationGraph::update(const XoDbObjectIdArray& ids) {
    // The ids are marked here as well, so they are read even if no event has reported them. The
    // graph is corrected before the controller starts, and a drawing without a controller gets
    // just that.
    m_marked.insert(ids.begin(), ids.end());
    bringUpToDate();
    if (ZelUpdateController* updates = zelBaseSession()->updates(m_database)) {
        updates->changed(ids);
        updates->carryOut();
    }
    return ErrorStatus::Ok;
}

void ZelRelationGraph::show(XoDbObjectId id) {
    ZelRelations forward, backward;
    related(id, forward);
    relatedTo(id, backward);
    xoutPrintf(L"\n%s", textOf(id));
    for (const ZelRelation& relation : forward)
        xoutPrintf(L"\n  -> %s (%d)", textOf(relation.id), relation.kind);
    for (const ZelRelation& relation : backward)
        xoutPrintf(L"\n  <- %s (%d)", textOf(relation.id), relation.kind);
}

void ZelRelationGraph::showEnhanced(XoDbObjectId id) {
    // The starting object counts as shown, so a ring that leads back to it prints its line but
    // doesn't unfold it again.
    std::unordered_set<XoDbObjectId> shown{id};
    xoutPrintf(L"\n%s", textOf(id));
    showBelow(id, L"  ", shown);
}

void ZelRelationGraph::showBelow(XoDbObjectId id, const std::wstring& indent, std::unordered_set<XoDbObjectId>& shown) {
    ZelRelations relations;
    related(id, relations);
    for (const ZelRelation& relation : relations) {
        xoutPrintf(L"\n%s-> %s (%d)", indent, textOf(relation.id), relation.kind);
        // Each relation gets its line, but an object is unfolded only once. If A refers to B and
        // C, and both refer to D, then D is printed under both and its own relations only under B.
        if (shown.insert(relation.id).second)
            showBelow(relation.id, indent + L"  ", shown);
    }
}

void ZelRelationGraph::dump() {
    dumpWith(&ZelRelationGraph::show);
}
void ZelRelationGraph::dumpEnhanced() {
    dumpWith(&ZelRelationGraph::showEnhanced);
}

void ZelRelationGraph::dumpWith(void (ZelRelationGraph::*showOne)(XoDbObjectId)) {
    bringUpToDate();
    // The loop needs a copy because the functions called in it run queries, which can read newly
    // marked objects and append to m_objects.
    const XoDbObjectIdArray objects = m_objects;
    // Ids that are no subject now, such as parts and forgotten objects, are passed over. Parts
    // appear through their owners.
    for (XoDbObjectId id : objects)
        if (m_owned.contains(id))
            (this->*showOne)(id);
    xoutPrint(L"\n");
}
