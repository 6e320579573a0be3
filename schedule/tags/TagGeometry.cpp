/*
 * Computes the points and matrices that tag placement works with. The centre functions build on
 * one another: a product entity's own box is preferred, the host's extents serve when that box is
 * empty, and the plan variants then drop the height. The other functions derive a frame or a
 * scaling from a given matrix, or read a viewport's matrices. Nothing here keeps state or changes
 * an entity, so the calls can come in any order.
 */
#include "schedule/tags/TagGeometry.h"

#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "util/view/BoundBlockExtents.h"

using Volo::ErrorStatus;

namespace {

XoGePoint3d planCenter(const XoDbExtents& box) {
    return {box.centre().x, box.centre().y, 0};
}

// Returns the box around a product entity's own box, as it lies in `frame`; an empty one for any other entity.
XoDbExtents ownBoxIn(const XoGeMatrix3d& frame, const XoDbEntity& entity) {
    const auto* const product = xoCast<ZelDbEntity>(&entity);
    XoGePoint3d corner;
    XoGeVector3d edges[3];
    XoDbExtents box;
    // The corner is a point and takes the whole transform, while the edges are vectors and take
    // only its rotation and scale.
    if (product && product->localExtents(corner, edges))
        addBoundBlockToExtents(box, {frame * corner, frame * edges[0], frame * edges[1], frame * edges[2]});
    return box;
}

}  // namespace

// Measuring in the entity's own frame puts the box into block coordinates, which is also where
// getGeomExtents answers. `center` is written only on success.
ErrorStatus boxCenter(const XoDbEntity& entity, XoGePoint3d& center) {
    XoDbExtents box = ownBoxIn(entity.getEcs(), entity);
    const ErrorStatus status = box.isEmpty() ? entity.getGeomExtents(box) : ErrorStatus::Ok;
    if (status == ErrorStatus::Ok)
        center = box.centre();
    return status;
}

ErrorStatus extentsCenter(const XoDbEntity& entity, XoGePoint3d& center) {
    const ErrorStatus status = boxCenter(entity, center);
    if (status == ErrorStatus::Ok)
        center.z = 0;
    return status;
}

ErrorStatus objectCenter(const XoDbEntity& entity, XoGePoint3d& center) {
    // With the identity as frame, the box stays along the entity's own axes, so a rotated object
    // gets its true middle and not that of a larger box around it.
    if (const XoDbExtents box = ownBoxIn(XoGeMatrix3d::kIdentity, entity); !box.isEmpty()) {
        center = planCenter(box);
        return ErrorStatus::Ok;
    }
    const ErrorStatus status = extentsCenter(entity, center);
    if (status == ErrorStatus::Ok)
        center = entity.getEcs().inverse() * center;
    return status;
}

XoGeMatrix3d tagFrameAlong(const XoGeMatrix3d& objectFrame, const XoGeVector3d& normal, const XoGePoint3d& origin) {
    const XoGeVector3d z = normal.normal();
    const XoGeVector3d objectX = (objectFrame * XoGeVector3d::kXAxis).normal();
    const XoGeVector3d objectY = (objectFrame * XoGeVector3d::kYAxis).normal();
    const bool liesInPlane = (objectFrame * XoGeVector3d::kZAxis).normal().isEqualTo(z);
    // An object seen along its Y axis cannot use Y for direction, so X decides. For an identity
    // frame and the normal (0,-1,0), x stays (1,0,0) and y becomes (0,0,1), so the tag stands
    // upright in an elevation. In the other tilted cases, crossing Y with the normal makes the
    // frame's y the projection of the object's Y.
    const bool keepsX = liesInPlane || objectY.isParallelTo(z);
    const XoGeVector3d x = (keepsX ? objectX - z * objectX.dotProduct(z) : objectY.crossProduct(z)).normal();
    return XoGeMatrix3d().setCoordSystem(origin, x, z.crossProduct(x), z);
}

XoGeMatrix3d axisScaling(const XoGeMatrix3d& frame) {
    // Lengths have no sign, so a mirrored frame gives the same scaling as an unmirrored one. A
    // frame that doubles X and leaves the rest alone gives (2, 1, 1).
    const auto lengthOf = [&](const XoGeVector3d& axis) { return (frame * axis).length(); };
    return XoGeMatrix3d::scaling(
        XoGeScale3d(lengthOf(XoGeVector3d::kXAxis), lengthOf(XoGeVector3d::kYAxis), lengthOf(XoGeVector3d::kZAxis)));
}

XoGeMatrix3d viewportViewTransform(const XoDbViewport* viewport) {
    return viewport ? viewport->modelToDisplay() : XoGeMatrix3d::kIdentity;
}

XoGeMatrix3d viewportToPaperTransform(const XoDbViewport* viewport) {
    return viewport ? viewport->modelToSheet() : XoGeMatrix3d::kIdentity;
}

XoGeMatrix3d viewportToPaperTransformById(XoDbObjectId viewport) {
    return viewportToPaperTransform(XoDbOpened<XoDbViewport>(viewport).get());
}
