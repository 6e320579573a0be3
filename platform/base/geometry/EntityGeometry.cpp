/*
 * Translates between drawing entities and plane geometry in both directions. On the way in, a
 * curve is split into lines and arcs, which become segments with bulges in the entity's own frame.
 * On the way out, a single piece becomes a simple entity and a chain becomes a polyline, which is
 * built in the plane and then moved into place by the same frame. Hatches skip the frame, because
 * their loops already hold plane coordinates.
 */
#include "base/geometry/EntityGeometry.h"

#include "base/geometry/Constants.h"
#include "base/geometry/CurveSegments.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/VertexPolylines.h"

namespace {

constexpr int kPointsOfArc = 37;  // for an arc that is not in one plane with the rest of its curve

}  // namespace

XoGeMatrix3d Zel::entityFrame(const XoGePlane& plane) {
    // The signed distance of the plane from the world origin, measured along the normal. For the
    // normal (0, 0, 1) and the origin (5, 7, 3) it is 3; the 5 and the 7 have no effect, so
    // entities in the same plane get the same frame whatever origin they report.
    const double elevation = plane.normal().dotProduct(plane.origin().asVector());
    return XoGeMatrix3d::planeToWorld(plane.normal()) * XoGeMatrix3d::translation({0, 0, elevation});
}

std::vector<ZelGeSegment> Zel::segmentsInPlane(const XoGeCurve3d& curve, const XoGeMatrix3d& worldToPlane) {
    std::vector<ZelGeSegment> segments;
    const auto add = [&](const XoGePoint3d& start, const XoGePoint3d& end, double bulge) {
        // A start that matches the previous end within tolerance takes over its exact value, so
        // that rounding in the projection can't open the chain. A real gap is left as it is.
        XoGePoint2d from = (worldToPlane * start).convert2d();
        if (!segments.empty() && from.isEqualTo(segments.back().end()))
            from = segments.back().end();
        segments.emplace_back(from, (worldToPlane * end).convert2d(), bulge);
    };
    for (const auto& piece : xodbSegmentsOf(curve)) {
        const auto* arc = dynamic_cast<const XoGeCircArc3d*>(piece.get());
        if (!arc) {
            add(piece->startPoint(), piece->endPoint(), 0);
            continue;
        }
        // An arc runs counterclockwise about its normal. If that normal points down in the target
        // plane, the arc appears clockwise there and needs a negative bulge.
        const double sense = (worldToPlane * arc->normal()).z < 0 ? -1 : 1;
        if (!arc->isFullCircle()) {
            // The bulge is the tangent of a quarter of the sweep: about 0.414 for 90 degrees and 1
            // for 180 degrees.
            add(arc->startPoint(), arc->endPoint(), sense * std::tan(arc->sweep() / 4));
            continue;
        }
        // A full circle can't be one segment, because its start and end coincide and the tangent
        // of 90 degrees is unbounded. Each half has a bulge of 1 or -1.
        const XoGePoint3d opposite = arc->evalPoint(arc->startAng() + ZelGe::halfTurn);
        add(arc->startPoint(), opposite, sense);
        add(opposite, arc->startPoint(), sense);
    }
    return segments;
}

std::unique_ptr<ZelGeLinework> Zel::lineworkFromEntity(const XoDbEntity& entity, XoGeMatrix3d& planeToOwner) {
    const auto* curve = xoCast<XoDbCurve>(&entity);
    const bool isKnown = curve && (xoCast<XoDbLine>(curve) || xoCast<XoDbArc>(curve) || xoCast<XoDbPolyline>(curve) ||
                                   xoCast<XoDb2dPolyline>(curve) || xoCast<XoDb3dPolyline>(curve));
    const auto shape = isKnown ? curve->geCurve() : nullptr;
    // Closed curves are left to profileFromEntity. Callers that try linework first rely on null
    // here to go on to it.
    if (!shape || curve->isClosed() || shape->isClosed())
        return nullptr;
    XoGePlane plane;
    int planarity = XoDbEntity::kNonPlanar;
    // Straight curves are accepted, unlike in profileFromEntity, so a single line can be linework.
    if (curve->plane(plane, planarity) != Volo::ErrorStatus::Ok || planarity == XoDbEntity::kNonPlanar)
        return nullptr;
    planeToOwner = entityFrame(plane);
    return std::make_unique<ZelGeLinework>(segmentsInPlane(*shape, planeToOwner.inverse()));
}

std::unique_ptr<XoDbEntity> Zel::entityFromCurve(const XoGeCurve3d& curve) {
    const auto pieces = xodbSegmentsOf(curve);
    if (pieces.size() == 1) {
        const XoGeCurve3d& piece = *pieces.front();
        if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(&piece)) {
            if (arc->isFullCircle())
                return std::make_unique<XoDbCircle>(arc->center(), arc->normal(), arc->radius());
            return std::make_unique<XoDbArc>(*arc);
        }
        return std::make_unique<XoDbLine>(piece.startPoint(), piece.endPoint());
    }
    std::vector<XoGePoint3d> points;
    for (const auto& piece : pieces) {
        // Each piece leaves out its last sample, because the next piece starts there. An arc so
        // contributes 36 points and a line one. The very last point is added below, unless the
        // curve is closed.
        const auto samples = piece->getSamplePoints(piece->kind() == XoGeCurveKind::circArc ? kPointsOfArc : 2);
        points.insert(points.end(), samples.begin(), samples.end() - 1);
    }
    if (!curve.isClosed())
        points.push_back(pieces.back()->endPoint());
    // The chords serve two purposes: they tell which plane the curve is in, and they are the
    // result if it is in none. In that case arcs stay approximated.
    auto chords = std::make_unique<XoDb3dPolyline>(points, curve.isClosed());
    XoGePlane plane;
    int planarity = XoDbEntity::kNonPlanar;
    if (chords->plane(plane, planarity) != Volo::ErrorStatus::Ok || planarity == XoDbEntity::kNonPlanar)
        return chords;
    // A straight chain has many planes. If it is level, the horizontal one is chosen, so that the
    // polyline gets the world's z axis as its normal.
    if (planarity == XoDbEntity::kStraight && (points.back() - points.front()).isPerpendicularTo(XoGeVector3d::kZAxis))
        plane = XoGePlane(points.front(), XoGeVector3d::kZAxis);
    const XoGeMatrix3d frame = entityFrame(plane);
    // The segments come from the original curve and not from the chords, so arcs stay exact in a
    // plane result.
    auto entity = entityFromLinework(ZelGeLinework(segmentsInPlane(curve, frame.inverse())));
    entity->transformBy(frame);
    return entity;
}

std::unique_ptr<XoDbEntity> Zel::entityFromLinework(const ZelGeLinework& linework) {
    if (linework.segmentCount() == 1)
        return entityFromCurve(*linework.segmentAt(0)->curve3d());
    std::vector<XoDbPolyline::Vertex> vertices;
    // Each vertex carries the bulge of the segment that starts at it. The last end point needs a
    // vertex of its own only in an open chain; in a closed one it is the first vertex.
    for (const ZelGeSegment& segment : linework.segments())
        vertices.push_back({.point = segment.start(), .bulge = segment.bulge()});
    const bool isClosed = linework.segmentCount() > 0 && linework.end().isEqualTo(linework.start());
    if (!isClosed)
        vertices.push_back({.point = linework.end()});
    auto polyline = std::make_unique<XoDbPolyline>();
    polyline->setVertices(std::move(vertices));
    polyline->setClosed(isClosed);
    return polyline;
}

std::unique_ptr<ZelGeProfile> Zel::hatchProfile(const XoDbHatch& hatch) {
    auto profile = std::make_unique<ZelGeProfile>();
    for (const XoDbHatch::Loop& loop : hatch.loops()) {
        std::vector<ZelGeSegment> segments;
        // The remainder leads from the last vertex back to the first, so a loop is closed without
        // repeating a point. With 4 vertices, the segment for i = 3 ends at vertex 0.
        for (size_t i = 0; i < loop.vertices.size(); ++i)
            segments.emplace_back(loop.vertices[i].point, loop.vertices[(i + 1) % loop.vertices.size()].point,
                                  loop.vertices[i].bulge);
        ZelGeRing ring;
        ring.setSegments(std::move(segments));
        if (ring.tidy())
            profile->addRing(ring);
    }
    profile->orient();
    return profile->isEmpty() ? nullptr : std::move(profile);
}

void Zel::setHatchBoundary(XoDbHatch& hatch, const ZelGeProfile& profile) {
    std::vector<XoDbHatch::Loop> loops;
    for (int i = 0; i < profile.ringCount(); ++i) {
        XoDbHatch::Loop& loop = loops.emplace_back();
        // End points are left out, as hatchProfile closes each loop itself when it reads the
        // boundary back.
        for (const ZelGeSegment& segment : profile.ringAt(i)->segments())
            loop.vertices.push_back({.point = segment.start(), .bulge = segment.bulge()});
    }
    hatch.setLoops(std::move(loops));
}
