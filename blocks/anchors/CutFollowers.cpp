#include "blocks/anchors/CutFollowers.h"

#include "base/anchors/CurveAnchor.h"
#include "base/anchors/Frames.h"
#include "base/anchors/NodeAnchor.h"
#include "base/anchors/TagAnchor.h"
#include "base/entity/EntRef.h"
#include "base/relations/FollowingOrder.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "blocks/anchors/AnchorTexts.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

ZelRelations followersOf(XoDbObjectId curve) {
    ZelRelations followers;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(curve.database()))
        graph->relatedTo(curve, followers);
    std::erase_if(followers, [](const ZelRelation& relation) {
        return relation.kind != ZelRelationKind::AnchorHost && relation.kind != ZelRelationKind::Dependence &&
               relation.kind != ZelRelationKind::SectionSource;
    });
    return followers;
}

bool isAnchoredTo(const ZelDbAnchorableEntity& entity, XoDbObjectId host) {
    const ZelOpenedAnchor anchor(entity);
    return anchor && anchor->hostId() == host;
}

void keepAlongCurve(const ZelDbAnchorableEntity& entity) {
    const ZelOpenedAnchor<ZelDbCurveAnchor> anchor(entity, OpenMode::ForWrite);
    if (const auto curve = anchor ? anchor->hostCurve() : std::nullopt; curve)
        anchor->takeExactPlaceOf(entity, *curve);
}

using States = std::vector<std::pair<XoDbObjectId, XoDbImagePtr>>;

// Puts the reshaped objects where they were before the motions. Returns their present states.
States moveBack(const std::vector<ZelReshapedHost>& hosts) {
    States states;
    for (const ZelReshapedHost& host : hosts) {
        const bool wasMoved = host.isReshaped && !Zel::isSameFrame(host.laterMotion, {});
        const XoDbOpened<XoDbEntity> entity(wasMoved ? host.id : XoDbObjectId(), OpenMode::ForWrite,
                                            {.onLockedLayer = true});
        if (!entity)
            continue;
        states.emplace_back(host.id, xodbImageOf(*entity, XoDbDwgFiler::kUndoFiler));
        entity->transformBy(host.laterMotion.inverse());
    }
    return states;
}

void restore(const States& states) {
    for (const auto& [id, state] : states)
        if (const XoDbOpened<XoDbEntity> entity(id, OpenMode::ForWrite, {.onLockedLayer = true}); entity)
            xodbReadImage(*entity, *state, XoDbDwgFiler::kUndoFiler);
}

// What lies along a curve keeps its distance from the end that was not moved. If the curve was also cut, the distance
// was determined on what is left of it, from where it begins without the stretches.
void followStretches(const ZelReshapedHost& host, const std::unordered_set<XoDbObjectId>& placed) {
    if (host.lengthenedAtStart == 0 && host.lengthenedAtEnd == 0)
        return;
    for (const ZelRelation& follower : followersOf(host.id)) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(placed.contains(follower.id) ? XoDbObjectId() : follower.id);
        if (!entity || !isAnchoredTo(*entity, host.id))
            continue;
        const ZelOpenedAnchor<ZelDbCurveAnchor> anchor(*entity, OpenMode::ForWrite);
        if (!anchor)
            continue;
        ZelDbCurveAnchor::PositionAlong position = anchor->positionAlongCurve();
        if (position.referenceEnd == ZelDbCurveAnchor::kNeitherEnd)
            continue;
        const bool isFromStart = position.referenceEnd == ZelDbCurveAnchor::kStart || host.isReshaped;
        position.distance += isFromStart ? host.lengthenedAtStart : -host.lengthenedAtEnd;
        anchor->setPositionAlongCurve(position);
    }
}

// The first piece can start elsewhere and in another direction than the whole curve. That must not turn the objects on
// the nodes, nor move those that are anchored along the layout curve.
void keepInPlace(XoDbObjectId layout, const std::unordered_set<XoDbObjectId>& placed) {
    for (const ZelRelation& follower : followersOf(layout)) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(placed.contains(follower.id) ? XoDbObjectId() : follower.id);
        if (!entity)
            continue;
        if (const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*entity, OpenMode::ForWrite); anchor)
            anchor->takeRotationOf(*entity);
        keepAlongCurve(*entity);
    }
}

// Returns whether the object can't remain anchored, because the host has become an object of another class.
bool mustRelease(const ZelDbAnchor& anchor, const XoRxClass& formerClass) {
    const XoDbObjectId host = anchor.hostId();
    if (host.runtimeClass() == &formerClass || anchor.isKindOf(ZelDbTagAnchor::desc()))
        return false;
    if (anchor.isKindOf(ZelDbPathAnchor::desc()))
        return formerClass.isDerivedFrom(ZelDbAnchorableEntity::desc()) &&
               !host.isKindOf(ZelDbAnchorableEntity::desc());
    return !anchor.isKindOf(ZelDbCurveAnchor::desc()) || !ZelHostCurve::of(host);
}

}  // namespace

void ZelCutFollowers::record(const XoDbCurve& curve, bool mayLosePieces) {
    if (!xodbCurrentLongTransaction(*curve.database()).isNull() && !m_edited.contains(curve.id()))
        m_edited.emplace(curve.id(), Edited{Zel::frameOfHost(curve), xodbImageOf(curve, XoDbDwgFiler::kCopyFiler)});
    const ZelRelations followers = followersOf(curve.id());
    if (followers.isEmpty() || !m_recorded.emplace(curve.id(), curve.isA()).second)
        return;
    for (const ZelRelation& follower : followers)
        if (const XoDbOpened<ZelDbEntRef> reference(follower.id); reference && reference->entityId() == curve.id())
            m_references.emplace(follower.id, reference->sourceToShown());
    const auto shape = ZelHostCurve::ofBase(curve);
    if (shape && mayLosePieces)
        m_lengths.emplace(curve.id(), shape->length());
    if (shape)
        recordLayouts(curve);
}

// Objects that are anchored to the whole curve through its frame will make all motions at once.
void ZelCutFollowers::followFirstMotion(const ZelReshapedHost& host, const std::unordered_set<XoDbObjectId>& edited) {
    ZelRelationGraph* const graph = zelBaseSession()->relationGraph(host.id.database());
    XoDbOpened<XoDbEntity> curve(Zel::isSameFrame(host.firstMotion, {}) ? XoDbObjectId() : host.id, OpenMode::ForWrite,
                                 {.onLockedLayer = true});
    if (!graph || !curve)
        return;
    m_beforeMotions.emplace_back(host.id, xodbImageOf(*curve, XoDbDwgFiler::kUndoFiler));
    curve->transformBy(host.firstMotion);
    curve.close();
    XoDbObjectIdArray followers;
    {
        const ZelUpdateHold hold(host.id.database());  // otherwise these would count as changed by the user
        for (const ZelFollower& follower : Zel::followersInOrder(std::vector{host.id}, *graph)) {
            followers.append(follower.id);
            const XoDbOpened<ZelDbAnchorableEntity> entity(edited.contains(follower.id) ? XoDbObjectId() : follower.id,
                                                           OpenMode::ForWrite, {.onLockedLayer = true});
            if (!entity || entity->anchorId().isNull() || entity->anchorId().isKindOf(ZelDbPathAnchor::desc()))
                continue;
            m_beforeMotions.emplace_back(follower.id, xodbImageOf(*entity, XoDbDwgFiler::kUndoFiler));
            entity->updateFromAnchor();
        }
    }
    if (ZelUpdateController* const updates = zelBaseSession()->updates(host.id.database()))
        updates->changed(followers);
}

void ZelCutFollowers::takeBackMotions() {
    restore(std::exchange(m_beforeMotions, {}));
}

void ZelCutFollowers::recordAlong(const ZelReshapedHost& host) {
    const auto record = [&](XoDbObjectId curve) {
        if (const auto shape = ZelHostCurve::of(curve); shape)
            m_alongCurves[curve] = ZelAnchorRecord::onHost(curve, *shape);
    };
    record(host.id);
    for (const ZelCutOffPiece& piece : host.pieces)
        record(piece.id);
}

// What follows the curves from outside an edit in place is only placed when this ends.
void ZelCutFollowers::noteNewFrames() {
    using Cause = XoDbNewFrame::Cause;
    std::unordered_map<XoDbObjectId, XoDbNewFrame> frames;
    for (const auto& [id, former] : std::exchange(m_edited, {}))
        if (const XoDbOpened<XoDbEntity> entity(id);
            entity && xodbImageOf(*entity, XoDbDwgFiler::kCopyFiler)->bytes != former.state->bytes)
            frames[id] = {.cause = former.state->record == entity->isA() ? Cause::Reshaped : Cause::Converted,
                          .former = former.frame,
                          .now = Zel::frameOfHost(*entity)};
    for (const XoDbObjectId id : std::exchange(m_appended, {}))
        if (const XoDbOpened<XoDbEntity> piece(id); piece)
            frames.try_emplace(id, XoDbNewFrame{.cause = Cause::Made, .now = Zel::frameOfHost(*piece)})
                .first->second.isNew = true;
    xodbNoteNewFramesInEdits(frames);
}

void ZelCutFollowers::recordLayouts(const XoDbCurve& curve) {
    const std::unique_ptr<XoGeCurve3d> shape = curve.geCurve();
    std::vector<XoDbObjectId> bases{curve.id()};  // a layout curve can follow another one
    while (!bases.empty()) {
        const XoDbObjectId base = bases.back();
        bases.pop_back();
        for (const ZelRelation& follower : followersOf(base)) {
            const XoDbOpened<ZelDbLayoutCurve> layout(follower.id);
            if (layout && layout->baseCurveId() == base &&
                m_layouts.try_emplace(follower.id, layout->nodesOn(*shape)).second)
                bases.push_back(follower.id);
        }
    }
}

void ZelCutFollowers::putLayoutsBack(const std::unordered_set<XoDbObjectId>& placed) {
    for (const auto& [id, formerNodes] : std::exchange(m_layouts, {})) {
        if (const XoDbOpened<ZelDbLayoutCurve> layout(placed.contains(id) ? XoDbObjectId() : id, OpenMode::ForWrite,
                                                      {.onLockedLayer = true});
            layout)
            layout->putNodesBack(formerNodes);  // fails only if the base was erased
        keepInPlace(id, placed);
    }
}

int ZelCutFollowers::settleAnchors(const std::vector<ZelReshapedHost>& moved,
                                   const std::unordered_set<XoDbObjectId>& placed) const {
    std::unordered_map<XoDbObjectId, const ZelReshapedHost*> motionsOf;
    for (const ZelReshapedHost& host : moved)
        motionsOf.emplace(host.id, &host);
    int released = 0;
    for (const auto& [host, formerClass] : m_recorded) {
        if (host.isErased())
            continue;
        const auto motions = motionsOf.find(host);
        for (const ZelRelation& follower : followersOf(host)) {
            if (placed.contains(follower.id))
                continue;
            XoDbOpened<ZelDbAnchorableEntity> entity(follower.id, OpenMode::ForWrite, {.onLockedLayer = true});
            if (!entity || !isAnchoredTo(*entity, host))
                continue;
            const XoDbObjectId anchor = entity->anchorId();
            const bool isRefused = mustRelease(*ZelOpenedAnchor(*entity), *formerClass);  // closes the anchor
            const bool isMoved = !anchor.isKindOf(ZelDbPathAnchor::desc());               // see followFirstMotion
            if (isRefused && entity->releaseAnchor() == ErrorStatus::Ok) {
                ++released;
                if (motions != motionsOf.end())
                    entity->transformBy(motions->second->motionBeforeConversion *
                                        (isMoved ? motions->second->firstMotion.inverse() : XoGeMatrix3d()));
            }
            keepAlongCurve(*entity);
            entity.close();
            if (moved.empty())
                Zel::settleAnchor(anchor);  // does nothing for an anchor that was released
        }
    }
    return released;
}

// Objects that lie along another piece of the curve now are anchored to that. When undo has joined the pieces again,
// and the check-in has erased the former one, they are anchored to the whole curve. They keep their edge, although
// another one can be closer near a corner. If the curve was also stretched, it isn't known on which piece they lie, and
// they stay anchored to the first one.
void ZelCutFollowers::leadToPieces(const ZelReshapedHost& host, const std::unordered_set<XoDbObjectId>& placed) {
    std::vector<ZelCutOffPiece> curves{{host.id, host.laterMotion}};
    curves.insert(curves.end(), host.pieces.begin(), host.pieces.end());
    std::vector<std::pair<XoDbObjectId, ZelHostCurve>> shapes;  // before the motions
    for (const auto& [id, motion] : curves) {
        const XoDbOpened<XoDbCurve> curve(id);
        const std::unique_ptr<XoDbCurve> former(curve ? xoCast<XoDbCurve>(curve->clone()) : nullptr);
        if (former && former->transformBy(motion.inverse()) == ErrorStatus::Ok)
            if (const auto shape = ZelHostCurve::of(*former); shape)
                shapes.emplace_back(id, *shape);
    }
    const bool isStretched = host.lengthenedAtStart != 0 || host.lengthenedAtEnd != 0;
    for (const auto& [id, motion] : curves) {
        if (id == host.id ? isStretched : !id.isErased())  // a piece can itself be a host that was cut
            continue;
        for (ZelAnchorRecord& record : m_alongCurves[id]) {
            const auto piece =
                std::ranges::find_if(shapes, [&](const auto& shape) { return shape.second.contains(record.foot); });
            if (piece != shapes.end() && !placed.contains(record.objectId))
                record.reattach(piece->first, piece->second);
        }
    }
}

void ZelCutFollowers::keepReferencesShown(const std::unordered_set<XoDbObjectId>& placed) {
    for (const auto& [id, sourceToShown] : std::exchange(m_references, {})) {
        const XoDbOpened<ZelDbEntRef> reference(placed.contains(id) ? XoDbObjectId() : id, OpenMode::ForWrite,
                                                {.onLockedLayer = true});
        if (reference)
            reference->keepShown(sourceToShown);  // fails only if the source was erased
    }
}

void ZelCutFollowers::finish(const std::vector<ZelReshapedHost>& moved,
                             const std::unordered_set<XoDbObjectId>& placed) {
    for (const ZelReshapedHost& host : moved)
        leadToPieces(host, placed);
    // After an exception, the check-in takes this back.
    const States present = moveBack(moved);
    noteNewFrames();
    putLayoutsBack(placed);
    const int released = settleAnchors(moved, placed);
    keepReferencesShown(placed);
    restore(present);
    for (const ZelReshapedHost& host : moved)
        followStretches(host, placed);
    m_recorded.clear();
    m_beforeMotions.clear();
    m_alongCurves.clear();
    std::unordered_set<XoDbObjectId> followers;
    for (const auto& [curve, length] : std::exchange(m_lengths, {})) {
        const auto piece = ZelHostCurve::ofBase(curve);
        if (!piece || piece->length() > length - XoGeContext::gTol.equalPoint)
            continue;
        for (const ZelRelation& follower : followersOf(curve)) {
            const XoDbOpened<ZelDbAnchorableEntity> entity(follower.id);
            if (!follower.id.isErased() && !(entity && isAnchoredTo(*entity, curve)))
                followers.insert(follower.id);
        }
    }
    if (released > 0)
        zelPrint(ZelAnchors::Text::kReleased, released);
    if (!followers.empty())
        zelPrint(ZelAnchors::Text::kFollowPiece, static_cast<int>(followers.size()));
}
