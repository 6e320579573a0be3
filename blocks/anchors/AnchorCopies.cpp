/*
 * Copies an object to numbered places of a host and works out which places are taken.
 * occupiedPositions and removeCoincidentNodes serve to thin out a list of positions;
 * anchorCopyRoutine does not call them and tries each position it is given, so the list has to be
 * thinned before the request is made. For each position the routine clones the source, then points
 * the clone's anchor at the host or gives it a new one. Nodes are compared by the numbers that
 * NodePlaces gives to their points.
 */
#include "blocks/anchors/AnchorCopies.h"

#include <limits>
#include <unordered_set>

#include "base/anchors/CellAnchor.h"
#include "base/entity/Prisms.h"
#include "base/geometry/Constants.h"
#include "base/layout/Hosts.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "blocks/anchors/AnchorEditing.h"
#include "host/db/Database.h"
#include "host/db/cloning/IdMapping.h"
#include "host/ed/WinMsg.h"
#include "host/ge/Curves3d.h"
#include "host/ge/PointNumbers.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace ZelAnchors {

namespace {

// Gives nodes at one point the same number.
class NodePlaces {
public:
    explicit NodePlaces(const ZelDbNodeHost& host) : m_host(host) {}

    // Returns nothing for a node without a point. The tolerance is taken at the first point found
    // and holds for all later ones, and numbers can only be compared within one object.
    std::optional<int> placeOf(int32_t node) {
        XoGePoint3d point;
        if (m_host.nodePoint(node, point) != ErrorStatus::Ok)
            return std::nullopt;
        if (!m_numbers)
            m_numbers.emplace(XoGeContext::gTol.at(point).equalPoint);
        return (*m_numbers)(point);
    }

private:
    const ZelDbNodeHost& m_host;
    std::optional<XoGePointNumbers> m_numbers;
};

std::unordered_set<int32_t> anchoredIndices(const ZelDbNodeHost& host, const XoRxClass* anchorClass) {
    ZelRelations related;
    if (ZelRelationGraph* const graph = zelBaseSession()->relationGraph(host.database()))
        graph->relatedTo(host.id(), related);
    std::unordered_set<int32_t> indices;
    for (const ZelRelation& relation : related) {
        const XoDbOpened<ZelDbAnchorableEntity> entity(relation.id);
        if (!entity || relation.kind != ZelRelationKind::AnchorHost)
            continue;
        const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(*entity);
        // The class has to match exactly, so an object with a leader anchor does not occupy a node
        // for plain node anchors.
        if (anchor && anchor->isA() == anchorClass && anchor->hostId() == host.id())
            indices.insert(anchor->hostIndex());
    }
    return indices;
}

// If nodes 2 and 5 share a point and 2 is occupied, 5 is added. The occupied places are gathered
// in a loop of their own, because the set must not grow while it is being walked.
void addCoincidentNodes(const ZelDbNodeHost& host, const Positions& nodes, std::unordered_set<int32_t>& occupied) {
    NodePlaces places(host);
    std::unordered_set<int> occupiedPlaces;
    for (const int32_t node : occupied)
        if (const auto place = places.placeOf(node))
            occupiedPlaces.insert(*place);
    for (const int32_t node : nodes)
        if (const auto place = places.placeOf(node); place && occupiedPlaces.contains(*place))
            occupied.insert(node);
}

ErrorStatus redirectAnchor(ZelDbAnchorableEntity& copy, XoDbObjectId host, int32_t position) {
    const ZelOpenedAnchor<ZelDbNodeAnchor> anchor(copy, OpenMode::ForWrite);
    if (!anchor)
        return ErrorStatus::NullObject;
    // The list is evaluated from left to right and in full, so the later calls run even after one
    // has failed; the first failure is what is returned. Host and index are set before the copy is
    // updated from its anchor.
    return firstFailure({anchor->setHost(host, &copy), anchor->setHostIndex(position), copy.refreshAnchor(),
                         copy.updateFromAnchor(true)});
}

ErrorStatus giveNewAnchor(ZelDbAnchorableEntity& copy, const CopyRequest& request, int32_t position) {
    // Owns the object until its class has been checked, so one of a wrong class is deleted on
    // return.
    std::unique_ptr<XoRxObject> made(request.anchorClass->create());
    if (!xoCast<ZelDbNodeAnchor>(made.get()))
        return ErrorStatus::WrongClass;
    std::unique_ptr<ZelDbNodeAnchor> anchor(static_cast<ZelDbNodeAnchor*>(made.release()));
    anchor->initFromDatabase(copy.database());
    anchor->setHost(request.host);
    anchor->setHostIndex(position);
    anchor->setUseHostNormal(true);
    keepMemberUpright(copy, *anchor);
    return copy.setAnchor(std::move(anchor));
}

}  // namespace

Positions occupiedPositions(const ZelDbNodeHost& host, const Positions& positions, const XoRxClass* anchorClass) {
    std::unordered_set<int32_t> taken = anchoredIndices(host, anchorClass);
    // Cell anchors go by index alone; for other classes, nodes at an occupied point are added to
    // the set.
    if (!taken.empty() && !anchorClass->isDerivedFrom(ZelDbCellAnchor::desc()))
        addCoincidentNodes(host, positions, taken);
    Positions occupied = positions;
    std::erase_if(occupied, [&](int32_t position) { return !taken.contains(position); });
    return occupied;
}

void removeCoincidentNodes(const ZelDbNodeHost& host, Positions& nodes) {
    NodePlaces places(host);
    std::unordered_set<int> seen;
    Positions kept;
    // A node without a point cannot be compared and is kept. If nodes 1 and 3 share a point, 1, 2,
    // 3 becomes 1, 2.
    for (const int32_t node : nodes)
        if (const auto place = places.placeOf(node); !place || seen.insert(*place).second)
            kept.append(node);
    nodes = std::move(kept);
}

ErrorStatus nearestNodePoint(XoDbObjectId hostId, XoGePoint3d& point) {
    const XoDbOpened<ZelDbNodeHost> host(hostId);
    Positions nodes;
    if (const ErrorStatus status = host ? host->nodes(nodes) : host.status(); status != ErrorStatus::Ok)
        return status;
    // Built before the loop, which overwrites the point while distances still refer to the
    // original line. On a tie the first node wins; if no node has a point, the input stays as it
    // was and the status is still Ok.
    const XoGeLine3d lineOfSight(point, Zelu::viewDirection());
    double nearest = std::numeric_limits<double>::max();
    for (const int32_t node : nodes) {
        XoGePoint3d candidate;
        if (host->nodePoint(node, candidate) != ErrorStatus::Ok)
            continue;
        if (const double distance = lineOfSight.distanceTo(candidate); distance < nearest) {
            nearest = distance;
            point = candidate;
        }
    }
    return ErrorStatus::Ok;
}

// Acts only on entities of exactly this class whose local x axis points straight up in the world;
// otherwise the anchor is left untouched.
void keepMemberUpright(const ZelDbAnchorableEntity& entity, ZelDbNodeAnchor& anchor) {
    const bool isUpright = entity.isA() == ZelsDbMember::desc() &&
                           (entity.localToWorld() * XoGeVector3d::kXAxis).isEqualTo(XoGeVector3d::kZAxis);
    if (isUpright)
        anchor.setRotationY(-ZelGe::quarterTurn);
}

ErrorStatus copyIntoSpace(XoDbObjectId object, XoDbObjectId space, XoDbObjectId& copy) {
    XoDbDatabase* const db = xodbWorkingDatabase();
    XoDbIdMapping mapping;
    const ErrorStatus status = db ? db->deepCloneObjects({object}, space, mapping) : ErrorStatus::InvalidInput;
    if (status != ErrorStatus::Ok)
        return status;
    // The object counts as copied only if its pair is marked as cloned. The output id is written
    // on success alone.
    const XoDbIdPair* const pair = mapping.find(object);
    if (!pair || !pair->isCloned)
        return ErrorStatus::InvalidInput;
    copy = pair->value;
    return ErrorStatus::Ok;
}

int anchorCopyRoutine(const CopyRequest& request) {
    // Stays empty if the source cannot be opened, which forEachAnchorable then reports, and the
    // routine returns 0.
    std::optional<bool> keepsAnchor;
    forEachAnchorable({request.source}, OpenMode::ForRead, [&](const ZelDbAnchorableEntity& source) {
        keepsAnchor = source.anchorId().runtimeClass() == request.anchorClass;
    });
    if (!keepsAnchor.has_value())
        return 0;
    // Lives until the routine returns and so spans all copies.
    const ZelUpdateBracket oneChange(request.source.database());
    int count = 0;
    for (const int32_t position : request.positions) {
        // Copies made before Esc stay and are counted.
        if (xoedUsrBrk())
            break;
        XoDbObjectId id;
        if (const ErrorStatus status = copyIntoSpace(request.source, request.space, id); status != ErrorStatus::Ok) {
            zelBaseReportStatus(status);
            continue;
        }
        forEachAnchorable({id}, OpenMode::ForWrite, [&](ZelDbAnchorableEntity& copy) {
            const ErrorStatus anchored =
                *keepsAnchor ? redirectAnchor(copy, request.host, position) : giveNewAnchor(copy, request, position);
            zelBaseReportStatus(anchored);
            if (anchored == ErrorStatus::Ok)
                ++count;
            else
                copy.erase();  // it would lie on the original
        });
    }
    return count;
}

}  // namespace ZelAnchors
