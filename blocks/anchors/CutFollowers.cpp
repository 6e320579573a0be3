/*
 * Keeps what follows a curve in place when a command changes the curve or its class under the same
 * id. `record` stores the state from before the change: the class, the length, the nodes of layout
 * curves and the transforms of entity references. `finish` uses these records after the change. It
 * first restores the layout curves, then releases or adjusts anchors, then restores the
 * references, and at last counts the followers of curves that became shorter. It also empties the
 * records, so the next round starts afresh.
 */
#include "blocks/anchors/CutFollowers.h"

#include "base/anchors/CurveAnchor.h"
#include "base/anchors/NodeAnchor.h"
#include "base/anchors/TagAnchor.h"
#include "base/entity/EntRef.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "blocks/anchors/AnchorTexts.h"
#include "host/db/Opened.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Returns a list of its own, so callers can release anchors while they walk through it. It is
// empty if the database has no relation graph.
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

// The anchor is closed again on return, so callers can then open it for writing or release it.
bool isAnchoredTo(const ZelDbAnchorableEntity& entity, XoDbObjectId host) {
    const ZelOpenedAnchor anchor(entity);
    return anchor && anchor->hostId() == host;
}

// Does nothing for an entity that has no curve anchor or whose host offers no curve, so callers
// needn't test for either.
void keepAlongCurve(const ZelDbAnchorableEntity& entity) {
    const ZelOpenedAnchor<ZelDbCurveAnchor> anchor(entity, OpenMode::ForWrite);
    if (const auto curve = anchor ? anchor->hostCurve() : std::nullopt; curve)
        anchor->takeExactPlaceOf(entity, *curve);
}

// The first piece can start elsewhere and in another direction than the whole curve. That must not turn the objects on
// the nodes, nor move those that are anchored along the layout curve.
void keepInPlace(XoDbObjectId layout) {
    for (const ZelRelation& follower : followersOf(layout)) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(follower.id);
        if (!entity)
            continue;
        // The anchor is open for this statement only, because keepAlongCurve opens the entity's
        // anchor for writing again.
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
    // A path anchor has to go only if the change took away an anchorable host, that is, if the
    // former class was anchorable and the new one isn't.
    if (anchor.isKindOf(ZelDbPathAnchor::desc()))
        return formerClass.isDerivedFrom(ZelDbAnchorableEntity::desc()) &&
               !host.isKindOf(ZelDbAnchorableEntity::desc());
    // A curve anchor stays as long as the new object still offers a curve, as when one class of
    // curve becomes another. Anchors of the remaining kinds are released once the class differs.
    return !anchor.isKindOf(ZelDbCurveAnchor::desc()) || !ZelHostCurve::of(host);
}

}  // namespace

void ZelCutFollowers::record(const XoDbCurve& curve, bool mayLosePieces) {
    const ZelRelations followers = followersOf(curve.id());
    // The first record of a curve counts. A second call before `finish` would otherwise mix the
    // original state with one that has already changed.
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

// Walks from the curve down through layouts on layouts, with the ids still to visit in `bases`. If
// B is laid out on A and C on B, A adds B, B adds C, and C adds nothing. The nodes of B and C are
// both taken on the shape of A, the recorded curve.
void ZelCutFollowers::recordLayouts(const XoDbCurve& curve) {
    const std::unique_ptr<XoGeCurve3d> shape = Zel::measuredCurve(curve);
    std::vector<XoDbObjectId> bases{curve.id()};  // a layout curve can follow another one
    while (!bases.empty()) {
        const XoDbObjectId base = bases.back();
        bases.pop_back();
        for (const ZelRelation& follower : followersOf(base)) {
            const XoDbOpened<ZelDbLayoutCurve> layout(follower.id);
            // A layout that is recorded already isn't pushed again, so the walk ends even if
            // layouts refer to each other in a circle.
            if (layout && layout->baseCurveId() == base &&
                m_layouts.try_emplace(follower.id, layout->nodesOn(*shape)).second)
                bases.push_back(follower.id);
        }
    }
}

void ZelCutFollowers::putLayoutsBack() {
    for (const auto& [id, formerNodes] : std::exchange(m_layouts, {})) {
        // The layout is closed at the end of this statement, before the objects that follow it are
        // adjusted to the restored nodes.
        if (const XoDbOpened<ZelDbLayoutCurve> layout(id, OpenMode::ForWrite, {.onLockedLayer = true}); layout)
            layout->putNodesBack(formerNodes);  // fails only if the base was erased
        keepInPlace(id);
    }
}

int ZelCutFollowers::settleAnchors() const {
    int released = 0;
    for (const auto& [host, formerClass] : m_recorded) {
        if (host.isErased())
            continue;
        for (const ZelRelation& follower : followersOf(host)) {
            const XoDbOpened<ZelDbAnchorableEntity> entity(follower.id, OpenMode::ForWrite, {.onLockedLayer = true});
            if (!entity || !isAnchoredTo(*entity, host))
                continue;
            const bool isRefused = mustRelease(*ZelOpenedAnchor(*entity), *formerClass);  // closes the anchor
            if (isRefused && entity->releaseAnchor() == ErrorStatus::Ok)
                ++released;
            // An object released above has no anchor left and is passed over here.
            keepAlongCurve(*entity);
        }
    }
    return released;
}

void ZelCutFollowers::keepReferencesShown() {
    for (const auto& [id, sourceToShown] : std::exchange(m_references, {}))
        if (const XoDbOpened<ZelDbEntRef> reference(id, OpenMode::ForWrite, {.onLockedLayer = true}); reference)
            reference->keepShown(sourceToShown);  // fails only if the source was erased
}

void ZelCutFollowers::finish(int released) {
    putLayoutsBack();
    released += settleAnchors();
    keepReferencesShown();
    // settleAnchors reads the former classes from this map, so it can't be cleared any earlier.
    m_recorded.clear();
    // A set, so that an object that follows two shortened curves counts once.
    std::unordered_set<XoDbObjectId> followers;
    for (const auto& [curve, length] : std::exchange(m_lengths, {})) {
        const auto piece = ZelHostCurve::ofBase(curve);
        // Passes over a curve that has kept its length or grown. One that went from 10 to 6 is
        // looked at further, because 6 isn't above 10 less the tolerance.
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
