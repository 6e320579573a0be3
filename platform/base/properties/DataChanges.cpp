/*
 * Finds the objects that are affected when a record with property data changes. The class of the
 * record decides the way: a set leads to the object that has it, a definition or data format to
 * what refers to it in the relation graph, and a block reference to the object that it tags. Other
 * records give an empty list.
 */
#include "base/properties/DataChanges.h"

#include "base/blocks/MvBlockRef.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataFormat.h"
#include "base/properties/Tags.h"
#include "base/relations/RelationGraph.h"
#include "host/db/Opened.h"

namespace {

XoDbObjectIdArray usersOf(XoDbObjectId record, ZelRelationGraph& graph) {
    XoDbObjectIdArray users;
    graph.referringTo(record, users);
    return users;
}

XoDbObjectIdArray objectsWithSet(XoDbObjectId setId, ZelRelationGraph& graph) {
    // Erased sets and holders are opened too, so that a deletion still leads to the object that
    // had the data.
    const XoDbOpened<ZelDbPropertySet> set(setId, XoDb::OpenMode::ForRead, {.erased = true});
    const XoDbObjectId owner = set ? set->ownerObjectId() : XoDbObjectId();
    if (const XoDbOpened<ZelDbPropertySetHolder> holder(owner, XoDb::OpenMode::ForRead, {.erased = true}); holder) {
        const std::optional<ZelObjectEntry> place = holder->storedPath().resolve();
        return place ? XoDbObjectIdArray{place->id} : XoDbObjectIdArray();
    }
    const XoRxClass* const ownerClass = owner.runtimeClass();
    if (!ownerClass)
        return {};
    // A set on a style affects the users of the style, and a set on another object just that
    // object.
    return ownerClass->isDerivedFrom(ZelDbStyle::desc()) ? usersOf(owner, graph) : XoDbObjectIdArray{owner};
}

}  // namespace

XoDbObjectIdArray Zel::objectsAffectedByData(XoDbObjectId changed, ZelRelationGraph& graph) {
    const XoRxClass* const changedClass = changed.runtimeClass();
    if (changedClass == ZelDbPropertySet::desc())
        return objectsWithSet(changed, graph);
    if (changedClass == ZelDbPropertySetDef::desc() || changedClass == ZelDbScheduleDataFormat::desc())
        return usersOf(changed, graph);
    if (const auto object = changedClass == ZelDbMvBlockRef::desc() ? taggedObject(changed) : std::nullopt)
        return {object->id};
    return {};
}
