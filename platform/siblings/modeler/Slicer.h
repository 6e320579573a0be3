#pragma once

#include <vector>

#include "host/ge/PlanarEdge.h"
#include "host/ge/Polyhedron.h"

namespace Ostrel {

// Cuts the faces of a polyhedron with a plane. The cut is made just below or just above the plane, so that vertices and
// whole faces in the plane need no special case.
class Slicer {
public:
    enum class Level { JustBelow, JustAbove };
    struct Segment {
        XoGePoint3d start, end;
    };

    // The polyhedron must outlive the slicer.
    Slicer(const XoGePolyhedron& shape, const XoGePlane& plane);

    bool isAbove(int32_t vertex, Level level) const {
        return m_heights[vertex] > 0 || (m_heights[vertex] == 0 && level == Level::JustBelow);
    }
    bool isInPlane(const XoGePolyhedron::Face& face) const;
    bool reachesAbovePlane(const XoGePolyhedron::Face& face) const;
    // Returns where the edge from a vertex below to one above passes through the plane.
    XoGePoint3d crossing(int32_t below, int32_t above) const;

    // Appends the segments along which the face is cut. Seen from above, the body lies to their left.
    void sliceFace(const XoGePolyhedron::Face& face, Level level, std::vector<Segment>& segments) const;
    // Appends the segments of all faces in the plane's coordinates. Those of a closed body form rings.
    void slice(Level level, int32_t group, std::vector<XoGeEdge2d>& edges) const;

private:
    const XoGePolyhedron& m_shape;
    XoGePlane m_plane;
    std::vector<double> m_heights;  // of the vertices above the plane; 0 within the tolerance
};

// Appends the edge as seen in the plane, unless it has no length.
void addFlatEdge(const XoGePlane& plane, const XoGePoint3d& start, const XoGePoint3d& end, int32_t group,
                 std::vector<XoGeEdge2d>& edges);

}  // namespace Ostrel
