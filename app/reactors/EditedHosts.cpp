#include "app/reactors/EditedHosts.h"

#include <map>
#include <optional>
#include <set>

#include "app/documents/CoreDatabaseData.h"
#include "app/subsystems/Blocks.h"
#include "base/anchors/Frames.h"
#include "base/anchors/HostCurve.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/data/Access.h"
#include "base/data/Dictionaries.h"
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

static std::unique_ptr<XoDbEntity> transformedCopy(const XoDbEntity& entity, const XoGeMatrix3d& matrix) {
    std::unique_ptr<XoDbEntity> copy(xoCast<XoDbEntity>(entity.clone()));
    return copy && copy->transformBy(matrix) == Volo::ErrorStatus::Ok ? std::move(copy) : nullptr;
}

// Compares an object with its copy in the edit, to which the placement leads. `change` is that of the copy's frame.
static ZelReshapedHost comparedHost(const XoDbEntity& original, const XoDbEntity& copy, const XoGeMatrix3d& placement,
                                    const XoDbFrameChange& change) {
    ZelReshapedHost host{.id = original.id(),
                         .isReshaped = change.isReshaped,
                         .lengthenedAtStart = change.lengthenedAtStart / placement.scale(),
                         .lengthenedAtEnd = change.lengthenedAtEnd / placement.scale()};
    const std::unique_ptr<XoDbEntity> before = transformedCopy(original, placement),
                                      now = transformedCopy(copy, placement.inverse());
    if (!before || !now)
        return host;
    const auto motionTo = [&](const XoGeMatrix3d& frame) {
        const XoGeMatrix3d inDrawing = frame * Zel::frameOfHost(*before).inverse();
        return Zel::isSameFrame(inDrawing, {}) ? XoGeMatrix3d() : placement.inverse() * inDrawing * placement;
    };
    host.motion = motionTo(Zel::frameOfHost(copy) * change.total.inverse());
    if (change.whenReshaped)
        host.firstMotion = motionTo(*change.whenReshaped);
    host.laterMotion = motionTo(Zel::frameOfHost(copy) * change.ofShape.inverse()) * host.firstMotion.inverse();
    if (change.isConverted)
        host.motionBeforeConversion = motionTo(change.whenConverted);
    host.frameChange = (host.motion * Zel::frameOfHost(original)).inverse() * Zel::frameOfHost(*now);
    return host;
}

namespace {

// The pieces of block references that an edit has exploded, and the paths that led to their originals.
class PiecesOfReferences {
public:
    PiecesOfReferences(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies)
        : m_transaction(transaction), m_frameChanges(transaction.frameChanges()) {
        std::unordered_map<XoDbObjectId, XoDbObjectId> saved = transaction.savedOriginals();
        for (const auto& [copy, path] : transaction.pathsOfPieces()) {
            const XoDbObjectId written = copies.valueOf(copy), piece = written.isNull() ? saved[copy] : written;
            const auto isOlder = [&](XoDbObjectId id) { return id.handle() < piece.handle(); };
            // The path in a damaged drawing could lead in circles.
            if (piece.isNull() || path.isEmpty() || !std::ranges::all_of(path, isOlder))
                continue;
            m_paths.emplace(piece, path);
            noteReshaped(piece, copy);
        }
        for (const auto& [piece, path] : m_paths)
            if (!piece.isErased())
                m_pieces.emplace(originalPath(path), piece);
        for (const auto& [copy, original] : transaction.originalsOfContents())
            noteReshaped(original, copy);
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

    // Returns the frame that the piece has got, within that of its original as the references showed this, but without
    // its motions. They differ if a reference is scaled, or if the object was cut before or after it was exploded.
    // Returns the identity for other objects.
    XoGeMatrix3d change(XoDbObjectId piece) const {
        const auto path = m_paths.find(piece);
        if (path == m_paths.end())
            return {};
        const XoDbObjectIdArray references(path->second.begin(), path->second.end() - 1);
        const XoGeMatrix3d shown = Zel::pathTransform(references, /*withErased=*/true);
        const XoDbOpened<XoDbEntity> original(path->second.back(), OpenMode::ForRead, {.erased = true}),
            content(reshaped(path->second.back()).copy, OpenMode::ForRead, {.erased = true}),
            copy(reshaped(piece).copy, OpenMode::ForRead, {.erased = true});
        XoDbEntity* made = nullptr;
        if (!original || (content ? *content : *original).transformedCopy(shown, made) != Volo::ErrorStatus::Ok)
            return {};
        const std::unique_ptr<XoDbEntity> exploded(made);
        XoGeMatrix3d change =
            Zel::frameOfHost(content ? *content : *original).inverse() * shown.inverse() * Zel::frameOfHost(*exploded);
        if (content)
            change.preMultBy(comparedHost(*original, *content, {}, reshaped(original->id()).change).frameChange);
        if (copy)
            change.postMultBy(
                comparedHost(*exploded, *copy, m_transaction.placement(), reshaped(piece).change).frameChange);
        return change;
    }

private:
    struct Reshaped {
        XoDbObjectId copy;  // in the edit
        XoDbFrameChange change;
    };
    void noteReshaped(XoDbObjectId original, XoDbObjectId copy) {
        if (const auto change = m_frameChanges.find(copy); change != m_frameChanges.end())
            m_reshaped.emplace(original, Reshaped{copy, change->second});
    }
    Reshaped reshaped(XoDbObjectId id) const {
        const auto found = m_reshaped.find(id);
        return found == m_reshaped.end() ? Reshaped() : found->second;
    }

    // Replaces pieces by the paths that led to them before anything was exploded.
    XoDbObjectIdArray originalPath(const XoDbObjectIdArray& path) const {
        XoDbObjectIdArray original;
        for (const XoDbObjectId id : path) {
            const auto piece = m_paths.find(id);
            original.append(piece == m_paths.end() ? XoDbObjectIdArray{id} : originalPath(piece->second));
        }
        return original;
    }

    const XoDbLongTransaction& m_transaction;
    const std::unordered_map<XoDbObjectId, XoDbFrameChange> m_frameChanges;
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> m_paths;  // by the piece
    std::unordered_map<XoDbObjectId, Reshaped> m_reshaped;        // by the piece, or the object in a block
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

// Earlier versions didn't record frames. For these, tells by the shapes whether a curve was cut or converted, but not
// moved.
static std::optional<XoDbFrameChange> guessedChange(const XoDbEntity& original, const XoDbEntity& copy,
                                                    const XoGeMatrix3d& placement) {
    const std::unique_ptr<XoDbEntity> before = transformedCopy(original, placement);
    const auto *former = xoCast<XoDbCurve>(before.get()), *present = xoCast<XoDbCurve>(&copy);
    const auto whole = former ? ZelHostCurve::ofBase(*former) : std::nullopt;
    const auto rest = present ? ZelHostCurve::ofBase(*present) : std::nullopt;
    if (!whole || !rest)
        return std::nullopt;
    const XoGeMatrix3d change = Zel::frameOfHost(*before).inverse() * Zel::frameOfHost(copy);
    const bool isResized = std::abs(whole->length() - rest->length()) > XoGeContext::gTol.equalPoint;
    const bool isReshaped = original.isA() != copy.isA() || (isResized && Zel::isSameFrame(change, {})) ||
                            whole->contains(*rest) || rest->contains(*whole);
    if (!isReshaped)
        return std::nullopt;
    return XoDbFrameChange{.total = change, .ofShape = change, .isReshaped = true};
}

// Adds the curves that were cut off from the hosts.
static void addPieces(const XoDbLongTransaction& transaction,
                      const std::unordered_map<XoDbObjectId, XoDbFrameChange>& changes,
                      std::vector<ZelReshapedHost>& hosts) {
    std::unordered_map<XoDbObjectId, XoDbObjectId> written =
        transaction.savedOriginals();  // undo can have removed them
    for (const XoDbLongTransaction::Member& member : transaction.workSet())
        written.try_emplace(member.id);
    std::unordered_map<XoDbObjectId, ZelReshapedHost*> byId;
    for (ZelReshapedHost& host : hosts)
        byId.try_emplace(host.id, &host);
    for (const auto& [id, original] : written) {
        std::vector<ZelReshapedHost*> wholes;  // the latest first
        for (const XoDbObjectId whole : transaction.wholesOf(id))
            if (const auto host = byId.find(whole); host != byId.end())
                wholes.push_back(host->second);
        if (wholes.empty())
            continue;
        ZelReshapedHost& latest = *wholes.front();
        ZelCutOffPiece piece{.id = original.isNull() ? id : original, .motion = latest.laterMotion};
        const auto change = changes.find(id);
        const XoDbOpened<XoDbEntity> copy(change == changes.end() ? XoDbObjectId() : id),
            former(original.isNull() ? latest.id : original);
        if (copy && former) {
            const ZelReshapedHost compared = comparedHost(*former, *copy, transaction.placement(), change->second);
            piece.motion = compared.laterMotion;
            if (latest.isOnlyWhole && original.isNull())
                latest.firstMotion = compared.firstMotion;
        }
        for (ZelReshapedHost* const whole : wholes)
            whole->pieces.push_back(piece);
    }
    std::erase_if(hosts, [](const ZelReshapedHost& host) { return host.isOnlyWhole && host.pieces.empty(); });
}

// Describes a curve that the check-in erases, or restores if there is a copy.
static ZelReshapedHost wholeCurve(const XoDbEntity& original, const XoDbEntity* copy, const XoGeMatrix3d& placement) {
    ZelReshapedHost host{.id = original.id(), .isOnlyWhole = true};
    if (copy)
        host.laterMotion = comparedHost(original, *copy, placement, {}).laterMotion;
    return host;
}

std::vector<ZelReshapedHost> reshapedHosts(const XoDbLongTransaction& transaction) {
    const std::unordered_map<XoDbObjectId, XoDbFrameChange> changes = transaction.unsavedFrameChanges();
    std::unordered_map<XoDbObjectId, XoDbObjectId> saved = transaction.savedOriginals();
    std::vector<ZelReshapedHost> hosts;
    if (changes.empty() && transaction.recordsAllFrames())
        return hosts;
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.removed = true, .secondary = true})) {
        const auto known = changes.find(member.id);
        const auto written = saved.extract(member.id);
        const bool isUnchanged = known == changes.end() && transaction.recordsAllFrames();
        const XoDbOpened<XoDbEntity> copy(isUnchanged ? XoDbObjectId() : member.id),
            original(written ? written.mapped() : member.origin, OpenMode::ForRead, {.erased = true});
        if (!original || original->id() == member.id)
            continue;
        const XoGeMatrix3d placement = member.isSecondary ? XoGeMatrix3d() : transaction.placement();
        if (member.isRemoved || original->isErased()) {
            if (original->isKindOf(XoDbCurve::desc()))
                hosts.push_back(wholeCurve(*original, member.isRemoved ? nullptr : copy.get(), placement));
        } else if (copy) {
            const std::optional<XoDbFrameChange> change =
                known == changes.end() ? guessedChange(*original, *copy, placement) : std::optional(known->second);
            if (change)
                hosts.push_back(comparedHost(*original, *copy, placement, *change));
        }
    }
    for (const auto& [copy, original] : saved)  // The copy isn't there any more.
        if (original.isKindOf(XoDbCurve::desc()))
            hosts.push_back({.id = original, .isOnlyWhole = true});
    addPieces(transaction, changes, hosts);
    return hosts;
}

static ZelAnchorReactor* anchorReactorOf(XoDbDatabase* drawing) {
    const ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(drawing);
    return data ? data->anchorReactor() : nullptr;
}

void recordFollowers(const XoDbLongTransaction& transaction, const std::vector<ZelReshapedHost>& hosts) {
    std::unordered_set<XoDbObjectId> edited;
    for (const auto& [copy, original] : transaction.savedOriginals())
        edited.insert(original);
    for (const XoDbLongTransaction::Member& member : transaction.workSet({.removed = true, .secondary = true}))
        edited.insert(member.origin);
    for (const ZelReshapedHost& host : hosts)
        if (ZelAnchorReactor* const reactor = anchorReactorOf(host.id.database());
            reactor && (host.isReshaped || host.isOnlyWhole))
            recordFollowers(*reactor, host, edited);
}

void forgetFollowers(const std::vector<ZelReshapedHost>& hosts) {
    if (ZelAnchorReactor* const reactor = hosts.empty() ? nullptr : anchorReactorOf(hosts.front().id.database()))
        forgetFollowers(*reactor);
}

static std::unordered_set<XoDbObjectId> writtenIn(const XoDbIdMapping& copies) {
    std::unordered_set<XoDbObjectId> written;
    for (const XoDbIdPair& pair : copies)
        written.insert(pair.value);
    return written;
}

void placeFollowers(std::vector<ZelReshapedHost>& hosts, const XoDbIdMapping& copies) {
    for (ZelReshapedHost& host : hosts)
        for (ZelCutOffPiece& piece : host.pieces)
            if (const XoDbObjectId written = copies.valueOf(piece.id); !written.isNull())
                piece.id = written;
    if (ZelAnchorReactor* const reactor = anchorReactorOf(copies.destinationDatabase()); reactor && !hosts.empty())
        placeFollowers(*reactor, hosts, writtenIn(copies));
}

void keepAnchoredInPlace(const std::vector<ZelReshapedHost>& hosts, const XoDbIdMapping& copies,
                         XoDbDatabase* drawing) {
    const std::unordered_set<XoDbObjectId> written = writtenIn(copies);
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(drawing);
    for (const ZelReshapedHost& host : graph ? hosts : std::vector<ZelReshapedHost>()) {
        XoDbObjectIdArray followers;
        if (!host.isOnlyWhole)
            graph->referringTo(host.id, followers);
        for (const XoDbObjectId id : followers) {
            const XoDbOpened<ZelDbAnchorableEntity> follower(written.contains(id) ? XoDbObjectId() : id);
            const XoDbOpened<ZelDbPathAnchor> anchor(follower ? follower->anchorId() : XoDbObjectId(),
                                                     OpenMode::ForWrite);
            const ZelObjectEntry entry = anchor ? anchor->hostObject() : ZelObjectEntry();
            if (entry.id == host.id)
                anchor->replaceHost(entry, host.frameChange);
        }
    }
    // The edit has recorded all cuts, so any other new shape comes from a motion, such as a stretch.
    for (const XoDbObjectId id : Zel::objectsOfClass(drawing, ZelDbPathAnchor::desc())) {
        const XoDbOpened<ZelDbPathAnchor> anchor(id);
        if (anchor && !anchor->knowsHostShape() && anchor->upgradeOpen() == Volo::ErrorStatus::Ok)
            anchor->hostReshaped();
    }
}

void followSavedHosts(XoDbDatabase& drawing) {
    ZelDatabaseDataZelCore* const data = ZelDatabaseDataZelCore::of(&drawing);
    const Zel::Unrecorded unrecorded(&drawing);
    for (const XoDbObjectId edit : data ? xodbLongTransactions(drawing) : XoDbObjectIdArray())
        if (const auto saved = data->savedReshapedHosts.extract(edit); saved)
            keepAnchoredInPlace(saved.mapped(), {}, &drawing);
}
