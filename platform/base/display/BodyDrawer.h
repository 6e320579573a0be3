// Turns faces and edges of a body into the primitives of a stream.
#pragma once

#include <cstdint>
#include <vector>

#include "host/ge/PointsAndVectors.h"

class ZelStreamVolo;
struct XoGePolyhedron;

class ZelBodyDrawer {
public:
    explicit ZelBodyDrawer(ZelStreamVolo& stream) : m_stream(stream) {}

    void reset();  // no markers are left out any more
    // Edges with a marker in this range are not drawn.
    void leaveOutMarkers(int64_t first, int64_t last) { m_firstLeftOut = first, m_lastLeftOut = last; }

    // Each face that isn't a hidden facet as a polygon without edges; one with holes as triangles.
    void faces(const XoGePolyhedron& body);
    void triangles(const XoGePolyhedron& body);  // every face as triangles
    void face(const XoGePolyhedron& body, int index, bool asTriangles = false);
    void edges(const XoGePolyhedron& body);  // the markers of the edges: see ZelMarker
    void edge(const XoGePoint3d& start, const XoGePoint3d& end, int64_t marker);

private:
    ZelStreamVolo& m_stream;
    int64_t m_firstLeftOut = 0, m_lastLeftOut = -1;
};

namespace Zel {
// Triangles of an area with holes, three points each, turning like the outline. Loops lie in one plane and do not
// cross.
std::vector<XoGePoint3d> triangulate(const std::vector<std::vector<XoGePoint3d>>& loops);
}  // namespace Zel
