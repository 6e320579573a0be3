// Finds the common points of edges and the side of an edge or a border on which a point is.
#pragma once

#include "base/geometry/Ring.h"
#include "host/ge/BoxTree.h"

// Returns the common points in order along the first edge. Of an overlap, returns its two ends.
std::vector<XoGePoint2d> zelCommonPoints(const XoGeEdge2d& edge, const XoGeEdge2d& other,
                                         const XoGeTol& tol = XoGeContext::gTol);

// Returns the tolerance at which edges that met still do after a file has rounded their coordinates to six decimals. It
// is larger for long edges, since they may have been converted to a smaller unit later.
double zelRoundingOf(const std::vector<XoGeEdge2d>& edges);

// Returns what an edge adds to the winding number of its ring around the point. Counter-clockwise counts as positive.
// If the point is on the ring, the result can be that of either side.
int zelWindingBy(const XoGeEdge2d& edge, const XoGePoint2d& point);

// The edges of closed rings, prepared for many queries. What is closer to an edge than the tolerance touches it.
class ZelGeBorder {
public:
    explicit ZelGeBorder(std::vector<XoGeEdge2d> edges, const XoGeTol& tol = XoGeContext::gTol);

    // Calls visit(i, point) for each point that chain[i] has in common with the border, until it returns false.
    template <class Visit>
    void forEachMeeting(const std::vector<XoGeEdge2d>& chain, const Visit& visit) const {
        bool goesOn = true;
        for (int i = 0; goesOn && i < static_cast<int>(chain.size()); ++i)
            forEachNear(chain[i].box(), [&](const XoGeEdge2d& edge) {
                if (goesOn)
                    for (const XoGePoint2d& point : zelCommonPoints(chain[i], edge, m_tol))
                        goesOn = goesOn && visit(i, point);
            });
    }

    ZelGePlace place(const XoGePoint2d& point) const;

    // Whether parts of a chain are inside and outside. Parts that run along the border count as neither.
    struct Course {
        bool isInside = false, isOutside = false;
    };
    Course courseOf(const std::vector<XoGeEdge2d>& chain) const;

private:
    template <class Visit>
    void forEachNear(XoGeBox2d area, const Visit& visit) const {
        const double reach = m_tol.at(XoGePoint2d(area.minX, area.minY)).equalPoint;
        area.minX -= reach, area.minY -= reach, area.maxX += reach, area.maxY += reach;
        m_tree.visitIn(area, [&](uint32_t i) { visit(m_edges[i]); });
    }

    std::vector<XoGeEdge2d> m_edges;
    XoGeTol m_tol;
    XoGeBoxTree m_tree;
};
