/*
 * Measures along a host curve and gives a frame at each distance from its start. The factories
 * refuse unsuitable curves and build a shape that the object owns; the other methods work on that
 * shape and not on the drawing. frameAt() and extendedDistanceOf() are counterparts, and both
 * continue an open curve straight beyond its ends. distanceAfter() and isMotionOf() compare the
 * curve with its former shape edge by edge.
 */
#include "base/anchors/HostCurve.h"

#include <algorithm>
#include <cmath>

#include "base/anchors/Frames.h"
#include "base/entity/DbEntity.h"
#include "base/geometry/Constants.h"
#include "host/db/Opened.h"
#include "host/db/entities/Arcs.h"
#include "host/db/entities/Lines.h"
#include "host/ge/ArcRange.h"

namespace {

// Cutting an arc recomputes its centre, which loses more digits than the global tolerance allows in most units.
constexpr double kOnCurveTolerance = 1e-6;
constexpr int kSampleCount = 9;

// A curve that is not a chain is its own single edge. The pointers are borrowed and hold only as
// long as the curve lives.
std::vector<const XoGeCurve3d*> edgesOf(const XoGeCurve3d& curve) {
    const auto* const chain = dynamic_cast<const XoGeCompositeCurve3d*>(&curve);
    std::vector<const XoGeCurve3d*> edges;
    for (int i = 0; chain && i < chain->curveCount(); ++i)
        edges.push_back(&chain->curveAt(i));
    return chain ? edges : std::vector{&curve};
}

}  // namespace

std::unique_ptr<XoGeCurve3d> Zel::measuredCurve(const XoDbCurve& curve) {
    std::unique_ptr<XoGeCurve3d> shape = curve.geCurve();
    const bool isRound = curve.isKindOf(XoDbCircle::desc()) || curve.isKindOf(XoDbArc::desc());
    if (!shape || !isRound)
        return shape;
    const XoGeMatrix3d frame = curve.frame();
    // The circle is rebuilt to start on the X axis of its frame, so distances on it turn with the
    // entity.
    if (const auto* const circle = xoCast<XoDbCircle>(&curve))
        shape = std::make_unique<XoGeCircArc3d>(circle->center(), circle->normal(), frame * XoGeVector3d::kXAxis,
                                                circle->radius(), 0, kFullTurn);
    // In a mirrored frame the distances run the other way round.
    if (frame.det() < 0)
        shape->reverse();
    return shape;
}

// The curve must not be null. Length and closedness are read from m_curve, so that member has to
// be declared before them.
ZelHostCurve::ZelHostCurve(std::unique_ptr<XoGeCurve3d> curve, const XoGeVector3d& up, bool isMirrored)
    : m_curve(std::move(curve)),
      m_up(up),
      m_isMirrored(isMirrored),
      m_length(m_curve->length()),
      m_isClosed(m_curve->isClosed()) {}

std::optional<ZelHostCurve> ZelHostCurve::of(const XoDbCurve& host) {
    // Product entities can decline to be hosts; ofBase() does not ask them.
    const auto* const product = xoCast<ZelDbEntity>(&host);
    return product && !product->isAnchorHostCurve() ? std::nullopt : ofBase(host);
}

std::optional<ZelHostCurve> ZelHostCurve::ofBase(const XoDbCurve& base) {
    std::unique_ptr<XoGeCurve3d> curve = Zel::measuredCurve(base);
    // Written as a negated range so that a length that is not a number is refused too.
    if (!curve || !(curve->length() > ZelGe::smallLength && curve->length() < kXoGeEndless))
        return std::nullopt;
    const auto* const line = xoCast<XoDbLine>(&base);
    // Product entities are never reported as mirrored, whatever their frame.
    const bool isMirrored = !base.isKindOf(ZelDbEntity::desc()) && base.frame().det() < 0;
    return ZelHostCurve(std::move(curve), line ? line->normal() : base.getEcs() * XoGeVector3d::kZAxis, isMirrored);
}

std::optional<ZelHostCurve> ZelHostCurve::of(XoDbObjectId host) {
    const XoDbOpened<XoDbCurve> curve(host);
    return curve ? of(*curve) : std::nullopt;
}

std::optional<ZelHostCurve> ZelHostCurve::ofBase(XoDbObjectId base) {
    const XoDbOpened<XoDbCurve> curve(base);
    return curve ? ofBase(*curve) : std::nullopt;
}

XoGeMatrix3d ZelHostCurve::frameAt(double distance) const {
    // With a length of 10, -3 becomes 7 and 23 becomes 3. Exactly 10 is left alone and stays at
    // the end.
    if (m_isClosed && (distance < 0 || distance > m_length))
        distance -= m_length * std::floor(distance / m_length);
    const double onCurve = std::clamp(distance, 0.0, m_length);
    const XoGeInterval range = m_curve->interval();
    // The parameter found for the full length can exceed the range by a rounding error.
    const double parameter = std::min(m_curve->paramAtLength(range.lowerBound(), onCurve), range.upperBound());

    XoGeVector3d along = directionAt(parameter).normal();
    if (along.isZeroLength())
        along = m_up.perpVector();
    // Left is undefined where the curve runs along its up direction, so some perpendicular serves
    // there.
    const XoGeVector3d left = along.isParallelTo(m_up) ? along.perpVector() : m_up.crossProduct(along).normal();
    // Beyond an end of an open curve the origin continues along the tangent: with a length of 10,
    // a distance of 12 lies 2 past the end point.
    const XoGePoint3d origin = m_curve->evalPoint(parameter) + along * (distance - onCurve);
    return XoGeMatrix3d().setCoordSystem(origin, along, left, along.crossProduct(left));
}

// At a corner the later direction holds. Rounding errors can bring a distance to either side of it, so the direction
// after the corner already counts just before it.
XoGeVector3d ZelHostCurve::directionAt(double parameter) const {
    const auto* const chain = dynamic_cast<const XoGeCompositeCurve3d*>(m_curve.get());
    if (!chain)
        return m_curve->derivative(parameter);
    const double tolerance =
        std::max(kOnCurveTolerance, XoGeContext::gTol.at(m_curve->evalPoint(parameter)).equalPoint);
    const int count = chain->curveCount();
    double onPiece = 0;
    int index = chain->curveIndexAt(parameter, onPiece);
    const auto isAtEnd = [&] {
        const XoGeCurve3d& piece = chain->curveAt(index);
        return piece.length(onPiece, piece.interval().upperBound()) <= tolerance;
    };
    // Also passes over pieces shorter than the tolerance. The counter ends the loop if a closed
    // chain consists of nothing else, and the last piece of an open chain keeps its own direction.
    for (int skipped = 0; skipped < count && isAtEnd() && (index + 1 < count || m_isClosed); ++skipped) {
        index = (index + 1) % count;
        onPiece = chain->curveAt(index).interval().lowerBound();
    }
    return chain->curveAt(index).derivative(onPiece);
}

XoGePoint3d ZelHostCurve::pointAt(double distance) const {
    return Zel::originOf(frameAt(distance));
}

double ZelHostCurve::distanceOf(const XoGePoint3d& point) const {
    return m_curve->length(m_curve->interval().lowerBound(), m_curve->paramOf(point));
}

bool ZelHostCurve::isInFirstHalf(const XoGePoint3d& point) const {
    const XoGeInterval range = m_curve->interval();
    // Compares parameters, not lengths.
    return m_curve->paramOf(point) < (range.lowerBound() + range.upperBound()) / 2;
}

double ZelHostCurve::extendedDistanceOf(const XoGePoint3d& point) const {
    const double distance = distanceOf(point);
    const bool isAtEnd = !m_isClosed && (distance <= kOnCurveTolerance || distance >= m_length - kOnCurveTolerance);
    if (!isAtEnd)
        return distance;
    const XoGeMatrix3d end = frameAt(distance);
    // Adds how far the point lies beyond the end, measured along the tangent. A point 3 behind the
    // start of a line gives -3, which frameAt() leads back to the same place.
    return distance + (point - Zel::originOf(end)).dotProduct(end * XoGeVector3d::kXAxis);
}

bool ZelHostCurve::isMotionOf(const ZelHostCurve& former) const {
    const XoGeVector3d motion = startPoint() - former.startPoint();
    // Both ends of each edge must have moved by the same vector as the start, so a rotation does
    // not pass. The lengths tell apart arcs that share their ends but bulge differently.
    return std::ranges::equal(edgesOf(*m_curve), edgesOf(*former.m_curve), [&](const auto* edge, const auto* before) {
        return Zel::isSamePlace(before->startPoint() + motion, edge->startPoint()) &&
               Zel::isSamePlace(before->endPoint() + motion, edge->endPoint()) &&
               std::abs(before->length() - edge->length()) <= kOnCurveTolerance;
    });
}

double ZelHostCurve::distanceAfter(const ZelHostCurve& former, double distance) const {
    // Must come first, because the loop below uses up the distance.
    const XoGePoint3d place = former.pointAt(distance);
    const std::vector<const XoGeCurve3d*> edges = edgesOf(*m_curve), formerEdges = edgesOf(*former.m_curve);
    if (edges.size() != formerEdges.size())
        return distanceOf(place);
    size_t index = 0;
    double start = 0;
    // Finds the edge and leaves the distance within it. With former edges of 4 and 6, a distance
    // of 7 becomes 3 on the second edge, and start is the new length of the first. The last edge
    // takes whatever remains.
    for (; index + 1 < edges.size() && distance > formerEdges[index]->length(); ++index) {
        distance -= formerEdges[index]->length();
        start += edges[index]->length();
    }
    const XoGeCurve3d &before = *formerEdges[index], &after = *edges[index];
    // What was at a corner stays at that corner, however the edges beside it changed. The ends of
    // an open curve are not corners.
    if (std::abs(distance) <= kOnCurveTolerance && (index > 0 || m_isClosed))
        return start;
    if (std::abs(distance - before.length()) <= kOnCurveTolerance && (index + 1 < edges.size() || m_isClosed))
        return start + after.length();
    const double startMoved = before.startPoint().distanceTo(after.startPoint());
    const double endMoved = before.endPoint().distanceTo(after.endPoint());
    // Measures from the end that moved less. If the start of an edge of 10 is pulled in to leave
    // 8, a distance of 7 becomes 5, still 3 from the end.
    const double kept = start + distance + (startMoved > endMoved ? after.length() - before.length() : 0);
    const bool isOneEndMoved = std::abs(startMoved - endMoved) > XoGeContext::gTol.at(after.startPoint()).equalPoint;
    const bool isSingleEdge = edges.size() == 1 && !m_isClosed;
    if ((isSingleEdge && isOneEndMoved) || Zel::isSamePlace(pointAt(kept), place))
        return kept;
    // Otherwise the share of the edge is kept: 3 of 6 becomes 4 of 8. An edge without length gives
    // its start.
    return start + (before.length() > 0 ? distance * after.length() / before.length() : 0);
}

bool ZelHostCurve::contains(const XoGePoint3d& point) const {
    return m_curve->distanceTo(point) <= std::max(kOnCurveTolerance, XoGeContext::gTol.equalPoint);
}

bool ZelHostCurve::contains(const ZelHostCurve& piece) const {
    // The piece is compared at sample points, not along its whole length.
    return std::ranges::all_of(piece.m_curve->getSamplePoints(kSampleCount),
                               [&](const XoGePoint3d& point) { return contains(point); });
}

bool Zel::pointSideOfLine(const XoGePoint3d& point, const XoGePoint3d& onLine, const XoGeVector3d& direction,
                          const XoGeVector3d& up) {
    // True to the left of the direction as seen from above, and also for a point on the line
    // itself.
    return direction.crossProduct(point - onLine).dotProduct(up) >= 0;
}
