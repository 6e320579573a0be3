/*
 * Converts between vertex parameters or flat arcs and space curves, and draws or explodes a
 * polyline segment by segment. Drawing and exploding both take the segments of geCurve from
 * xodbSegmentsOf and test each for an arc; whatever is not an arc counts as a straight line
 * between its end points. The parameter conversions cast without a check, so they must get the
 * composite curve of a polyline.
 */
#include "host/db/entities/Chains.h"

#include "host/db/entities/Arcs.h"
#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/Lines.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XoGeCircArc3d xodbArcInSpace(const XoGeCircArc2d& arc, const XoGeMatrix3d& planeToWorld) {
    const auto inSpace = [&](const XoGeVector2d& v) { return planeToWorld * XoGeVector3d(v.x, v.y, 0); };
    const XoGeVector3d normal = planeToWorld * XoGeVector3d::kZAxis;
    // The radius is passed on unscaled, so planeToWorld has to preserve lengths.
    return {planeToWorld * XoGePoint3d(arc.center().x, arc.center().y, 0),
            arc.isClockwise() ? -normal : normal,
            inSpace(arc.startPoint() - arc.center()),
            arc.radius(),
            0,
            arc.sweep()};
}

double xodbVertexToGe(const XoGeCurve3d& chain, double parameter, double& rate) {
    const auto& curve = static_cast<const XoGeCompositeCurve3d&>(chain);
    // The last vertex has no segment after it, so the clamp gives it the end of the last one: with
    // 3 segments, parameter 3 becomes index 2 with a relative position of 1.
    const int index = std::clamp(static_cast<int>(parameter), 0, curve.curveCount() - 1);
    const XoGeInterval range = curve.curveAt(index).interval();
    rate = range.length();
    return curve.paramOnChain(index, range.lowerBound() + (parameter - index) * rate);
}
double xodbVertexFromGe(const XoGeCurve3d& chain, double geParameter) {
    const auto& curve = static_cast<const XoGeCompositeCurve3d&>(chain);
    double own;
    const int index = curve.curveIndexAt(geParameter, own);
    const XoGeInterval range = curve.curveAt(index).interval();
    // A point a quarter of the way along segment 2 gives 2.25, whatever the length of the
    // segment's own range.
    return index + (own - range.lowerBound()) / range.length();
}

void xodbDrawChain(const XoDbCurve& curve, XoGiWorldDraw& context) {
    const auto geCurve = curve.geCurve();
    if (!geCurve)
        return;
    // Consecutive lines are drawn as one polyline.
    std::vector<XoGePoint3d> run;
    const auto drawRun = [&] {
        if (run.size() > 1)
            context.geometry().polyline(run.data(), static_cast<int>(run.size()));
        run.clear();
    };
    for (const auto& piece : xodbSegmentsOf(*geCurve)) {
        if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(piece.get())) {
            // Flushing first keeps the drawing order, and the emptied run makes the next line add
            // its own start point.
            drawRun();
            context.geometry().circularArc(*arc);
            continue;
        }
        if (run.empty())
            run.push_back(piece->startPoint());
        run.push_back(piece->endPoint());
    }
    drawRun();
}

ErrorStatus xodbExplodeChain(const XoDbCurve& curve, const XoGeVector3d& normal, double thickness,
                             XoArray<XoDbEntity*>& pieces) {
    const auto geCurve = curve.geCurve();
    if (!geCurve)
        return ErrorStatus::NotApplicable;
    for (const auto& piece : xodbSegmentsOf(*geCurve)) {
        if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(piece.get())) {
            XoGeCircArc3d upright = *arc;
            if (upright.normal().dotProduct(normal) < 0)
                upright.reverse();
            auto* entity = new XoDbArc(upright);
            entity->setThickness(thickness);
            pieces.append(entity);
        } else if (piece->length() > XoGeContext::gTol.equalPoint) {
            auto* entity = new XoDbLine(piece->startPoint(), piece->endPoint());
            entity->setNormal(normal);
            entity->setThickness(thickness);
            pieces.append(entity);
        } else {
            // This also skips takeProperties, as pieces.back() would be an earlier entity or not
            // exist.
            continue;
        }
        pieces.back()->takeProperties(&curve);
    }
    return ErrorStatus::Ok;
}
