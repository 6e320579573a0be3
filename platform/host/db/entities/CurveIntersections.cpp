/*
 * Finds where two sets of linework meet, and reduces entities to such sets of segments, rays,
 * lines and arcs. An entity supplies the pieces of its own curve if other lines meet it there, or
 * else what it draws. overlappingBoxes selects the pairs that can meet, intersectPieces finds the
 * points of each pair, and dropRepeated merges points found more than once. The points are ordered
 * by the piece of the first set, then by that of the second, then along the first piece, so
 * swapping the arguments can change the order.
 */
#include "host/db/entities/CurveIntersections.h"

#include "host/db/entities/Curve.h"
#include "host/gi/DrawRecorder.h"

namespace {

// With step 2 the points are separate pairs, 0-1 and 2-3; with step 1 they form one connected
// line. Fewer than two points add nothing.
void addPolyline(const std::vector<XoGePoint3d>& points, size_t step, bool isClosed, XoDbLinework& linework) {
    for (size_t i = 0; i + 1 < points.size(); i += step)
        linework.push_back(std::make_unique<XoGeLineSeg3d>(points[i], points[i + 1]));
    // With only two points, the closing segment would repeat the first one backwards.
    if (isClosed && points.size() > 2)
        linework.push_back(std::make_unique<XoGeLineSeg3d>(points.back(), points.front()));
}

void addRecord(const XoGiRecord& record, XoDbLinework& linework) {
    switch (record.kind) {
        case XoGiRecordKind::Arc:
            // The recorder and its records are gone once xodbLineworkOf returns, so the linework
            // needs a copy.
            linework.push_back(record.arc->copy());
            break;
        case XoGiRecordKind::Xline:
            linework.push_back(std::make_unique<XoGeLine3d>(record.points[0], record.points[1]));
            break;
        case XoGiRecordKind::Ray:
            linework.push_back(std::make_unique<XoGeRay3d>(record.points[0], record.points[1]));
            break;
        case XoGiRecordKind::Text:  // each stroke has two points
            addPolyline(record.points, 2, false, linework);
            break;
        case XoGiRecordKind::Polyline:
        case XoGiRecordKind::Polygon:
            addPolyline(record.points, 1, record.isClosed || record.kind == XoGiRecordKind::Polygon, linework);
            break;
    }
}

// Continues the piece infinitely beyond one of its ends.
std::unique_ptr<XoGeCurve3d> extended(const XoGeCurve3d& piece, bool atStart) {
    // A segment without length has no direction to continue in and is copied below. The rays begin
    // at the opposite end, so they cover the piece as well.
    if (piece.kind() == XoGeCurveKind::lineSeg && piece.length() > 0)
        return atStart ? std::make_unique<XoGeRay3d>(piece.endPoint(), piece.startPoint())
                       : std::make_unique<XoGeRay3d>(piece.startPoint(), piece.endPoint());
    if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(&piece))
        return std::make_unique<XoGeCircArc3d>(arc->center(), arc->normal(), arc->refVec(), arc->radius(),
                                               arc->startAng(), arc->startAng());
    return piece.copy();
}

void intersectArcs(const XoGeCircArc3d& a, const XoGeCircArc3d& b, const XoGeTol& tol,
                   std::vector<XoGePoint3d>& found) {
    const XoGePlane plane = a.plane();
    const XoGeVector3d direction = a.normal().crossProduct(b.normal());
    if (!a.normal().isParallelTo(b.normal())) {
        // The circles can meet only on the line where their planes intersect.
        const double spread = direction.lengthSqrd();
        // The base is the point where the planes meet that lies straight across from the center of
        // a. With normals Z and X and centers (0, 0, 0) and (3, 0, 0), direction is Y, toB is 3
        // and the base is (3, 0, 0).
        const double toB = (b.center() - a.center()).dotProduct(b.normal());
        const XoGePoint3d base = a.center() + direction.crossProduct(a.normal()) * (toB / spread);
        int count = 0;
        XoGePoint3d points[2];
        // This finds points on a only. The isOn tests in intersectPieces drop those that are not
        // on b.
        if (a.intersectWith(XoGeLine3d(base, direction), count, points[0], points[1], tol))
            found.insert(found.end(), points, points + count);
    } else if (plane.isOn(b.center(), tol)) {
        // Works in the plane of a, with its center as the origin. Both are taken as full circles
        // here; their real angles count only in the isOn tests of intersectPieces. Circles in
        // different parallel planes give nothing.
        const XoGeCircArc2d circle({}, a.radius()), other(plane.toPlane(b.center()), b.radius());
        for (const XoGePoint2d& point : circle.intersectWith(other, tol))
            found.push_back(plane.toWorld(point));
    }
}

// Each piece must be an arc or a linear entity, since whatever is not an arc is cast to the latter
// without a check.
void intersectPieces(const XoGeCurve3d& a, const XoGeCurve3d& b, std::vector<XoGePoint3d>& found) {
    const auto* arcA = dynamic_cast<const XoGeCircArc3d*>(&a);
    const auto* arcB = dynamic_cast<const XoGeCircArc3d*>(&b);
    const XoGePoint3d ofA = arcA ? arcA->center() : static_cast<const XoGeLinearEnt3d&>(a).pointOnLine();
    const XoGePoint3d ofB = arcB ? arcB->center() : static_cast<const XoGeLinearEnt3d&>(b).pointOnLine();
    const XoGeTol tolA = XoGeContext::gTol.at(ofA), tolB = XoGeContext::gTol.at(ofB);
    // The larger tolerance applies, so the result doesn't depend on which piece comes first.
    const XoGeTol tol = tolA.equalPoint > tolB.equalPoint ? tolA : tolB;

    std::vector<XoGePoint3d> candidates;
    if (arcA && arcB) {
        intersectArcs(*arcA, *arcB, tol, candidates);
    } else if (arcA || arcB) {
        int count = 0;
        XoGePoint3d points[2];
        const auto& line = static_cast<const XoGeLinearEnt3d&>(arcA ? b : a);
        if ((arcA ? arcA : arcB)->intersectWith(line, count, points[0], points[1], tol))
            candidates.assign(points, points + count);
    } else {
        XoGePoint3d point;
        if (static_cast<const XoGeLinearEnt3d&>(a).intersectWith(static_cast<const XoGeLinearEnt3d&>(b), point, tol))
            candidates.push_back(point);
    }
    // The ends are also candidates, since pieces that overlap or touch at their ends have no other intersections.
    for (const XoGeCurve3d* piece : {&a, &b}) {
        const XoGeInterval range = piece->interval();
        // An infinite side has no end point to add.
        if (range.lowerBound() > -kXoGeEndless)
            candidates.push_back(piece->startPoint());
        if (range.upperBound() < kXoGeEndless)
            candidates.push_back(piece->endPoint());
    }
    std::vector<std::pair<double, XoGePoint3d>> meetings;
    // Each candidate must lie on both pieces. For segments from 0 to 10 and from 4 to 15 on one
    // line, the ends 0 and 15 drop out, and 4 and 10 remain.
    for (const XoGePoint3d& point : candidates)
        if (a.isOn(point, tol) && b.isOn(point, tol))
            meetings.emplace_back(a.paramOf(point), point);
    std::sort(meetings.begin(), meetings.end(), [](const auto& x, const auto& y) { return x.first < y.first; });
    for (const auto& [parameter, point] : meetings)
        found.push_back(point);
}

// The index refers to the unsorted linework, so a piece can still be found after the boxes are
// sorted.
struct Boxed {
    XoDbExtents box;
    uint32_t index;
};

std::vector<Boxed> boxesByX(const XoDbLinework& linework) {
    std::vector<Boxed> boxes;
    for (size_t i = 0; i < linework.size(); ++i)
        boxes.push_back({linework[i]->extents(), static_cast<uint32_t>(i)});
    std::sort(boxes.begin(), boxes.end(),
              [](const Boxed& a, const Boxed& b) { return a.box.minPoint().x < b.box.minPoint().x; });
    return boxes;
}

// Returns the pairs of pieces whose boxes overlap. A sweep along X keeps a list of the boxes at its position.
std::vector<std::pair<uint32_t, uint32_t>> overlappingBoxes(const XoDbLinework& a, const XoDbLinework& b) {
    constexpr double kSlack = 1e-5;  // above the tolerance, since the box of a line parallel to an axis has no width
    const std::vector<Boxed> boxes[2] = {boxesByX(a), boxesByX(b)};
    std::vector<const Boxed*> open[2];
    std::vector<std::pair<uint32_t, uint32_t>> pairs;
    size_t at[2] = {0, 0};
    while (at[0] < boxes[0].size() || at[1] < boxes[1].size()) {
        // Takes the next box by its left side from either list, as in a merge. On a tie the first
        // list goes first.
        const int side = at[1] == boxes[1].size() || (at[0] < boxes[0].size() && boxes[0][at[0]].box.minPoint().x <=
                                                                                     boxes[1][at[1]].box.minPoint().x)
                             ? 0
                             : 1;
        const Boxed& entering = boxes[side][at[side]++];
        // A box that ends before the entering one can't meet later ones either, since they begin
        // no further left.
        std::erase_if(open[1 - side],
                      [&](const Boxed* box) { return box->box.maxPoint().x + kSlack < entering.box.minPoint().x; });
        // Each pair is found once, when the later of its two boxes enters. The index into a comes
        // first, whichever side is entering.
        for (const Boxed* box : open[1 - side])
            if (box->box.meets(entering.box, kSlack))
                pairs.emplace_back(side ? box->index : entering.index, side ? entering.index : box->index);
        open[side].push_back(&entering);
    }
    // The sweep finds pairs in the order of X. Sorting restores the order of the pieces, which
    // decides the order of the points.
    std::sort(pairs.begin(), pairs.end());
    return pairs;
}

// Removes all but the first of equal points, and keeps the order.
void dropRepeated(std::vector<XoGePoint3d>& points) {
    std::vector<size_t> byX(points.size());
    std::iota(byX.begin(), byX.end(), 0);
    std::sort(byX.begin(), byX.end(), [&](size_t a, size_t b) { return points[a].x < points[b].x; });
    std::vector<bool> isRepeated(points.size());
    for (size_t i = 0; i < byX.size(); ++i) {
        const XoGeTol tol = XoGeContext::gTol.at(points[byX[i]]);
        const double reach = 4 * tol.equalPoint;  // equal points of different pieces differ by rounding
        // The sorting by X lets the search stop at the first point beyond reach, so not all pairs
        // are compared.
        for (size_t k = i + 1; k < byX.size() && points[byX[k]].x - points[byX[i]].x <= reach; ++k)
            if (points[byX[k]].isEqualTo(points[byX[i]], {reach, tol.equalVector}))
                isRepeated[std::max(byX[i], byX[k])] = true;
    }
    size_t kept = 0;
    for (size_t i = 0; i < points.size(); ++i)
        if (!isRepeated[i])
            points[kept++] = points[i];
    points.resize(kept);
}

}  // namespace

XoDbLinework xodbSegmentsOf(const XoGeCurve3d& curve, bool isExtended) {
    XoDbLinework pieces;
    if (const auto* chain = dynamic_cast<const XoGeCompositeCurve3d*>(&curve))
        for (int i = 0; i < chain->curveCount(); ++i)
            pieces.push_back(chain->curveAt(i).copy());
    else
        pieces.push_back(curve.copy());
    if (isExtended && !curve.isClosed()) {
        auto beyondStart = extended(*pieces.front(), true);
        // This has to come before beyondStart is added, while pieces.back() is still the last
        // piece of the curve.
        pieces.push_back(extended(*pieces.back(), false));
        pieces.push_back(std::move(beyondStart));
    }
    return pieces;
}

XoDbLinework xodbLineworkOf(const XoDbEntity& entity, bool isExtended) {
    // A curve without geometry falls through to the recording, as does one that others meet only
    // in what it draws. There, isExtended has no effect.
    if (const auto* curve = xoCast<XoDbCurve>(&entity); curve && curve->hasEdgeOnCurve())
        if (const auto geCurve = curve->geCurve())
            return xodbSegmentsOf(*geCurve, isExtended);
    XoGiRecorder recorder(entity.database(), kXoGiExtentsOrExplode);
    recorder.setView(XoGiSurroundings::get().viewInfo(0));
    recorder.setHonourLayers(true);
    recorder.draw(const_cast<XoDbEntity*>(&entity));
    // If nothing was recorded with the layers honoured, a second attempt ignores them, so an
    // entity hidden by its layer still gets linework.
    if (recorder.records().empty()) {
        recorder.setHonourLayers(false);
        recorder.draw(const_cast<XoDbEntity*>(&entity));
    }
    XoDbLinework linework;
    for (const XoGiRecord& record : recorder.records())
        addRecord(record, linework);
    return linework;
}

std::vector<XoGePoint3d> xodbIntersections(const XoDbLinework& a, const XoDbLinework& b) {
    std::vector<XoGePoint3d> points;
    for (const auto& [ofA, ofB] : overlappingBoxes(a, b))
        intersectPieces(*a[ofA], *b[ofB], points);
    // Done once for all pairs, since a line through a corner meets both pieces that share it.
    dropRepeated(points);
    return points;
}
