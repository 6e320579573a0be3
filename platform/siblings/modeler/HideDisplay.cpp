// How a body looks by itself: an edge is hidden if neither of its faces is turned towards the viewer. The others are
// cut against the faces that are.
#include "base/display/BodyDrawer.h"
#include "siblings/hiddenline/HiddenLineCamera.h"
#include "siblings/hiddenline/HiddenLineEngine.h"
#include "siblings/modeler/Parts.h"

namespace Ostrel {

namespace {

bool isFacing(const Face* face, const HiddenLineCamera& camera) {
    return camera.isFacedBy(face->plane().origin(), face->plane().normal());
}

bool isOnCutFace(const Edge& edge) {
    return edge.face()->tag() == kCutFaceTag || (edge.partner() && edge.partner()->face()->tag() == kCutFaceTag);
}

// Returns true for the side of the edge that belongs to the visible face.
bool isSilhouette(const Edge& edge, const HiddenLineCamera& camera) {
    return edge.approximates() && isFacing(edge.face(), camera) && !isFacing(edge.partner()->face(), camera);
}

// Returns true for one side of each edge that can be visible. The border of an open body is visible from both sides.
bool canBeVisible(const Edge& edge, const HiddenLineCamera& camera) {
    if (edge.approximates())
        return isSilhouette(edge, camera);
    if (isOnCutFace(edge))
        return false;
    if (!edge.partner())
        return true;
    return &edge < edge.partner() && (isFacing(edge.face(), camera) || isFacing(edge.partner()->face(), camera));
}

double fractionAt(const HiddenLineCamera::Segment& segment, const XoGePoint3d& point) {
    const XoGeVector3d run = segment.end - segment.start;
    return run.lengthSqrd() > 0 ? (point - segment.start).dotProduct(run) / run.lengthSqrd() : 0;
}

}  // namespace

void Body::hideDisplay(const HiddenLineCamera& camera, ZelBodyDrawer& drawer) const {
    if (faceCount() == 0)
        return;
    HiddenLineEngine engine;
    for (const Face& face : parts()->faces)
        if (!(face.flags() & XoGePolyhedron::kHiddenFacet) && isFacing(&face, camera))
            engine.addPolygon(camera.project(Zel::bridgedOutline(polyhedron(), face.index())));
    std::vector<HiddenLineCamera::Segment> candidates;
    for (const Edge& edge : parts()->edges) {
        const auto seen =
            canBeVisible(edge, camera) ? camera.project(edge.startPoint(), edge.endPoint()) : std::nullopt;
        if (!seen)
            continue;
        engine.addSegment(seen->start, seen->end, static_cast<uint32_t>(candidates.size()));
        candidates.push_back(*seen);
    }
    const double resolution = camera.resolutionAt(polyhedron().vertices.front());
    engine.run({.resolution = {resolution, resolution}});
    for (const HiddenLineEngine::Segment& piece : engine.segments()) {
        const HiddenLineCamera::Segment& whole = candidates[piece.tag];
        drawer.edge(camera.worldPointAt(whole, fractionAt(whole, piece.start)),
                    camera.worldPointAt(whole, fractionAt(whole, piece.end)));
    }
}

void Body::silhouettes(const HiddenLineCamera& camera, ZelBodyDrawer& drawer) const {
    if (polyhedron().cylinders.empty() || faceCount() == 0)
        return;
    for (const Edge& edge : parts()->edges)
        if (isSilhouette(edge, camera))
            drawer.edge(edge.startPoint(), edge.endPoint());
}

}  // namespace Ostrel
