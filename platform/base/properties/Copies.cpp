// The host's event for a copy has no result. If a step fails here, that one object stays as the host copied it.
#include "base/properties/Copies.h"

#include "base/anchors/TagAnchor.h"
#include "base/entity/DbEntity.h"
#include "base/properties/ArrivedSets.h"
#include "base/properties/JoinedDefinitions.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/TagLooks.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// `listOf` returns a pointer to a list of the object, and `setList` is the member function that replaces it.
template <class Object, class ListOf, class SetList>
void matchClassifications(const XoDbIdPair& pair, ListOf listOf, SetList setList) {
    // An original of another type does not open and is passed over, so callers can try several
    // types. It stays open to the end, because list points into it.
    const XoDbOpened<Object> original(pair.key);
    const ZelClassificationArray* const list = original ? std::invoke(listOf, *original) : nullptr;
    if (!list)
        return;
    if (const XoDbOpened<Object> copy(pair.value, OpenMode::ForWrite, {.onLockedLayer = true}); copy)
        std::invoke(setList, *copy, Zel::counterparts(*list, copy->database()));
}

void matchClassifications(const XoDbIdPair& pair) {
    matchClassifications<ZelDbEntity>(pair, &ZelDbEntity::classifications, &ZelDbEntity::setClassifications);
    matchClassifications<ZelDbStyle>(pair, &ZelDbStyle::classifications, &ZelDbStyle::setClassifications);
    // The filter comes as a smart pointer, so the lambda passes on the plain one. A definition
    // without a filter gives null and is left alone.
    matchClassifications<ZelDbPropertySetDef>(
        pair, [](const ZelDbPropertySetDef& definition) { return definition.classificationFilter().get(); },
        &ZelDbPropertySetDef::setClassificationFilter);
}

// Searches the whole drawing and not just the copies, since paths that were there before the bind
// can lead to bound objects too.
void adoptBoundObjects(const XoDbIdMapping& mapping) {
    std::vector<std::pair<XoDbObjectId, ZelStoredPath>> adopted;  // stored last, because holders add objects
    mapping.destinationDatabase()->forEachObject(ZelDbObject::desc(), [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbObject> object(id);
        const auto* const owner = dynamic_cast<const ZelStoredPathOwner*>(object.get());
        ZelStoredPath path = owner ? owner->storedPath() : ZelStoredPath();
        // This changes only the local path. The object keeps its old one until the last loop.
        if (path.adoptBoundObjects(mapping))
            adopted.emplace_back(id, std::move(path));
    });
    // Must come before the new paths are stored: resolveOriginals starts from the path that the
    // anchor still has, and finds the object that the tag showed before the bind.
    for (const auto& [id, path] : adopted)
        if (const XoDbOpened<ZelDbTagAnchor> anchor(id); anchor)
            if (const std::optional<ZelObjectEntry> object = anchor->storedPath().resolveOriginals(mapping); object)
                Zel::keepLooksOf(anchor->ownerId(), *object);
    // Only objects that passed the cast to ZelStoredPathOwner above are listed, so the cast by
    // reference holds.
    for (const auto& [id, path] : adopted)
        if (const XoDbOpened<ZelDbObject> object(id, OpenMode::ForWrite); object)
            dynamic_cast<ZelStoredPathOwner&>(*object).setStoredPath(path);
}

}  // namespace

void Zel::mendCopiedPropertyData(const XoDbIdMapping& mapping) {
    const bool isBetweenDrawings = mapping.originDatabase() != mapping.destinationDatabase();
    for (const XoDbIdPair& pair : mapping) {
        if (!pair.isCloned)
            continue;
        // Holders enter the container after a copy within one drawing too, whereas classifications
        // need matching only if the copy is in another drawing than its original.
        if (const XoDbOpened<ZelDbPropertySetHolder> holder(pair.value); holder)
            holder->enterIntoContainer();
        else if (isBetweenDrawings)
            matchClassifications(pair);
    }
    if (isBetweenDrawings) {
        // This can move sets to another definition and change the tags that show them, so the
        // looks of the tags are dealt with afterwards.
        ZelArrivedSets(mapping).settle();
        Zel::keepLooksOfCopiedTags(mapping);
    }
    if (mapping.context() == XoDbIdMapping::kXrefBind || mapping.context() == XoDbIdMapping::kXrefInsert)
        adoptBoundObjects(mapping);
}
