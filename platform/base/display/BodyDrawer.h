// Turns faces and edges of a body into the primitives of a stream.
#pragma once

#include <cstdint>
#include <vector>

#include "base/display/Markers.h"
#include "host/ge/PointsAndVectors.h"

class ZelStreamVolo;
struct XoGePolyhedron;

class ZelBodyDrawer {
public:
    explicit ZelBodyDrawer(ZelStreamVolo& stream) : m_stream(stream) {}

    // Edges with a marker in this range are not drawn. At first these are the ones that are never drawn as lines.
    void leaveOutMarkers(int64_t first, int64_t last) { m_firstLeftOut = first, m_lastLeftOut = last; }
    void reset() { leaveOutMarkers(ZelMarker::kFirstHiddenEdge, ZelMarker::kLastHiddenEdge); }

    // Each face that isn't a hidden facet as a polygon without edges; one with holes as triangles.
    void faces(const XoGePolyhedron& body);
    void triangles(const XoGePolyhedron& body);  // every face as triangles
    void face(const XoGePolyhedron& body, int index, bool asTriangles = false);
    // Edges within a curved surface have the marker kFirstHiddenEdge, all others the stream's current one.
    void edges(const XoGePolyhedron& body);
    void edge(const XoGePoint3d& start, const XoGePoint3d& end, int64_t marker);

private:
    ZelStreamVolo& m_stream;
    int64_t m_firstLeftOut = ZelMarker::kFirstHiddenEdge, m_lastLeftOut = ZelMarker::kLastHiddenEdge;
};

namespace Zel {
// Triangles of an area with holes, three points each, turning like the outline. Loops lie in one plane and don't cross.
std::vector<XoGePoint3d> triangulate(const std::vector<std::vector<XoGePoint3d>>& loops);
}  // namespace Zel
