// Input point monitors that show diagnostic graphics at the cursor. The caller adds them to an input point manager.
#pragma once

#include <map>

#include "base/geometry/SpatialTree.h"
#include "host/ed/input/InputPoint.h"

// Outlines the cells of a spatial tree that contain the cursor and hold objects, and marks the cursor with a circle.
class ZelSpatialTreePointMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelSpatialTreePointMonitor)

public:
    void setTree(ZelSpatialTree* tree);  // Not owned. Without a tree nothing is shown.

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    // Erases the outlines of nodes that are no longer among `hits`, and draws those of the new ones.
    void updateHits(const std::vector<const ZelSpatialTree::Node*>& hits);

private:
    bool isInTree(const ZelSpatialTree::Node* node, const XoGePoint3d& center) const;

    ZelSpatialTree* m_tree = nullptr;
    std::map<const ZelSpatialTree::Node*, XoGePoint3d> m_shown;  // With the centre of each cell.
    XoGePoint3d m_lastPoint;
};

// Draws the box of each product object under the cursor, along the object's own axes.
class ZelInputPointMonitorShowLocalExtents : public XoEdInputPointMonitor {
    XO_CLASS(ZelInputPointMonitorShowLocalExtents)

public:
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
};
