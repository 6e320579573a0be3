/*
 * Draws diagnostic graphics in response to input points. The tree monitor draws in exclusive-or
 * mode and remembers the outlined cells in m_shown, so that updateHits only has to draw the
 * difference between the old and the new hits. The other monitor keeps no state and draws the
 * boxes of the picked entities into the context that comes with the input.
 */
#include "ui/prompts/monitors/DiagnosticMonitors.h"

#include "app/subsystems/Commands.h"
#include "base/display/StreamXoGi.h"
#include "base/entity/DbEntity.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "util/ClassAnnouncement.h"
#include "util/view/StreamGrDraw.h"

using Volo::ErrorStatus;
using Node = ZelSpatialTree::Node;

ZEL_CORE_CLASS_BODY(ZelSpatialTreePointMonitor, XoEdInputPointMonitor, xorxMake<ZelSpatialTreePointMonitor>)
ZEL_CORE_CLASS_BODY(ZelInputPointMonitorShowLocalExtents, XoEdInputPointMonitor,
                    xorxMake<ZelInputPointMonitorShowLocalExtents>)

namespace {

constexpr double kCursorCircleRadius = 10;

// Drawing the same thing twice erases it.
struct ExclusiveOrStream : ZelStreamGrDraw {
    ExclusiveOrStream() : ZelStreamGrDraw(xodbWorkingDatabase()) { exclusiveOr.push_back(true); }
};

}  // namespace

std::shared_ptr<ZelSpatialTreePointMonitor> newSpatialTreeMonitor() {
    return std::make_shared<ZelSpatialTreePointMonitor>();
}

void ZelSpatialTreePointMonitor::setTree(ZelSpatialTree* tree) {
    m_tree = tree;
    // The stored nodes belong to the previous tree and mustn't be looked up or drawn with the new
    // one.
    m_shown.clear();
}

// The tree deletes a node together with its last object, so a stored pointer can be dangling.
bool ZelSpatialTreePointMonitor::isInTree(const Node* node, const XoGePoint3d& center) const {
    // The node is compared by its address and never dereferenced; the centre stored with it makes
    // the query possible without reading the node. m_tree must not be null here.
    const std::vector<const Node*> there = m_tree->query(ZelSpatialTreeQueryPredicatePoint(center));
    return std::find(there.begin(), there.end(), node) != there.end();
}

void ZelSpatialTreePointMonitor::updateHits(const std::vector<const Node*>& hits) {
    if (!m_tree)
        return;
    // This has to come first, since the drawing below dereferences the nodes in m_shown.
    std::erase_if(m_shown, [this](const auto& shown) { return !isInTree(shown.first, shown.second); });
    std::map<const Node*, XoGePoint3d> wanted;
    for (const Node* node : hits)
        if (!node->ids.isEmpty())
            wanted[node] = node->box.centre();

    ExclusiveOrStream stream;
    // Cells in both sets are left alone, because a second drawing would erase them. With A and B
    // shown and B and C wanted, A is drawn again and vanishes, C appears, and B stays.
    for (const auto& [node, center] : m_shown)
        if (!wanted.contains(node))
            m_tree->drawNode(*node, stream);
    for (const auto& [node, center] : wanted)
        if (!m_shown.contains(node))
            m_tree->drawNode(*node, stream);
    m_shown = std::move(wanted);
}

ErrorStatus ZelSpatialTreePointMonitor::monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult&) {
    if (!m_tree)
        return ErrorStatus::Ok;
    updateHits(m_tree->query(ZelSpatialTreeQueryPredicatePoint(input.rawPoint())));
    ExclusiveOrStream stream;
    stream.drawCircle(m_lastPoint, kCursorCircleRadius, XoGeVector3d::kZAxis);
    stream.drawCircle(input.rawPoint(), kCursorCircleRadius, XoGeVector3d::kZAxis);
    m_lastPoint = input.rawPoint();
    return ErrorStatus::Ok;
}

ErrorStatus ZelInputPointMonitorShowLocalExtents::monitorInputPoint(const XoEdInputPoint& input,
                                                                    XoEdInputPointMonitorResult&) {
    if (input.pickedEntities().isEmpty())
        return ErrorStatus::Ok;
    ZelStreamXoGi stream(xodbWorkingDatabase(), input.drawContext());
    stream.pushOption(true);
    for (const XoDbObjectId id : input.pickedEntities()) {
        const XoDbOpened<ZelDbEntity> entity(id);
        XoGePoint3d corner;
        XoGeVector3d edges[3];
        // Entities are skipped before the transform is pushed, so each push has its pop, and no
        // box inherits the axes of the entity before it.
        if (!entity || !entity->localExtents(corner, edges))
            continue;
        stream.pushModelTransform(entity->getEcs());
        stream.drawBoundBlock({corner, edges[0], edges[1], edges[2]});
        stream.popModelTransform();
    }
    return ErrorStatus::Ok;
}
