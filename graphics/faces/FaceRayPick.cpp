/*
 * Turns entities into bodies and finds the face that a line through the cursor meets. bodiesOf
 * supplies the bodies for both searches: nearestFace sends one ray at each body and compares
 * distances, while faceWithNearestEdge intersects the line with the plane of each face and
 * compares edges. A hit carries its body along with the face, and ZelFaceOutline::of turns such a
 * face into a flat profile with a frame that places it in the world.
 */
#include "graphics/faces/FaceRayPick.h"

#include "base/display/CollectingStreams.h"
#include "base/geometry/Constants.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "util/view/Coordinates.h"

namespace {

bool showsOtherDrawing(const XoDbEntity& entity) {
    if (entity.shownBlockId().isNull())
        return false;
    const XoDbOpened<XoDbBlockTableRecord> block(entity.shownBlockId());
    // A block that cannot be opened is treated like an external reference, so its entity is
    // skipped.
    return !block || block->isFromExternalReference();
}

// All bodies share one ray, so that the distances along it can be compared.
Ostrel::Line rayThrough(const XoGePoint3d& cursor, const std::vector<ZelPickedBody>& bodies) {
    XoDbExtents all;
    for (const ZelPickedBody& picked : bodies)
        all.addExt(picked.body.interval());
    const XoGeVector3d towardsEye = Zelu::viewDirection().normal();
    // The box reaches at most half its diagonal from its centre, so a full diagonal beyond the
    // centre lies in front of everything. For a cube of side 10 seen from above, with its centre 5
    // above the cursor, the ray starts at 5 + 17.3 = 22.3, well over the top at 10.
    const double inFront = (all.centre() - cursor).dotProduct(towardsEye) + all.size().length();
    return {cursor + towardsEye * inFront, -towardsEye};
}

ZelGeRing ringIn(const XoGePlane& plane, const std::vector<XoGePoint3d>& loop) {
    std::vector<XoGePoint2d> points;
    for (const XoGePoint3d& corner : loop)
        points.push_back(plane.toPlane(corner));
    return ZelGeRing(points);
}

}  // namespace

std::optional<ZelFaceOutline> ZelFaceOutline::of(const Ostrel::Face& face) {
    const std::vector<std::vector<XoGePoint3d>> loops = face.extractAllLoops();
    XoGePlane plane;
    if (loops.empty() || !XoGePlane::fit(loops.front(), plane))
        return {};
    // The fitted normal can point either way, so the face's own plane decides. This must come
    // before the frame and the rings, as both are computed from the fitted plane.
    if (plane.normal().dotProduct(face.plane().normal()) < 0)
        plane.reverseNormal();

    ZelFaceOutline outline{{}, XoGeMatrix3d::planeToWorld(plane)};
    for (const std::vector<XoGePoint3d>& loop : loops) {
        ZelGeRing ring = ringIn(plane, loop);
        const bool isHole = !outline.profile.isEmpty();
        // The first ring added is the outer one, and those after it are holes. An outer ring of
        // area -100 and a hole of area 4 are both reversed, while 100 and -4 stay as they are.
        if ((ring.signedArea() < 0) != isHole)
            ring.reverse();
        if (ring.segmentCount() >= 2)
            outline.profile.addRing(ring);
    }
    return outline;
}

void ZelFaceOutline::draw(ZelStreamVolo& stream, const ZelFaceDisplay& display) const {
    stream.pushModelTransform(frame);
    profile.draw(stream);
    stream.popModelTransform();
    stream.drawProfileArea(frame, display, profile);
}

std::vector<ZelPickedBody> ZelFaceRayPick::bodiesOf(const XoDbObjectIdArray& entities) {
    std::vector<ZelPickedBody> bodies;
    ZelStreamBody stream(xodbWorkingDatabase());
    for (const XoDbObjectId id : entities) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (!entity || showsOtherDrawing(*entity))
            continue;
        stream.streamEntity(entity.get());
        if (Ostrel::Body body = stream.takeBody(); body.hasVertices())
            bodies.push_back({id, std::move(body)});
    }
    return bodies;
}

std::optional<ZelFaceHit> ZelFaceRayPick::nearestFace(const std::vector<ZelPickedBody>& bodies,
                                                      const XoGePoint3d& cursor) {
    const Ostrel::Line ray = rayThrough(cursor, bodies);
    const double tolerance = XoGeContext::gTol.at(cursor).equalPoint;
    std::optional<ZelFaceHit> nearest;
    double nearestDistance = ZelGe::noDistance;
    for (const ZelPickedBody& picked : bodies) {
        const Ostrel::Entity* part = nullptr;
        double distance = 0;
        // Only a hit of this kind makes the cast of part to a face valid. The strict comparison
        // keeps the earlier body on a tie: distances 12, 8 and 8 give the second body.
        if (picked.body.rayIntersection(ray, tolerance, part, distance) == Ostrel::Hit::Face &&
            distance < nearestDistance) {
            nearestDistance = distance;
            nearest = ZelFaceHit{picked, static_cast<const Ostrel::Face*>(part), nullptr, ray.at(distance)};
        }
    }
    return nearest;
}

std::optional<ZelFaceHit> ZelFaceRayPick::faceWithNearestEdge(const std::vector<ZelPickedBody>& bodies,
                                                              const XoGePoint3d& cursor) {
    // Unlike the ray in nearestFace, this line has no starting point, so faces on both sides of
    // the cursor's point are found.
    const XoGeLine3d sight(cursor, Zelu::viewDirection());
    std::optional<ZelFaceHit> nearest;
    double nearestDistance = ZelGe::noDistance;
    for (const ZelPickedBody& picked : bodies)
        for (const Ostrel::Face* face = picked.body.firstFace(); face; face = face->next()) {
            XoGePoint3d point;
            if (!face->plane().intersectWith(sight, point) || !face->isPointInside(point))
                continue;
            for (const Ostrel::Edge& edge : face->edges()) {
                const double distance = XoGeLine3d(edge.startPoint(), edge.endPoint()).distanceTo(point);
                if (distance < nearestDistance) {
                    nearestDistance = distance;
                    nearest = ZelFaceHit{picked, face, &edge, point};
                }
            }
        }
    return nearest;
}
