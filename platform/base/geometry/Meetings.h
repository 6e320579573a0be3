// Where edges have points in common, and on which side of them other things lie.
#pragma once

#include "base/geometry/Ring.h"
#include "host/ge/BoxTree.h"

// In order along the first edge; of an overlap its two ends.
std::vector<XoGePoint2d> zelCommonPoints(const XoGeEdge2d& edge, const XoGeEdge2d& other,
                                         const XoGeTol& tol = XoGeContext::gTol);

// What an edge adds to the number of times that its ring runs round the point, counter-clockwise counted up. On the
// ring itself either side may be meant.
int zelWindingBy(const XoGeEdge2d& edge, const XoGePoint2d& point);

// The edges of closed rings, ready for many questions.
class ZelGeBorder {
public:
    explicit ZelGeBorder(std::vector<XoGeEdge2d> edges);

    // Calls visit(i, point) for each point that chain[i] has in common with the border, until it answers false.
    template <class Visit>
    void forEachMeeting(const std::vector<XoGeEdge2d>& chain, const Visit& visit) const {
        bool goesOn = true;
        for (int i = 0; goesOn && i < static_cast<int>(chain.size()); ++i)
            forEachNear(chain[i].box(), [&](const XoGeEdge2d& edge) {
                if (goesOn)
                    for (const XoGePoint2d& point : zelCommonPoints(chain[i], edge))
                        goesOn = goesOn && visit(i, point);
            });
    }

    ZelGePlace place(const XoGePoint2d& point) const;

    // How a chain runs. Stretches along the border count as neither.
    struct Course {
        bool isInside = false, isOutside = false;  // somewhere
    };
    Course courseOf(const std::vector<XoGeEdge2d>& chain) const;

private:
    template <class Visit>
    void forEachNear(XoGeBox2d area, const Visit& visit) const {
        const double reach = XoGeContext::gTol.at(XoGePoint2d(area.minX, area.minY)).equalPoint;
        area.minX -= reach, area.minY -= reach, area.maxX += reach, area.maxY += reach;
        m_tree.visitIn(area, [&](uint32_t i) { visit(m_edges[i]); });
    }

    std::vector<XoGeEdge2d> m_edges;
    XoGeBoxTree m_tree;
};
