/*
 * Keeps anchors, property set holders and sections attached to the right objects while a reference
 * is edited through working copies. At check-out, followers are added to the edited objects, and
 * stored paths that lead through a reference to an original get a working path to its copy. At the
 * end of the edit the working paths are cleared and the stored paths are rebuilt to lead to the
 * originals or to what was written for them. Objects copied into the reference get paths relative
 * to it, and sections take in the pieces of references that were replaced. Nearly all of this is
 * done on flat lists of steps.
 */
#include "app/reactors/EditedHosts.h"

#include <unordered_map>
#include <unordered_set>

#include "app/documents/CoreDatabaseData.h"
#include "app/subsystems/Blocks.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/FollowingOrder.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"

using XoDb::OpenMode;

namespace {

using Counterparts = std::unordered_map<XoDbObjectId, XoDbObjectId>;

// The references of a path, outermost first, and then the object.
XoDbObjectIdArray stepsOf(const ZelStoredPath& path) {
    const std::optional<ZelObjectEntry> entry = path.resolve();
    XoDbObjectIdArray steps = entry ? entry->path : XoDbObjectIdArray();
    if (entry)
        steps.append(entry->id);
    return steps;
}

// Needs at least one step, since the last one becomes the object.
ZelStoredPath pathOf(XoDbObjectIdArray steps) {
    const XoDbObjectId object = steps.back();
    steps.pop_back();
    return {steps, object};
}

void replaceKnown(XoDbObjectIdArray& steps, const Counterparts& counterparts) {
    for (XoDbObjectId& step : steps)
        if (const auto counterpart = counterparts.find(step); counterpart != counterparts.end())
            step = counterpart->second;
}

// Returns how many steps come before the first object that the edit has copied.
size_t referencesBefore(const XoDbObjectIdArray& steps, const Counterparts& copies) {
    // The result equals the number of steps if none was copied. For R, B, E with B copied it is 1.
    const auto isCopied = [&](XoDbObjectId step) { return copies.contains(step); };
    return static_cast<size_t>(std::ranges::find_if(steps, isCopied) - steps.begin());
}

// Returns the anchor of an entity, or the object itself.
XoDbObjectId ownerOfPath(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    return entity ? entity->anchorId() : id;
}

XoDbObjectId blockOf(XoDbObjectId entity) {
    const XoDbOpened<XoDbEntity> opened(entity);
    return opened ? opened->ownerId() : XoDbObjectId();
}

}  // namespace

// --- Check-out ---

void appendFollowers(const XoDbLongTransaction& transaction, XoDbObjectIdArray& ids) {
    // Without a graph the loop doesn't run and `ids` stays as it was.
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(transaction.originBlock().database());
    std::unordered_set<XoDbObjectId> known(ids.begin(), ids.end());
    for (size_t i = 0; graph && i < ids.size(); ++i)  // the loop appends followers of followers
        for (const XoDbObjectId id : Zel::directFollowers(ids[i], *graph))
            if (blockOf(id) == transaction.originBlock() && known.insert(id).second)
                ids.append(id);
}

void leadToWorkingCopies(const XoDbLongTransaction& transaction) {
    Counterparts copies;
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.secondary = true}))
        if (member.origin != member.id)
            copies.emplace(member.origin, member.id);
    XoDbDatabase* const drawing = transaction.destinationBlock().database();
    // Holders are collected from the whole drawing, entities only if they directly follow a copied
    // original.
    XoDbObjectIdArray users = Zel::objectsOfClass(drawing, ZelDbPropertySetHolder::desc());
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing))
        for (const auto& [original, copy] : copies)
            users.append(Zel::directFollowers(original, *graph));
    // The set removes duplicates, as an entity can follow several originals.
    for (const XoDbObjectId id : std::unordered_set<XoDbObjectId>(users.begin(), users.end())) {
        const XoDbOpened<ZelDbObject> object(ownerOfPath(id));
        auto* const owner = dynamic_cast<ZelStoredPathOwner*>(object.get());
        XoDbObjectIdArray steps = owner ? stepsOf(owner->storedPath()) : XoDbObjectIdArray();
        const size_t references = referencesBefore(steps, copies);
        // With 0 the path starts at a copied object and passes through no reference; with all
        // steps counted, it meets no copied object. Only paths that need a change are opened for
        // writing.
        if (references == 0 || references == steps.size() || object->upgradeOpen() != Volo::ErrorStatus::Ok)
            continue;
        // Must be determined before the leading steps are erased. It holds only for a path that
        // enters directly through the edited reference, not through an outer one.
        const bool follows = references == 1 && steps.front() == transaction.throughReference();
        // If B and E have the copies B' and E', the stored path R, B, E gives the working path B',
        // E'. The stored path itself stays, and leadToOriginals() takes the leading references
        // from it.
        steps.erase(steps.begin(), steps.begin() + static_cast<ptrdiff_t>(references));
        replaceKnown(steps, copies);
        owner->setWorkingPath(pathOf(steps), follows);
    }
}

// --- The end of an edit ---

void leadToOriginals(const XoDbLongTransaction& transaction, const XoDbIdMapping& written) {
    // What a copy leads to is decided in rising priority: its origin, an original saved earlier,
    // and what this check-in has written. emplace() keeps an existing entry, while the assignment
    // below replaces it.
    Counterparts originals = transaction.savedOriginals(), copies;
    // Removed members are included, so that paths to copies that are no longer in the work set are
    // led back too.
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.removed = true, .secondary = true})) {
        originals.emplace(member.id, member.origin);
        copies.emplace(member.origin, member.id);
    }
    for (const XoDbIdPair& pair : written)
        originals[pair.key] = pair.value;
    XoDbDatabase* const drawing = transaction.destinationBlock().database();
    XoDbObjectIdArray owners = Zel::objectsOfClass(drawing, ZelDbPathAnchor::desc());
    owners.append(Zel::objectsOfClass(drawing, ZelDbPropertySetHolder::desc()));
    for (const XoDbObjectId id : owners) {
        XoDbOpened<ZelDbObject> object(id);
        auto* const owner = dynamic_cast<ZelStoredPathOwner*>(object.get());
        const bool wasLed = owner && !owner->workingPath().isEmpty();
        // A path anchor made during the edit has no working path but can still stand on a copy, so
        // it is handled too.
        const bool isOnCopy = wasLed || xoCast<ZelDbPathAnchor>(object.get());  // Other data belongs to the copies.
        XoDbObjectIdArray present = isOnCopy ? stepsOf(owner->presentPath()) : XoDbObjectIdArray();
        if (present.isEmpty() || !originals.contains(present.front()) || object->upgradeOpen() != Volo::ErrorStatus::Ok)
            continue;
        // For an anchor that was never led, the path begins with the edited reference. Otherwise
        // the references before the first copied object are kept: X, R, E gives X, R.
        XoDbObjectIdArray steps{transaction.throughReference()};
        if (wasLed) {
            steps = stepsOf(owner->storedPath());
            steps.resize(referencesBefore(steps, copies));
        }
        // With X, R kept and E' as the present object, this gives E, and the stored path becomes
        // X, R, E.
        replaceKnown(present, originals);
        // Cleared even if the object is erased, as the copy must not be used after the edit.
        owner->setWorkingPath({}, false);
        if (!present.front().isErased()) {  // Otherwise the stored path can still lead to the object as it was before.
            steps.append(present);
            owner->setStoredPath(pathOf(steps));
        }
        const XoDbObjectId follower = object->ownerId();
        // Closed before its owner is updated, because that update works from the anchor. If the
        // owner isn't an anchorable entity, nothing is moved.
        object.close();
        if (const XoDbOpened<ZelDbAnchorableEntity> entity(follower, OpenMode::ForWrite, {.onLockedLayer = true});
            entity)
            entity->updateFromAnchor();  // Moves it back with an unchanged host.
    }
}

// Rewrites all copied paths first and settles the entities afterwards, since settling relies on
// the corrected paths.
void anchorWithinReference(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    for (const XoDbIdPair& pair : copies) {
        const XoDbOpened<ZelDbPathAnchor> original(pair.isCloned ? pair.key : XoDbObjectId());
        XoDbObjectIdArray steps = original ? stepsOf(original->presentPath()) : XoDbObjectIdArray();
        if (steps.isEmpty())
            continue;
        // Inside the reference a path no longer passes through it: R, E becomes E. If R is the
        // only step it stays, because a path needs an object.
        if (steps.size() > 1 && steps.front() == transaction.throughReference())
            steps.erase(steps.begin());
        // Hosts copied by the same check-in are replaced by their copies; others keep their id.
        for (XoDbObjectId& step : steps)
            if (const XoDbObjectId copy = copies.valueOf(step); !copy.isNull())
                step = copy;
        const XoDbOpened<ZelDbPathAnchor> copy(pair.value, OpenMode::ForWrite);
        // A host that is still in another drawing than the anchor can't be stored, so the anchor
        // is then left unchanged.
        if (copy && steps.front().database() == copy->database()) {
            copy->setWorkingPath({}, false);
            copy->setStoredPath(pathOf(steps));
        }
    }
    for (const XoDbIdPair& pair : copies)
        if (const XoDbOpened<ZelDbAnchorableEntity> entity(pair.isCloned ? pair.value : XoDbObjectId());
            entity && entity->ownerId() == transaction.originBlock())
            Zel::settleAnchor(entity->anchorId());
    // An anchor that was copied describes the place of its entity already. It must not be determined from that place
    // once more, since another node of the host can be near it now.
    const ZelDatabaseDataZelCore* const drawing = ZelDatabaseDataZelCore::of(copies.destinationDatabase());
    if (drawing && drawing->anchorReactor())
        anchorIds(*drawing->anchorReactor(), ZelAnchorList::UpdateQueue)->clear();
}

// The sections keep the erased reference in their lists, since undo and another check-in can restore it.
void showPiecesInSections(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(transaction.originBlock().database());
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> pieces;  // by the block reference that they replace
    for (const XoDbIdPair& pair : copies) {
        const XoDbObjectId whole = pair.isCloned ? transaction.placeTakenBy(pair.key) : XoDbObjectId();
        // Considers only objects that came in place of a block reference which is now erased.
        // Copies of originals aren't such pieces.
        if (!whole.isErased() || !whole.isKindOf(XoDbBlockReference::desc()) || transaction.isCopy(pair.key))
            continue;
        if (const XoDbOpened<XoDbEntity> piece(pair.value); piece && piece->ownerId() == transaction.originBlock())
            pieces[whole].append(pair.value);
    }
    // Collected per section first, so that a section showing several replaced references is
    // written once.
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> added;  // by the section
    for (const auto& [whole, parts] : pieces) {
        XoDbObjectIdArray users;
        if (graph)
            graph->referringTo(whole, users);
        for (const XoDbObjectId id : users)
            if (id.isKindOf(ZelDbSectionSource::desc()))
                added[id].append(parts);
    }
    for (const auto& [id, parts] : added)
        if (const XoDbOpened<ZelDbSectionSource> section(id, OpenMode::ForWrite, {.onLockedLayer = true}); section) {
            XoDbObjectIdArray shown = section->includedObjects();
            // If A, W was shown and W was replaced by P and Q, the list becomes A, W, P, Q.
            shown.append(parts);
            section->setIncludedObjects(shown);
        }
}
