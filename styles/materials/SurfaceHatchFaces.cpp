/*
 * Keeps surface hatch overrides attached to body faces when the entity or its bodies change.
 * refitAll walks the overrides of an entity and works on a copy of each hatch. refit finds the
 * face for that copy in the collected bodies and updates it from a fresh hatch made by onFace.
 * Bodies and faces are in world coordinates and hatches in those of the entity, so points and
 * directions are converted on the way in and out.
 */
#include "styles/materials/SurfaceHatchFaces.h"

#include "base/display/CollectingStreams.h"
#include "base/entity/DbEntity.h"

using Hatch = ZelDbSurfaceHatchOverride;

namespace {

// Returns false if the override's face is gone.
bool refit(Hatch& hatch, const ZelDbEntity& entity, const ZelStreamBody& bodies) {
    const XoGePoint3d point = entity.localToWorld() * hatch.point;
    ZelBodyFace face;
    bool isOnFace = false;
    if (!bodies.matchingFace(point, hatch.bodyId, hatch.faceTag, face, isOnFace))
        return false;
    const Hatch fitted = ZelSurfaceHatch::onFace(face, bodies.closestPoint(face, point), entity.worldToLocal());
    if (!hatch.keepsGeometry) {
        // A hatch made for a cylinder can't continue on a face that has none, so it counts as
        // gone.
        if (hatch.cylinder && !fitted.cylinder)
            return false;
        hatch.normal = fitted.normal;
        if (hatch.cylinder)
            hatch.cylinder = fitted.cylinder;
    }
    // A point still on the face stays where it was; otherwise it moves to the closest point of the
    // face.
    if (!isOnFace)
        hatch.point = fitted.point;
    hatch.bodyId = fitted.bodyId;
    return true;
}

}  // namespace

Hatch ZelSurfaceHatch::onFace(const ZelBodyFace& face, const XoGePoint3d& point, const XoGeMatrix3d& worldToEntity) {
    Hatch hatch;
    hatch.faceTag = face.tag();
    hatch.bodyId = face.bodyId;
    hatch.point = worldToEntity * point;
    hatch.normal = worldToEntity * face.plane.normal();
    if (face.cylinder)
        hatch.cylinder = XoGePolyhedron::Cylinder{worldToEntity * face.cylinder->origin,
                                                  worldToEntity * face.cylinder->axis, face.cylinder->radius};
    return hatch;
}

int ZelSurfaceHatch::refitAll(ZelDbEntity& entity, const ZelStreamBody& bodies) {
    int removed = 0;
    // Counts down because a removal shifts the later indexes: after removing 1 of 0 to 2, index 0
    // is still valid.
    for (int i = entity.overrideCount() - 1; i >= 0; --i) {
        const auto* stored = xoCast<Hatch>(entity.overrideAt(i));
        if (!stored)
            continue;
        auto hatch = std::make_unique<Hatch>(*stored);
        if (refit(*hatch, entity, bodies)) {
            entity.replaceOverrideAt(i, std::move(hatch));
        } else {
            entity.removeOverrideAt(i);
            ++removed;
        }
    }
    return removed;
}
