// The order is the reverse of that in which a depth-first search finishes the objects. The search keeps its own stack,
// because a chain of anchors can be thousands of objects long.
#include "base/relations/FollowingOrder.h"

#include <algorithm>
#include <unordered_map>

#include "base/anchors/Anchor.h"
#include "base/entity/AnchorableEntity.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"

// These are backward relations, from the host to what refers to it. Kinds such as a style are left
// out, and so is a relation of the host to itself. An object related in two of the three ways is
// listed once for each.
XoDbObjectIdArray Zel::directFollowers(XoDbObjectId host, ZelRelationGraph& graph) {
    ZelRelations relations;
    graph.relatedTo(host, relations);
    XoDbObjectIdArray followers;
    for (const ZelRelation& relation : relations) {
        const bool follows = relation.kind == ZelRelationKind::AnchorHost ||
                             relation.kind == ZelRelationKind::TaggedObject ||
                             relation.kind == ZelRelationKind::Dependence;
        if (follows && relation.id != host)
            followers.append(relation.id);
    }
    return followers;
}

std::vector<ZelFollower> Zel::followersInOrder(std::span<const XoDbObjectId> changed, ZelRelationGraph& graph) {
    struct Visit {
        XoDbObjectId id;
        XoDbObjectIdArray waiting;
    };
    std::unordered_map<XoDbObjectId, XoDbObjectIdArray> hostsOf;  // has every object that was reached
    XoDbObjectIdArray finished;
    std::vector<Visit> stack;
    // The roots are taken from last to first because the finished list is reversed at the end,
    // which puts the first root in front again. A root that was already reached as a follower is
    // not searched twice.
    for (auto root = changed.rbegin(); root != changed.rend(); ++root) {
        if (hostsOf.try_emplace(*root).second)
            stack.push_back({*root, directFollowers(*root, graph)});
        while (!stack.empty()) {
            Visit& top = stack.back();
            // With nothing left waiting, what follows this object is finished already, except
            // where a ring leads back to an object still on the stack.
            if (top.waiting.isEmpty()) {
                finished.append(top.id);
                stack.pop_back();
                continue;
            }
            const XoDbObjectId follower = top.waiting.back();
            top.waiting.pop_back();
            const auto [entry, isNew] = hostsOf.try_emplace(follower);
            // The host is noted even if the follower was reached before, so a follower of two
            // objects gets both. It is pushed only the first time, which also ends the search in a
            // ring.
            entry->second.append(top.id);
            // This must stay the last step of the loop: push_back can move the stack's elements,
            // and `top` would then refer to freed memory.
            if (isNew)
                stack.push_back({follower, directFollowers(follower, graph)});
        }
    }
    // Say B follows A, and C follows both. With A changed, C finishes first, then B, then A.
    // Reversed, this gives B with host A, then C with hosts A and B. A is left out because it has
    // no host.
    std::vector<ZelFollower> followers;
    for (auto id = finished.rbegin(); id != finished.rend(); ++id)
        if (XoDbObjectIdArray& hosts = hostsOf[*id]; !hosts.isEmpty())
            followers.push_back({*id, std::move(hosts)});
    return followers;
}

XoDbObjectId Zel::anchorHostOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    if (!entity)
        return {};
    const ZelOpenedAnchor anchor(*entity);
    return anchor ? anchor->hostId() : XoDbObjectId();
}

bool Zel::isAnchoredTo(XoDbObjectId follower, XoDbObjectId host) {
    if (follower.isNull() || host.isNull())
        return false;
    if (follower == host)
        return true;
    ZelRelationGraph* const graph = zelBaseSession() ? zelBaseSession()->relationGraph(host.database()) : nullptr;
    if (!graph || directFollowers(host, *graph).isEmpty())
        return false;  // the usual case, which spares the walk up a long chain
    // The list grows while addRelated() walks it, so it climbs from host to host up to the top.
    // Only anchors count here. The test above also lets tags and dependences pass, so it can cost
    // a needless walk but doesn't turn an anchored object away.
    XoDbObjectIdArray hosts{follower};
    graph->addRelated(hosts, ZelRelationKind::AnchorHost);
    return hosts.contains(host);
}
