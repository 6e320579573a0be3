// Turns faces and edges of a body into the primitives of a stream.
#pragma once

#include <cstdint>
#include <vector>

#include "base/display/Markers.h"
#include "host/ge/Polyhedron.h"

class ZelStreamVolo;

class ZelBodyDrawer {
public:
    explicit ZelBodyDrawer(ZelStreamVolo& stream) : m_stream(stream) {}

    // Leaves out the edges whose marker is in this range. The initial range is that of the hidden edges.
    void leaveOutMarkers(int64_t first, int64_t last) { m_firstLeftOut = first, m_lastLeftOut = last; }
    void reset() { leaveOutMarkers(ZelMarker::kFirstHiddenEdge, ZelMarker::kLastHiddenEdge); }

    // Draws each face except hidden facets as a polygon without edges. Faces with holes are drawn as triangles.
    void faces(const XoGePolyhedron& body);
    void triangles(const XoGePolyhedron& body);  // draws faces without holes as triangles too
    void face(const XoGePolyhedron& body, int index, bool asTriangles = false);
    void bridgedFace(const XoGePolyhedron& body, int index);  // draws one polygon, see bridgedOutline
    // Edges that isDrawnEdge rejects get the marker kFirstHiddenEdge, all others the stream's current one.
    void edges(const XoGePolyhedron& body);
    void edge(const XoGePoint3d& start, const XoGePoint3d& end, int64_t marker);
    void edge(const XoGePoint3d& start, const XoGePoint3d& end);  // uses the stream's current marker

private:
    ZelStreamVolo& m_stream;
    int64_t m_firstLeftOut = ZelMarker::kFirstHiddenEdge, m_lastLeftOut = ZelMarker::kLastHiddenEdge;
};

namespace Zel {
// Returns a face as one outline, to which each hole is joined by a line that is passed in both directions.
std::vector<XoGePoint3d> bridgedOutline(const XoGePolyhedron& body, int face);
// Returns false for edges within a curved surface and for the edges of a face where a section cut the body.
bool isDrawnEdge(const XoGePolyhedron& body, const XoGePolyhedron::Edge& edge);
// Divides an area into triangles and returns three points for each, in the same sense of rotation as the outline. The
// first loop is the outline, the others are holes. They must lie in one plane and not cross.
std::vector<XoGePoint3d> triangulate(const std::vector<std::vector<XoGePoint3d>>& loops);
}  // namespace Zel
