/*
 * Turns one recorded primitive into a new entity that the caller owns. xodbEntityFromRecord has
 * geometryOf choose the class from the kind of record and the number of its points, then sets the
 * recorded traits on the result. Polygons go through area, and polylines of three or more points
 * and larger unfilled polygons through polylineThrough.
 */
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Faces.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/Lines.h"
#include "host/db/entities/Polyline.h"
#include "host/db/entities/Text.h"
#include "host/db/entities/VertexPolylines.h"
#include "host/gi/DrawRecorder.h"

namespace {

// Returns an XoDbPolyline if all points are in one plane, otherwise an XoDb3dPolyline.
std::unique_ptr<XoDbEntity> polylineThrough(const std::vector<XoGePoint3d>& points, bool isClosed) {
    // The horizontal plane through the first point is tried before a fitted one, so a flat outline
    // at z = 5 keeps the normal Z and gets the elevation 5, not a normal that fit might turn
    // round. Needs at least one point.
    XoGePlane plane(points[0], XoGeVector3d::kZAxis);
    const auto holdsAll = [&] {
        return std::all_of(points.begin(), points.end(), [&](const XoGePoint3d& p) {
            return plane.isOn(p, {1e-9, 1e-9});
        });
    };
    // holdsAll refers to the variable plane, so its second call tests the plane that fit has just
    // stored.
    if (!holdsAll() && (!XoGePlane::fit(points, plane) || !holdsAll()))
        return std::make_unique<XoDb3dPolyline>(points, isClosed);
    const XoGeMatrix3d toPlane = XoGeMatrix3d::planeToWorld(plane.normal()).inverse();
    auto polyline = std::make_unique<XoDbPolyline>(static_cast<int>(points.size()));
    for (const XoGePoint3d& point : points)
        polyline->insertVertex(polyline->vertexCount(), (toPlane * point).convert2d());
    polyline->setNormal(plane.normal());
    // All points have the same height above the plane's origin, so the first one speaks for all.
    polyline->setElevation((toPlane * points[0]).z);
    polyline->setClosed(isClosed);
    return polyline;
}

std::unique_ptr<XoDbEntity> area(const XoGiRecord& record) {
    const std::vector<XoGePoint3d>& points = record.points;
    const bool isFilled = record.traits.fillType == XoGiFillType::Filled;
    XoGePlane plane;
    // Expects at least three points. Larger outlines become polylines, larger filled areas
    // hatches, and up to four points give a solid or a face.
    if (points.size() > 4 && !isFilled)
        return polylineThrough(points, true);
    if (points.size() <= 4 && isFilled && XoGePlane::fit(points, plane)) {
        // A solid takes its last two corners crosswise, so four points are passed as 0, 1, 3, 2.
        // With three points back() is point 2, which is then given twice.
        auto solid = std::make_unique<XoDbSolid>(points[0], points[1], points.back(), points[2]);
        solid->setNormal(plane.normal());
        return solid;
    }
    if (points.size() <= 4) {
        // Takes unfilled areas, and filled ones for which no plane was found, as a face can be
        // warped. The corners go round in order, and a triangle repeats its last point.
        auto face = std::make_unique<XoDbFace>(points[0], points[1], points[2], points.back());
        for (size_t i = 0; i < record.edgeFlags.size(); ++i)
            face->setEdgeVisible(static_cast<int>(i), record.edgeFlags[i] != 0);
        return face;
    }
    // A hatch is flat, so a larger filled area without a common plane gives no entity.
    if (!XoGePlane::fit(points, plane))
        return nullptr;
    const XoGeMatrix3d toPlane = XoGeMatrix3d::planeToWorld(plane.normal()).inverse();
    XoDbHatch::Loop loop;
    // The loop is two-dimensional: the points are turned into the plane's coordinates, and the
    // height lost here is given back by setElevation.
    for (const XoGePoint3d& point : points)
        loop.vertices.push_back({(toPlane * point).convert2d()});
    auto hatch = std::make_unique<XoDbHatch>();
    hatch->setNormal(plane.normal());
    hatch->setElevation((toPlane * points[0]).z);
    hatch->appendLoop(std::move(loop));
    return hatch;
}

std::unique_ptr<XoDbEntity> geometryOf(const XoGiRecord& record) {
    const std::vector<XoGePoint3d>& points = record.points;
    switch (record.kind) {
        case XoGiRecordKind::Polyline:
            if (points.size() == 1)
                return std::make_unique<XoDbPoint>(points[0]);
            // Two points give a line even if the record is closed, since the way back would cover
            // the same line.
            if (points.size() == 2)
                return std::make_unique<XoDbLine>(points[0], points[1]);
            return points.empty() ? nullptr : polylineThrough(points, record.isClosed);
        case XoGiRecordKind::Polygon:
            return points.size() < 3 ? nullptr : area(record);
        case XoGiRecordKind::Arc:
            if (record.arc->isFullCircle())
                return std::make_unique<XoDbCircle>(record.arc->center(), record.arc->normal(), record.arc->radius());
            return std::make_unique<XoDbArc>(*record.arc);
        case XoGiRecordKind::Xline:
        case XoGiRecordKind::Ray: {
            auto line =
                record.kind == XoGiRecordKind::Ray ? std::make_unique<XoDbRay>() : std::make_unique<XoDbXline>();
            line->setBasePoint(points[0]);
            // The record holds two points on the line, and the second serves only to give the
            // direction.
            line->setUnitDir(points[1] - points[0]);
            return line;
        }
        case XoGiRecordKind::Text: {
            const XoGiText& shown = *record.text;
            auto text = std::make_unique<XoDbText>(
                shown.position, shown.string.c_str(), XoDbObjectId(), shown.height,
                XoGeContext::gOrthoVector(shown.normal).angleTo(shown.direction, shown.normal));
            text->setNormal(shown.normal);
            text->setWidthFactor(shown.widthFactor);
            text->setOblique(shown.oblique);
            return text;
        }
    }
    return nullptr;
}

}  // namespace

XoDbEntity* xodbEntityFromRecord(const XoGiRecord& record) {
    std::unique_ptr<XoDbEntity> entity = geometryOf(record);
    if (!entity)
        return nullptr;
    const XoGiTraits& traits = record.traits;
    // The results of the setters are ignored on purpose of order: each value stands alone, and a
    // rejected one leaves the default. A linetype scale of 0, for instance, is refused and the new
    // entity keeps 1.
    entity->setLayerId(traits.layer);
    entity->setColor(traits.color);
    entity->setLinetypeId(traits.linetype);
    entity->setLinetypeScale(traits.linetypeScale);
    entity->setLineweight(traits.lineweight);
    entity->setMaterialId(traits.material);
    // Type and id are passed in one call, because setPlotStyle rejects one that doesn't fit the
    // other.
    entity->setPlotStyle(static_cast<XoDbEntity::PlotStyleType>(traits.plotStyleType), traits.plotStyle);
    return entity.release();
}
