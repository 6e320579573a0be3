// Converts the closed shapes of a drawing to rings and profiles.
#include "base/entity/DbEntity.h"
#include "base/geometry/CurveSegments.h"
#include "base/geometry/EntityGeometry.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/MText.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Splines.h"
#include "host/db/entities/Text.h"
#include "host/db/entities/VertexPolylines.h"

using Volo::ErrorStatus;

namespace {

// A straight entity is refused too, because it lies in many planes and so can't define one.
bool planeOf(const XoDbEntity& entity, XoGePlane& plane) {
    int planarity = XoDbEntity::kNonPlanar;
    return entity.plane(plane, planarity) == ErrorStatus::Ok && planarity == XoDbEntity::kPlanar;
}

// Returns null if the entity is not a closed curve or has no area. Product entities are derived from the host's curve
// class too, but their outline is not that curve.
std::unique_ptr<ZelGeRing> ringOf(const XoDbEntity& entity, const XoGeMatrix3d& worldToPlane) {
    const auto* curve = xoCast<XoDbCurve>(&entity);
    const bool isKnown = xoCast<XoDbPolyline>(curve) || xoCast<XoDbCircle>(curve) || xoCast<XoDbEllipse>(curve) ||
                         xoCast<XoDbSpline>(curve) || xoCast<XoDb2dPolyline>(curve) || xoCast<XoDb3dPolyline>(curve);
    const auto shape = isKnown ? curve->geCurve() : nullptr;
    // It is enough that either the entity or its geometry reports being closed.
    if (!shape || !(curve->isClosed() || shape->isClosed()))
        return nullptr;
    auto ring = std::make_unique<ZelGeRing>();
    // Ellipses and splines bring their own conversion to plane edges with bulges. The other known
    // kinds are split into lines and arcs by segmentsInPlane.
    const XoDbRunCurve* smooth = xoCast<XoDbEllipse>(curve);
    if (!smooth)
        smooth = xoCast<XoDbSpline>(curve);
    if (smooth) {
        std::vector<ZelGeSegment> segments;
        for (const XoGeEdge2d& edge : smooth->arcsInPlane(worldToPlane))
            segments.emplace_back(edge.start, edge.end, edge.bulge);
        ring->setSegments(std::move(segments));
    } else {
        ring->setSegments(Zel::segmentsInPlane(*shape, worldToPlane));
    }
    // The explicit move is required: a conditional operator doesn't move a local implicitly, and a
    // unique_ptr can't be copied.
    return ring->tidy() ? std::move(ring) : nullptr;
}

// Compares directions only. A curve in a parallel plane at another height passes as well.
bool isParallelToPlane(const XoGePlane& plane, const XoGeMatrix3d& worldToPlane) {
    return (worldToPlane * plane.normal()).isParallelTo(XoGeVector3d::kZAxis);
}

}  // namespace

// With curveSetsPlane, worldToPlane is an output that is written only on success, and the ring is
// turned so that its signed area isn't negative. Otherwise worldToPlane is an input, and the ring
// keeps the direction in which its curve runs.
std::unique_ptr<ZelGeRing> ZelGeRing::fromCurve(XoDbObjectId id, XoGeMatrix3d& worldToPlane, bool curveSetsPlane) {
    const XoDbOpened<XoDbEntity> entity(id);
    XoGePlane plane;
    if (!entity || !planeOf(*entity, plane))
        return nullptr;
    const XoGeMatrix3d toPlane = curveSetsPlane ? Zel::entityFrame(plane).inverse() : worldToPlane;
    auto ring = isParallelToPlane(plane, toPlane) ? ringOf(*entity, toPlane) : nullptr;
    if (ring && curveSetsPlane) {
        worldToPlane = toPlane;
        if (ring->signedArea() < 0)
            ring->reverse();
    }
    return ring;
}

ErrorStatus Zel::profileFromEntity(const XoDbEntity& entity, ZelGeProfile& profile, XoGeMatrix3d& planeToOwner) {
    // Product entities are settled here, with or without a profile, and never reach the curve
    // conversion below.
    if (const auto* product = xoCast<ZelDbEntity>(&entity)) {
        const auto own = product->profile();
        if (!own)
            return ErrorStatus::NotApplicable;
        profile = *own;
        planeToOwner = product->localToWorld();
        return ErrorStatus::Ok;
    }
    XoGePlane plane;
    if (!planeOf(entity, plane))
        return ErrorStatus::NotApplicable;
    const XoGeMatrix3d toOwner = entityFrame(plane), toPlane = toOwner.inverse();
    std::unique_ptr<ZelGeProfile> made;
    XoGePoint3d corners[4];
    const auto* text = xoCast<XoDbText>(&entity);
    const auto* paragraph = xoCast<XoDbMText>(&entity);
    // The hatch needs no toPlane: hatchProfile returns coordinates in the hatch's own plane, and
    // entityFrame is the system in which plane entities store their points.
    if (const auto* hatch = xoCast<XoDbHatch>(&entity)) {
        made = hatchProfile(*hatch);
    } else if (text || paragraph) {
        std::vector<XoGePoint2d> box;
        // The corners come in the owner's coordinates and have to be brought into the plane. If
        // there is no box, `made` stays null and the text is reported as not applicable.
        if (text ? text->textBox(corners) : paragraph->textBox(corners))
            for (const XoGePoint3d& corner : corners)
                box.push_back((toPlane * corner).convert2d());
        if (!box.empty())
            made = std::make_unique<ZelGeProfile>(ZelGeRing(box));
    } else if (const auto ring = ringOf(entity, toPlane)) {
        made = std::make_unique<ZelGeProfile>(*ring);
    }
    if (!made)
        return ErrorStatus::NotApplicable;
    made->normalise();
    if (made->isEmpty())
        return ErrorStatus::NotApplicable;
    // The outputs are written only after the last check, so a caller's profile and matrix survive
    // a NotApplicable result.
    profile = *made;
    planeToOwner = toOwner;
    return ErrorStatus::Ok;
}
