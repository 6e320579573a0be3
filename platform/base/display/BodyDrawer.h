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

    // Edges with a marker in this range are not drawn. At first these are the ones that are never drawn as lines.
    void leaveOutMarkers(int64_t first, int64_t last) { m_firstLeftOut = first, m_lastLeftOut = last; }
    void reset() { leaveOutMarkers(ZelMarker::kFirstHiddenEdge, ZelMarker::kLastHiddenEdge); }

    // Each face that isn't a hidden facet as a polygon without edges; one with holes as triangles.
    void faces(const XoGePolyhedron& body);
    void triangles(const XoGePolyhedron& body);  // every face as triangles
    void face(const XoGePolyhedron& body, int index, bool asTriangles = false);
    void bridgedFace(const XoGePolyhedron& body, int index);  // as one polygon, even with holes
    // Edges that are not drawn as lines have the marker kFirstHiddenEdge, all others the stream's current one.
    void edges(const XoGePolyhedron& body);
    void edge(const XoGePoint3d& start, const XoGePoint3d& end, int64_t marker);
    void edge(const XoGePoint3d& start, const XoGePoint3d& end);  // under the stream's current marker

private:
    ZelStreamVolo& m_stream;
    int64_t m_firstLeftOut = ZelMarker::kFirstHiddenEdge, m_lastLeftOut = ZelMarker::kLastHiddenEdge;
};

namespace Zel {
// Returns a face as one outline: each hole is joined to it by a bridge that runs both ways.
std::vector<XoGePoint3d> bridgedOutline(const XoGePolyhedron& body, int face);
// Returns false for edges within a curved surface and for those of a face along which a section has cut the body.
bool isDrawnEdge(const XoGePolyhedron& body, const XoGePolyhedron::Edge& edge);
// Triangles of an area with holes, three points each, turning like the outline. Loops lie in one plane and don't cross.
std::vector<XoGePoint3d> triangulate(const std::vector<std::vector<XoGePoint3d>>& loops);
}  // namespace Zel
