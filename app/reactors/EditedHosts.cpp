#include "app/reactors/EditedHosts.h"

#include <map>
#include <optional>
#include <set>
#include <unordered_set>

#include "app/documents/CoreDatabaseData.h"
#include "app/subsystems/Blocks.h"
#include "base/anchors/Frames.h"
#include "base/anchors/HostCurve.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/data/Access.h"
#include "base/entity/AnchorableEntity.h"
#include "base/properties/PathSets.h"
#include "base/relations/RelationGraph.h"
#include "base/sections/SectionSource.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"

using XoDb::OpenMode;

// Makes an anchor that leads to the copy, or through it, lead to the original in the edited reference.
static void leadToOriginal(ZelDbPathAnchor& anchor, XoDbObjectId copy, XoDbObjectId original, XoDbObjectId reference) {
    const ZelObjectEntry host = anchor.hostObject();
    XoDbObjectIdArray path{reference};
    if (host.path.isEmpty() && host.id == copy) {
        anchor.setHostObjectPath(original, path);
    } else if (!host.path.isEmpty() && host.path.front() == copy) {
        path.append(original);
        path.insert(path.end(), host.path.begin() + 1, host.path.end());
        anchor.setHostObjectPath(host.id, path);
    }
}

void anchorToOriginals(const XoDbLongTransaction& transaction) {
    const XoDbObjectId reference = transaction.throughReference();
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(transaction.destinationBlock().database());
    if (!graph || reference.isErased())
        return;
    std::unordered_map<XoDbObjectId, XoDbObjectId> originals = transaction.savedOriginals();
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.removed = true}))
        originals.emplace(member.id, member.origin);
    for (const auto& [copy, original] : originals) {
        if (original.isErased() || original == copy)
            continue;
        XoDbObjectIdArray followers;
        graph->referringTo(copy, followers);
        for (const XoDbObjectId id : followers) {
            const XoDbOpened<ZelDbAnchorableEntity> follower(id);
            const XoDbObjectId anchorId = follower ? follower->anchorId() : XoDbObjectId();
            if (const XoDbOpened<ZelDbPathAnchor> anchor(anchorId, OpenMode::ForWrite); anchor)
                leadToOriginal(*anchor, copy, original, reference);
            Zel::settleAnchor(anchorId);
        }
    }
}

// Returns the part of the path that is left from the origin block on, or nullopt if the path doesn't lead through a
// reference to this block.
static std::optional<XoDbObjectIdArray> pathWithin(XoDbObjectId originBlock, const ZelObjectEntry& host) {
    for (auto id = host.path.begin(); id != host.path.end(); ++id) {
        const XoDbOpened<XoDbBlockReference> reference(*id);
        const XoDbOpened<XoDbBlockTableRecord> block(reference ? reference->blockTableRecord() : XoDbObjectId());
        const XoDbDatabase* const file = block ? block->referenceDatabase() : nullptr;
        if (block && (block->id() == originBlock || (file && file == originBlock.database())))
            return XoDbObjectIdArray(std::next(id), host.path.end());
    }
    return std::nullopt;
}

void anchorWithinReference(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
    for (const XoDbIdPair& pair : copies) {
        if (!pair.isCloned || !pair.key.isKindOf(ZelDbPathAnchor::desc()))
            continue;
        const XoDbOpened<ZelDbPathAnchor> original(pair.key);
        const ZelObjectEntry host = original ? original->hostObject() : ZelObjectEntry();
        const std::optional<XoDbObjectIdArray> path = pathWithin(transaction.originBlock(), host);
        if (!path || host.id.isErased())
            continue;
        if (const XoDbOpened<ZelDbPathAnchor> copy(pair.value, OpenMode::ForWrite); copy)
            copy->setHostObjectPath(host.id, *path);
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
        if (!whole.isErased() || !whole.isKindOf(XoDbBlockReference::desc()) || transaction.isCopy(pair.key))
            continue;
        if (const XoDbOpened<XoDbEntity> piece(pair.value); piece && piece->ownerId() == transaction.originBlock())
            pieces[whole].append(pair.value);
    }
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
            shown.append(parts);
            section->setIncludedObjects(shown);
        }
}

namespace {

// The pieces of block references that an edit has exploded, and the paths that led to their originals.
class PiecesOfReferences {
public:
    PiecesOfReferences(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies) {
        std::unordered_map<XoDbObjectId, XoDbObjectId> saved = transaction.savedOriginals();
        for (const auto& [copy, path] : transaction.pathsOfPieces()) {
            const XoDbObjectId written = copies.valueOf(copy), piece = written.isNull() ? saved[copy] : written;
            const auto isOlder = [&](XoDbObjectId id) { return id.handle() < piece.handle(); };
            // The path in a damaged drawing could lead in circles.
            if (!piece.isNull() && !path.isEmpty() && std::ranges::all_of(path, isOlder))
                m_paths.emplace(piece, path);
        }
        for (const auto& [piece, path] : m_paths)
            if (!piece.isErased())
                m_pieces.emplace(originalPath(path), piece);
    }

    // Returns the objects through which anchors can lead that have to lead elsewhere now.
    std::set<XoDbObjectId> formerHosts() const {
        std::set<XoDbObjectId> hosts;
        for (const auto& [piece, path] : m_paths)
            hosts.insert({piece, path.front()});
        return hosts;
    }

    // Returns what an object is now, after references were exploded, or put back by undo since an earlier check-in.
    ZelObjectEntry present(const ZelObjectEntry& host) const {
        XoDbObjectIdArray former = host.path, path;
        former.append(host.id);
        former = originalPath(former);
        for (auto at = former.begin(); at != former.end();) {
            auto end = former.end();
            auto piece = m_pieces.find({at, end});
            while (piece == m_pieces.end() && end - at > 1)
                piece = m_pieces.find({at, --end});
            path.append(piece == m_pieces.end() ? *at : piece->second);
            at = end;
        }
        const XoDbObjectId id = path.back();
        path.pop_back();
        return {id, path};
    }

    // Returns the frame that exploding gave the piece, within that of its original as the references showed this. They
    // differ if a reference is scaled. Returns the identity for other objects.
    XoGeMatrix3d change(XoDbObjectId piece) const {
        const auto path = m_paths.find(piece);
        if (path == m_paths.end())
            return {};
        const XoDbObjectIdArray references(path->second.begin(), path->second.end() - 1);
        const XoGeMatrix3d shown = Zel::pathTransform(references, /*withErased=*/true);
        const XoDbOpened<XoDbEntity> original(path->second.back(), OpenMode::ForRead, {.erased = true});
        XoDbEntity* copy = nullptr;
        if (!original || original->transformedCopy(shown, copy) != Volo::ErrorStatus::Ok)
            return {};
        const std::unique_ptr<XoDbEntity> exploded(copy);
        return (shown * Zel::frameOfHost(*original)).inverse() * Zel::frameOfHost(*exploded);
    }

private:
    // Replaces pieces by the paths that led to them before anything was exploded.
    XoDbObjectIdArray originalPath(const XoDbObjectIdArray& path) const {
        XoDbObjectIdArray original;
        for (const XoDbObjectId id : path) {
            const auto piece = m_paths.find(id);
            original.append(piece == m_paths.end() ? XoDbObjectIdArray{id} : originalPath(piece->second));
        }
        return original;
    }

    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> m_paths;  // by the piece
    std::map<XoDbObjectIdArray, XoDbObjectId> m_pieces;           // by the original path, without erased pieces
};

}  // namespace

// The sets that a reference has for an object in it now belong to the piece.
static void moveSetsToPieces(const PiecesOfReferences& pieces, XoDbDatabase* drawing) {
    for (const XoDbObjectId id : Zel::objectsOfClass(drawing, ZelDbPropertySetHolder::desc())) {
        const XoDbOpened<ZelDbPropertySetHolder> holder(id);
        const std::optional<ZelObjectEntry> former = holder ? holder->storedPath().resolve() : std::nullopt;
        const ZelObjectEntry place = former ? pieces.present(*former) : ZelObjectEntry();
        const bool isInReference = !place.path.isEmpty() && place.path.front() == holder->storedPath().outermost();
        if (isInReference && place != *former && place.isPresent() && holder->upgradeOpen() == Volo::ErrorStatus::Ok)
            holder->setStoredPath({place.path, place.id});
    }
}

void anchorToPieces(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies, XoDbDatabase* drawing) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing);
    const PiecesOfReferences pieces(transaction, copies);
    if (graph && !pieces.formerHosts().empty())
        moveSetsToPieces(pieces, drawing);
    XoDbObjectIdArray followers;
    for (const XoDbObjectId id : graph ? pieces.formerHosts() : std::set<XoDbObjectId>())
        graph->referringTo(id, followers);
    for (const XoDbObjectId id : std::set<XoDbObjectId>(followers.begin(), followers.end())) {
        const XoDbOpened<ZelDbAnchorableEntity> follower(id);
        const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId(), OpenMode::ForWrite);
        const ZelObjectEntry former = anchor ? anchor->hostObject() : ZelObjectEntry();
        const ZelObjectEntry host = pieces.present(former);
        if (host != former && host.isPresent())
            anchor->replaceHost(host, pieces.change(former.id).inverse() * pieces.change(host.id));
    }
}

namespace {

bool haveSameSizes(const XoDbCurve& one, const XoDbCurve& other) {
    const auto areSame = [](double a, double b) { return std::abs(a - b) <= 1e-9 * std::max(std::abs(a), 1.0); };
    double length = 0, otherLength = 0, area = 0, otherArea = 0;  // lines have no area
    one.length(length);
    other.length(otherLength);
    one.area(area);
    other.area(otherArea);
    return areSame(length, otherLength) && areSame(std::abs(area), std::abs(otherArea));
}

// Returns whether the plain object was cut, extended or merged, but not moved. Its frame doesn't show whether a curve
// was turned or mirrored about its start, but this leaves the sizes as they were.
bool isOnlyReshaped(const XoDbEntity& before, const XoDbEntity& now) {
    const auto *first = xoCast<XoDbCurve>(&before), *second = xoCast<XoDbCurve>(&now);
    const auto a = first ? ZelHostCurve::ofBase(*first) : std::nullopt;
    const auto b = second ? ZelHostCurve::ofBase(*second) : std::nullopt;
    if (a && b && (a->contains(*b) || b->contains(*a)))
        return true;
    return !(a && b && haveSameSizes(*first, *second)) &&
           Zel::isSameFrame(Zel::frameOfHost(before), Zel::frameOfHost(now));
}

// Returns whether the object has only got another shape or class.
bool staysInPlace(const XoDbLongTransaction::Member& member, const XoGeMatrix3d& placement) {
    const XoDbOpened<XoDbEntity> copy(member.id), original(member.origin);
    if (!copy || !original || copy->isKindOf(XoDbBlockReference::desc()))
        return false;
    if (copy->isA() != original->isA())
        return true;
    const std::unique_ptr<XoDbEntity> before(xoCast<XoDbEntity>(original->clone()));
    return before && before->transformBy(placement) == Volo::ErrorStatus::Ok &&
           (copy->isKindOf(ZelDbEntity::desc()) ? Zel::isSameFrame(Zel::frameOfHost(*before), Zel::frameOfHost(*copy))
                                                : isOnlyReshaped(*before, *copy));
}

}  // namespace

static bool hasFollowers(XoDbObjectId host, XoDbDatabase* drawing) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing);
    XoDbObjectIdArray followers;
    if (graph)
        graph->referringTo(host, followers);
    return !followers.isEmpty();
}

XoDbObjectIdArray hostsThatStay(const XoDbLongTransaction& transaction) {
    XoDbObjectIdArray hosts;
    for (const XoDbLongTransaction::Member& member : transaction.workSet())
        if (hasFollowers(member.origin, transaction.originBlock().database()) ||
            hasFollowers(member.origin, transaction.destinationBlock().database()))
            if (staysInPlace(member, transaction.placement()))
                hosts.append(member.origin);
    return hosts;
}

static ZelAnchorReactor* anchorReactorOf(XoDbDatabase* drawing) {
    const ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(drawing);
    return data ? data->anchorReactor() : nullptr;
}

void recordFollowers(const XoDbLongTransaction& transaction, const XoDbObjectIdArray& hosts) {
    std::unordered_set<XoDbObjectId> edited;
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.removed = true}))
        edited.insert(member.origin);
    if (ZelAnchorReactor* const reactor = anchorReactorOf(transaction.originBlock().database()))
        recordFollowers(*reactor, hosts, edited);
}

void keepFollowersInPlace(XoDbDatabase* origin) {
    if (ZelAnchorReactor* const reactor = anchorReactorOf(origin))
        keepFollowersInPlace(*reactor);
}

void keepAnchoredInPlace(const XoDbObjectIdArray& hosts, XoDbDatabase* drawing) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing);
    for (const XoDbObjectId host : graph ? hosts : XoDbObjectIdArray()) {
        XoDbObjectIdArray followers;
        graph->referringTo(host, followers);
        for (const XoDbObjectId id : followers)
            if (const XoDbOpened<ZelDbAnchorableEntity> follower(id); follower)
                Zel::settleAnchor(follower->anchorId());
    }
}
