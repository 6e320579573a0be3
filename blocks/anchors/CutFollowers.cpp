#include "blocks/anchors/CutFollowers.h"

#include "base/anchors/HostCurve.h"
#include "base/anchors/NodeAnchor.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "blocks/anchors/AnchorTexts.h"
#include "host/db/Opened.h"
#include "util/text/CoreTexts.h"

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

bool isAnchoredTo(XoDbObjectId object, XoDbObjectId host) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(object);
    if (!entity)
        return false;
    const ZelOpenedAnchor anchor(*entity);
    return anchor && anchor->hostId() == host;
}

// The first piece can start in another direction than the whole curve, which must not turn the objects on the nodes.
void keepRotations(XoDbObjectId layout) {
    for (const ZelRelation& follower : followersOf(layout)) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(follower.id);
        if (!entity)
            continue;
        if (const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*entity, XoDb::OpenMode::ForWrite); anchor)
            anchor->takeRotationOf(*entity);
    }
}

}  // namespace

void ZelCutFollowers::record(const XoDbCurve& curve, bool mayLosePieces) {
    if (m_recorded.contains(curve.id()) || followersOf(curve.id()).isEmpty() || !ZelHostCurve::ofBase(curve))
        return;
    m_recorded.insert(curve.id());
    const std::unique_ptr<XoGeCurve3d> shape = curve.geCurve();
    if (mayLosePieces)
        m_lengths.emplace(curve.id(), shape->length());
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

void ZelCutFollowers::finish() {
    m_recorded.clear();
    for (const auto& [id, formerNodes] : std::exchange(m_layouts, {})) {
        if (const XoDbOpened<ZelDbLayoutCurve> layout(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true}); layout)
            layout->putNodesBack(formerNodes);  // fails only if the base was erased
        keepRotations(id);
    }
    std::unordered_set<XoDbObjectId> followers;
    for (const auto& [curve, length] : std::exchange(m_lengths, {})) {
        const auto piece = ZelHostCurve::ofBase(curve);
        if (!piece || piece->length() > length - XoGeContext::gTol.equalPoint)
            continue;
        for (const ZelRelation& follower : followersOf(curve))
            if (!follower.id.isErased() && !isAnchoredTo(follower.id, curve))
                followers.insert(follower.id);
    }
    if (!followers.empty())
        zelPrint(ZelAnchors::Text::kFollowPiece, static_cast<int>(followers.size()));
}
