// Finds the face of a solid object that lies under the cursor, and its outline.
#pragma once

#include <functional>
#include <optional>

#include "base/geometry/Profile.h"
#include "siblings/modeler/Ostrel.h"

class ZelFaceDisplay;
class ZelStreamVolo;

struct ZelPickedBody {
    XoDbObjectId entity;
    Ostrel::Body body;
};

// Face and edge point into the body, and stay valid in a copy of the hit.
struct ZelFaceHit {
    ZelPickedBody owner;
    const Ostrel::Face* face = nullptr;
    const Ostrel::Edge* edge = nullptr;  // Only from faceWithNearestEdge.
    XoGePoint3d point{};
};

// A face in its own plane: the outer ring runs counter-clockwise and the holes clockwise, as seen from outside.
struct ZelFaceOutline {
    ZelGeProfile profile;
    XoGeMatrix3d frame;  // From the plane to the world. Its Z axis points out of the body.

    static std::optional<ZelFaceOutline> of(const Ostrel::Face& face);
    void draw(ZelStreamVolo& stream, const ZelFaceDisplay& display) const;
};

// The ray runs through the cursor's point along the current view direction, and starts in front of all bodies.
namespace ZelFaceRayPick {

// Returns one body for each entity that draws faces in the current view. References to other drawings are left out.
std::vector<ZelPickedBody> bodiesOf(const XoDbObjectIdArray& entities);
// Returns the face nearest to the viewer. A body that the ray meets on an edge or a vertex is left out.
std::optional<ZelFaceHit> nearestFace(const std::vector<ZelPickedBody>& bodies, const XoGePoint3d& cursor);
// Of all faces that the ray passes through, hidden ones too, returns the one with an edge nearest to the ray.
std::optional<ZelFaceHit> faceWithNearestEdge(const std::vector<ZelPickedBody>& bodies, const XoGePoint3d& cursor);

}  // namespace ZelFaceRayPick
