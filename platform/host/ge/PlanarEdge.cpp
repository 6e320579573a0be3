/*
 * Derives the measures of a line or arc from its two ends and its bulge, so nothing is cached and
 * no calls depend on an order. Most arc formulas scale or turn the chord; fractionAt, directionAt
 * and pointRunning start from the tangent that XoGeCarrier2d gives at the start. box builds on
 * pointRunning, and part on at. The ring functions at the end combine the results of the single
 * edges and give zero or an empty box for an empty ring.
 */
#include "host/ge/PlanarEdge.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/ge/Carrier.h"

void XoGeBox2d::add(const XoGePoint2d& point) {
    minX = std::min(minX, point.x), minY = std::min(minY, point.y);
    maxX = std::max(maxX, point.x), maxY = std::max(maxY, point.y);
}

void XoGeBox2d::add(const XoGeBox2d& box) {
    minX = std::min(minX, box.minX), minY = std::min(minY, box.minY);
    maxX = std::max(maxX, box.maxX), maxY = std::max(maxY, box.maxY);
}

double XoGeBox2d::soundTolerance(double tol) const {
    // The largest distance from an axis sets the limit: with coordinates up to 1e6, a `tol` of
    // 1e-9 becomes 1e-6. The last value keeps the result positive if all else is 0.
    return std::max({tol, 1e-12 * std::max({-minX, -minY, maxX, maxY}), 1e-300});
}

double XoGeEdge2d::sweep() const {
    return 4 * std::atan(bulge);
}

double XoGeEdge2d::radius() const {
    return isLine() ? kXoGeEndless : chord().length() * (1 + bulge * bulge) / (4 * std::abs(bulge));
}

XoGePoint2d XoGeEdge2d::centre() const {
    // Only for arcs, since it divides by the bulge. Beyond half a turn the factor changes sign,
    // which moves the centre across the chord.
    return start + chord() / 2 + chord().perpVector() * ((1 - bulge * bulge) / (4 * bulge));
}

XoGePoint2d XoGeEdge2d::middle() const {
    return start + chord() / 2 - chord().perpVector() * (bulge / 2);
}

XoGePoint2d XoGeEdge2d::at(double fraction) const {
    if (isLine() || fraction <= 0 || fraction >= 1)
        return fraction >= 1 ? end : start + chord() * std::max(fraction, 0.0);
    // The chord from the start to the point is the whole chord, shortened and rotated by half the remaining sweep.
    const double half = sweep() / 2;
    // Half a turn from (0,0) to (2,0) with bulge 1: fraction 0.5 turns the chord by -45 degrees
    // and scales it by 0.707, which gives (1,-1).
    return start + chord().rotateBy(half * (fraction - 1)) * (std::sin(half * fraction) / std::sin(half));
}

double XoGeEdge2d::fractionAt(const XoGePoint2d& point) const {
    const XoGeVector2d toPoint = point - start;
    if (isLine()) {
        const double squared = chord().lengthSqrd();
        return squared > 0 ? std::clamp(toPoint.dotProduct(chord()) / squared, 0.0, 1.0) : 0;
    }
    const XoGeCarrier2d carrier(*this);
    const double curvature = std::abs(carrier.curvature), side = bulge > 0 ? 1 : -1;
    double angle = std::atan2(toPoint.dotProduct(carrier.tangent()) * curvature,
                              1 - toPoint.dotProduct(carrier.normal) * side * curvature);
    const double whole = std::abs(sweep()), turn = 2 * std::numbers::pi;
    if (angle < 0)
        angle += turn;
    if (angle <= whole)
        return angle / whole;
    // Past the arc, the nearer end wins. For a quarter turn, a point at 200 degrees is 110 past
    // the end but 160 before the start, so it gets 1.
    return angle - whole < turn - angle ? 1 : 0;
}

XoGeVector2d XoGeEdge2d::directionAt(double fraction) const {
    const XoGeCarrier2d carrier(*this);
    return isLine() ? carrier.tangent() : carrier.tangent().rotateBy(sweep() * fraction);
}

std::optional<XoGePoint2d> XoGeEdge2d::pointRunning(const XoGeVector2d& direction) const {
    const XoGeCarrier2d carrier(*this);
    if (carrier.curvature == 0)
        return {};
    const XoGeVector2d unit = direction / direction.length();
    const double sine = carrier.tangent().crossProduct(unit), cosine = carrier.tangent().dotProduct(unit);
    // Both forms equal 1 - cosine; the first avoids cancellation when the directions nearly agree.
    const double away = cosine > 0 ? sine * sine / (1 + cosine) : 1 - cosine;
    const XoGeVector2d toPoint = (carrier.tangent() * sine + carrier.normal * away) / carrier.curvature;
    // A counter-clockwise arc lies to the right of its chord, a clockwise one to the left. The
    // ends themselves give 0 and are rejected too, so callers must consider them separately, as
    // box does.
    if (chord().crossProduct(toPoint) * bulge >= 0)
        return {};  // on the rest of the circle
    return start + toPoint;
}

double XoGeEdge2d::length() const {
    const double straight = chord().length();
    if (isLine())
        return straight;
    const double half = 2 * std::atan(std::abs(bulge));
    return half < 1e-4 ? straight * (1 + half * half / 6) : straight * half / std::sin(half);
}

double XoGeEdge2d::areaBeside() const {
    const double b = bulge, b2 = b * b;
    // For flat arcs the closed form subtracts nearly equal terms, so a series replaces it. With
    // bulge 1 and chord 2 the share is pi / 8 and the area pi / 2, half a unit disc.
    const double share = std::abs(b) < 0.02 ? b * (1. / 3 + b2 * (1. / 15 - b2 * (1. / 105 - b2 / 315)))
                                            : ((1 + b2) * (1 + b2) * std::atan(b) - b * (1 - b2)) / (8 * b2);
    return chord().lengthSqrd() * share;
}

XoGeBox2d XoGeEdge2d::box() const {
    XoGeBox2d box;
    box.add(start);
    box.add(end);
    if (isLine())
        return box;
    // An arc can extend beyond its ends only where it runs parallel to an axis. Both ways are
    // tried because a long arc can have a lowest and a highest turning point.
    for (const double way : {1, -1}) {
        if (const auto turn = pointRunning({way, 0})) {
            box.minY = std::min(box.minY, turn->y);
            box.maxY = std::max(box.maxY, turn->y);
        }
        if (const auto turn = pointRunning({0, way})) {
            box.minX = std::min(box.minX, turn->x);
            box.maxX = std::max(box.maxX, turn->x);
        }
    }
    return box;
}

XoGeEdge2d XoGeEdge2d::reversed() const {
    return {end, start, -bulge, marks, source, group};
}

XoGeEdge2d XoGeEdge2d::part(double from, double to) const {
    // The bulge follows from the share of the sweep: the first half of an arc with bulge 1 gets
    // tan(pi / 8), about 0.414. Both fractions must be within 0 to 1, because `at` clamps them but
    // the bulge doesn't.
    return {at(from), at(to), isLine() ? 0 : std::tan(std::atan(bulge) * (to - from)), marks, source, group};
}

double signedArea(const XoGeRing2d& ring) {
    double twice = 0, beside = 0;
    for (const auto& edge : ring) {  // relative to a point of the ring, for accuracy far from the origin
        twice += (edge.start - ring.front().start).crossProduct(edge.end - ring.front().start);
        if (!edge.isLine())
            beside += edge.areaBeside();
    }
    return twice / 2 + beside;
}

double length(const XoGeRing2d& ring) {
    double sum = 0;
    for (const auto& edge : ring)
        sum += edge.length();
    return sum;
}

XoGeBox2d boxOf(const XoGeRing2d& ring) {
    XoGeBox2d box;
    for (const auto& edge : ring)
        box.add(edge.box());
    return box;
}

XoGeRing2d reversed(const XoGeRing2d& ring) {
    XoGeRing2d result;
    result.reserve(ring.size());
    // Order and edges must both be reversed, or the ends would no longer meet.
    for (auto edge = ring.rbegin(); edge != ring.rend(); ++edge)
        result.push_back(edge->reversed());
    return result;
}
