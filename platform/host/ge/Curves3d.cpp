/*
 * Evaluates, measures and transforms straight curves, arcs and chains in space, and finds their
 * nearest points and crossings. Like in the plane, distances go through paramOf(), which yields a
 * parameter within the curve. An arc has no direction flag: it runs counter-clockwise around its
 * normal, so reversing or mirroring it shows in the normal. A chain owns its curves and lays their
 * intervals end to end in m_starts; its methods translate a chain parameter to a curve and that
 * curve's own parameter, then delegate. Whatever changes the order or interval lengths of the
 * curves has to call layOut() again.
 */
#include "host/ge/Curves3d.h"

#include "host/ge/ArcRange.h"

XoGeCurve3d::~XoGeCurve3d() = default;

XoGePoint3d XoGeCurve3d::evalPoint(double parameter, XoGeVector3d& first) const {
    first = derivative(parameter);
    return evalPoint(parameter);
}
XoGePoint3d XoGeCurve3d::evalPoint(double parameter, XoGeVector3d& first, XoGeVector3d& second) const {
    second = derivative(parameter, 2);
    return evalPoint(parameter, first);
}
double XoGeCurve3d::length() const {
    const XoGeInterval range = interval();
    return range.length() >= kXoGeEndless ? kXoGeEndless : length(range.lowerBound(), range.upperBound());
}
bool XoGeCurve3d::isClosed(const XoGeTol& tol) const {
    // An endless curve is ruled out before its ends are evaluated. A segment without length counts
    // as closed.
    return interval().length() < kXoGeEndless && startPoint().isEqualTo(endPoint(), tol);
}
bool XoGeCurve3d::isOn(const XoGePoint3d& point, const XoGeTol& tol) const {
    return distanceTo(point) <= tol.at(point).equalPoint;
}
std::vector<XoGePoint3d> XoGeCurve3d::getSamplePoints(int count) const {
    std::vector<XoGePoint3d> points;
    const XoGeInterval range = interval();
    // The step divides by count - 1, so fewer than two points can't be spaced.
    if (range.length() >= kXoGeEndless || count < 2)
        return points;
    // Both ends are included, and the spacing is even in the parameter. On a chain this isn't an
    // even spacing by length: a short and a long segment get equally many steps.
    for (int i = 0; i < count; ++i)
        points.push_back(evalPoint(range.lowerBound() + range.length() * i / (count - 1)));
    return points;
}

// Finding the nearest points of two curves. Chains are split into their curves, and two straight curves have a direct
// solution. If one curve is an arc, the distance from its points to the other curve is a function of the angle.
// Sampling finds the minima of this function roughly; root finding then narrows them down to the point at which the
// connecting line is perpendicular to the arc.
namespace {

// Collects the best pair found so far. Callers must keep the order of the arguments, since onThis
// belongs to the curve on which closestPoints() was called.
struct NearestPair {
    XoGePoint3d onThis, onOther;
    double distance = 1e300;

    void offer(const XoGePoint3d& a, const XoGePoint3d& b) {
        const double offered = a.distanceTo(b);
        // The margin ignores gains that are mere rounding, so that of several equally near pairs
        // the first one offered stays.
        if (offered < distance - 1e-12 * (1 + offered)) {
            onThis = a;
            onOther = b;
            distance = offered;
        }
    }
};

void pairStraight(const XoGeLinearEnt3d& a, const XoGeLinearEnt3d& b, NearestPair& best) {
    const XoGeVector3d u = a.direction(), v = b.direction(), w = b.pointOnLine() - a.pointOnLine();
    const XoGeVector3d across = u.crossProduct(v);
    const double spread = across.lengthSqrd();
    const XoGeInterval rangeA = a.interval(), rangeB = b.interval();
    // The spread is the squared product of both lengths and the sine of the angle, so this
    // compares the sine with 1e-12, whatever the lengths are. A direction of length zero fails the
    // test too and is left to the ends.
    if (spread > 1e-24 * u.lengthSqrd() * v.lengthSqrd()) {
        // Parameters of the feet of the common perpendicular. For the X axis and a line through
        // (2, -3, 1) along Y, they are 2 and 3, which gives the points (2, 0, 0) and (2, 0, 1).
        const double onA = w.crossProduct(v).dotProduct(across) / spread,
                     onB = w.crossProduct(u).dotProduct(across) / spread;
        // The feet are the answer only if both lie within their curves. Clamping them one by one
        // could miss the nearest pair.
        if (rangeA.contains(onA, 0) && rangeB.contains(onB, 0))
            return best.offer(a.evalPoint(onA), b.evalPoint(onB));
    }
    // The lines are parallel, or one of the nearest points is an end.
    const auto fromA = [&](double t) { best.offer(a.evalPoint(t), b.closestPoint(a.evalPoint(t))); };
    const auto fromB = [&](double t) { best.offer(a.closestPoint(b.evalPoint(t)), b.evalPoint(t)); };
    // An endless line has no end to try. If the lines are parallel, any of its points will do;
    // otherwise this is one more valid pair, which offer() drops if it isn't nearer. A ray
    // contributes its start, a segment both ends.
    fromA(a.kind() == XoGeCurveKind::line ? 0 : rangeA.lowerBound());
    if (a.kind() == XoGeCurveKind::lineSeg)
        fromA(rangeA.upperBound());
    fromB(b.kind() == XoGeCurveKind::line ? 0 : rangeB.lowerBound());
    if (b.kind() == XoGeCurveKind::lineSeg)
        fromB(rangeB.upperBound());
}

void pairArc(const XoGeCircArc3d& arc, const XoGeCurve3d& other, bool arcIsThis, NearestPair& best) {
    // Steps of 5 degrees on a full circle, and finer ones on shorter arcs.
    constexpr int kSteps = 72;
    const double from = arc.startAng(), step = arc.sweep() / kSteps;
    const auto distance = [&](double t) { return other.distanceTo(arc.evalPoint(t)); };
    // Positive where the distance increases with the angle.
    const auto slope = [&](double t) {
        const XoGePoint3d point = arc.evalPoint(t);
        // Half the derivative of the squared distance. It is zero where the connecting line is
        // perpendicular to the arc.
        return (point - other.closestPoint(point)).dotProduct(arc.derivative(t));
    };
    double sampled[kSteps + 1];
    for (int i = 0; i <= kSteps; ++i)
        sampled[i] = distance(from + i * step);
    for (int i = 0; i <= kSteps; ++i) {
        // Keeps samples that are no higher than their neighbours; the first and last have just
        // one. If the distance is constant, as between coaxial circles, each sample passes and
        // offer() keeps the first pair.
        if ((i > 0 && sampled[i - 1] < sampled[i]) || (i < kSteps && sampled[i + 1] < sampled[i]))
            continue;
        // The minimum lies between the neighbouring samples. At the ends of the arc the range is
        // cut off, since angles beyond them aren't part of it.
        double low = from + std::max(i - 1, 0) * step, high = from + std::min(i + 1, kSteps) * step,
               t = from + i * step;
        double slopeLow = slope(low), slopeHigh = slope(high);
        // Without this change of sign there is no root to narrow down, and the sample itself is
        // offered. This is how a minimum at an end of the arc is kept.
        if (slopeLow < 0 && slopeHigh > 0) {
            // The width is relative to the angle, because a double can't resolve less. The limit
            // on the rounds ends the loop in any case.
            for (int round = 0; round < 60 && high - low > 1e-15 * (1 + std::abs(high)); ++round) {
                // Alternates secant steps with halving, which guarantees that the range gets smaller.
                t = round % 2 ? (low + high) / 2 : low - slopeLow * (high - low) / (slopeHigh - slopeLow);
                // Replacing the side with the same sign keeps the root between low and high.
                const double here = slope(t);
                if (here == 0)
                    break;
                (here < 0 ? low : high) = t;
                (here < 0 ? slopeLow : slopeHigh) = here;
            }
        }
        const XoGePoint3d onArc = arc.evalPoint(t), onOther = other.closestPoint(onArc);
        // The arc may be either curve, so the points are put back in the caller's order.
        arcIsThis ? best.offer(onArc, onOther) : best.offer(onOther, onArc);
    }
}

// The order of the tests matters. Chains are split first, on either side and also if nested, and
// arcs are taken next, so that the casts in the last branch only meet straight curves. For two
// arcs, the first is sampled and the second answers with closestPoint().
void pairCurves(const XoGeCurve3d& a, const XoGeCurve3d& b, NearestPair& best) {
    if (const auto* chain = dynamic_cast<const XoGeCompositeCurve3d*>(&a)) {
        for (int i = 0; i < chain->curveCount(); ++i)
            pairCurves(chain->curveAt(i), b, best);
    } else if (const auto* chain = dynamic_cast<const XoGeCompositeCurve3d*>(&b)) {
        for (int i = 0; i < chain->curveCount(); ++i)
            pairCurves(a, chain->curveAt(i), best);
    } else if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(&a)) {
        pairArc(*arc, b, true, best);
    } else if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(&b)) {
        pairArc(*arc, a, false, best);
    } else {
        pairStraight(static_cast<const XoGeLinearEnt3d&>(a), static_cast<const XoGeLinearEnt3d&>(b), best);
    }
}

}  // namespace

void XoGeCurve3d::closestPoints(const XoGeCurve3d& other, XoGePoint3d& onThis, XoGePoint3d& onOther) const {
    NearestPair best;
    pairCurves(*this, other, best);
    onThis = best.onThis, onOther = best.onOther;
}
double XoGeCurve3d::distanceTo(const XoGeCurve3d& other) const {
    XoGePoint3d a, b;
    closestPoints(other, a, b);
    return a.distanceTo(b);
}

bool XoGeLinearEnt3d::isParallelTo(const XoGeLinearEnt3d& other, const XoGeTol& tol) const {
    return m_direction.isParallelTo(other.m_direction, tol);
}
bool XoGeLinearEnt3d::intersectWith(const XoGeLinearEnt3d& other, XoGePoint3d& point, const XoGeTol& tol) const {
    const XoGeVector3d across = m_direction.crossProduct(other.m_direction);
    // The exact test for zero protects the division below, whatever tolerance the caller passes.
    if (across.lengthSqrd() == 0 || isParallelTo(other, tol))
        return false;
    const XoGeVector3d between = other.m_base - m_base;
    const XoGePoint3d meeting =
        evalPoint(between.crossProduct(other.m_direction).dotProduct(across) / across.lengthSqrd());
    // The computed point is the one on this line that is nearest to the other line. The tests
    // therefore reject skew lines as well as crossings beyond an end. `point` is only written on
    // success.
    if (!isOn(meeting, tol) || !other.isOn(meeting, tol))
        return false;
    point = meeting;
    return true;
}
double XoGeLinearEnt3d::paramOf(const XoGePoint3d& point) const {
    const double size = m_direction.lengthSqrd();
    const XoGeInterval range = interval();
    return size > 0 ? std::clamp(m_direction.dotProduct(point - m_base) / size, range.lowerBound(), range.upperBound())
                    : 0;
}
double XoGeLinearEnt3d::length(double from, double to) const {
    return (to - from) * m_direction.length();
}
double XoGeLinearEnt3d::paramAtLength(double from, double distance) const {
    const double size = m_direction.length();
    // Not clamped, so a distance longer than the rest of a segment leads past its end. Without a
    // length there is no way to advance, and the parameter stays.
    return size > 0 ? from + distance / size : from;
}
bool XoGeLinearEnt3d::transformBy(const XoGeMatrix3d& matrix) {
    m_base = matrix * m_base, m_direction = matrix * m_direction;
    return true;
}
XoDbExtents XoGeLinearEnt3d::extents() const {
    XoDbExtents box;
    const XoGeInterval range = interval();
    for (const double t : {range.lowerBound(), range.upperBound()}) {
        const XoGePoint3d end = evalPoint(t);
        // A long direction vector can carry the end of an endless line beyond kXoGeEndless, so
        // each coordinate is limited to it.
        box.addPoint({std::clamp(end.x, -kXoGeEndless, kXoGeEndless), std::clamp(end.y, -kXoGeEndless, kXoGeEndless),
                      std::clamp(end.z, -kXoGeEndless, kXoGeEndless)});
    }
    return box;
}

XoGeCircArc3d::XoGeCircArc3d(const XoGePoint3d& centre, const XoGeVector3d& normal, double radius)
    : XoGeCircArc3d(centre, normal, XoGeContext::gOrthoVector(normal), radius, 0, kFullTurn) {}
// The reference may lean out of the plane; only its part perpendicular to the normal is used.
// evalPoint() needs it perpendicular and of unit length, or the curve wouldn't be a circle.
XoGeCircArc3d::XoGeCircArc3d(const XoGePoint3d& centre, const XoGeVector3d& normal, const XoGeVector3d& reference,
                             double radius, double startAngle, double endAngle)
    : m_centre(centre),
      m_normal(normal.normal()),
      m_reference(reference.orthoProject(normal).normal()),
      m_radius(radius),
      m_start(startAngle),
      m_end(arcEndAngle(startAngle, endAngle)) {}
XoGeCircArc3d::XoGeCircArc3d(const XoGePoint3d& start, const XoGePoint3d& middle, const XoGePoint3d& end) {
    const XoGeVector3d a = middle - start, b = end - start, across = a.crossProduct(b);
    // Radius 0 marks the arc as unusable if the tests below find no circle through the points.
    m_centre = middle, m_radius = 0;
    if (a.isZeroLength() || b.isZeroLength() || a.isParallelTo(end - middle) || across.lengthSqrd() == 0)
        return;
    // The centre relative to the start. For (0, 0, 0), (1, 1, 0), (2, 0, 0), `across` is (0, 0,
    // -2) and the result (8, 0, 0) / 8 = (1, 0, 0).
    const XoGeVector3d toCentre =
        (across.crossProduct(a) * b.lengthSqrd() - across.crossProduct(b) * a.lengthSqrd()) / (2 * across.lengthSqrd());
    m_centre = start + toCentre;
    m_radius = toCentre.length();
    // Taking the normal from the order of the points makes the arc pass through the middle one on
    // its way to the end.
    m_normal = across.normal();
    m_reference = -toCentre / m_radius;
    // Needs the centre, reference and normal from the lines above.
    m_end = m_reference.angleTo(end - m_centre, m_normal);
}

bool XoGeCircArc3d::isFullCircle() const {
    return isFullTurn(m_start, m_end);
}
XoGePlane XoGeCircArc3d::plane() const {
    // With the reference as the first axis, angles in the plane equal the parameters of the arc,
    // and the centre is the origin.
    return {m_centre, m_reference, m_normal.crossProduct(m_reference)};
}
XoGeBoundBlock3d XoGeCircArc3d::boundBlock() const {
    // Boxes the arc in its own plane, then turns the corner and the two sides back into space. The
    // third side is zero because an arc is flat.
    const XoDbExtents flat = XoGeCircArc2d({}, m_radius, m_start, m_end).extents();
    const XoGeVector3d side = m_normal.crossProduct(m_reference);
    return {m_centre + m_reference * flat.minPoint().x + side * flat.minPoint().y,
            m_reference * flat.size().x,
            side * flat.size().y,
            {}};
}
XoDbExtents XoGeCircArc3d::extents() const {
    XoDbExtents box;
    box.addPoint(startPoint());
    box.addPoint(endPoint());
    const XoGeVector3d side = m_normal.crossProduct(m_reference);
    for (const auto& [along, across] :
         {std::pair(m_reference.x, side.x), {m_reference.y, side.y}, {m_reference.z, side.z}})
        for (const double opposite : {0.0, kFullTurn / 2}) {  // where this coordinate is largest and smallest
            // Each coordinate varies as along * cos(t) + across * sin(t), which peaks at this
            // angle and is lowest half a turn later. With along 0 and across 1, that is at a
            // quarter and at three quarters of a turn. For an axis perpendicular to the plane both
            // are 0, and the extra point does no harm.
            const double angle = angleFrom(m_start, std::atan2(across, along) + opposite);
            if (angle < m_end)
                box.addPoint(evalPoint(angle));
        }
    return box;
}
bool XoGeCircArc3d::intersectWith(const XoGeLinearEnt3d& line, int& count, XoGePoint3d& first, XoGePoint3d& second,
                                  const XoGeTol& tol) const {
    const XoGePlane flat = plane();
    std::vector<XoGePoint3d> candidates;
    XoGePoint3d crossing;
    // A line that pierces the plane has one candidate. One that lies in the plane is intersected
    // with the full circle in 2D.
    if (flat.intersectWith(line, crossing, tol)) {
        candidates.push_back(crossing);
    } else if (flat.isOn(line.pointOnLine(), tol)) {
        const XoGePoint2d base = flat.toPlane(line.pointOnLine());
        const XoGeLine2d endless(base, flat.toPlane(line.pointOnLine() + line.direction()) - base);
        for (const XoGePoint2d& point : endless.intersectWith(XoGeCircArc2d({}, m_radius), tol))
            candidates.push_back(flat.toWorld(point));
    }
    // The candidates ignore the ends of both curves, so points off the arc or off a segment or ray
    // are removed here.
    std::erase_if(candidates, [&](const XoGePoint3d& point) { return !isOn(point, tol) || !line.isOn(point, tol); });
    // The count is set even if it is 0, while `first` and `second` keep their values unless there
    // is a point for them.
    count = static_cast<int>(candidates.size());
    if (count > 0)
        first = candidates[0];
    if (count > 1)
        second = candidates[1];
    return count > 0;
}
XoGePoint3d XoGeCircArc3d::evalPoint(double t) const {
    return m_centre + (m_reference * std::cos(t) + m_normal.crossProduct(m_reference) * std::sin(t)) * m_radius;
}
XoGeVector3d XoGeCircArc3d::derivative(double t, int order) const {
    return evalPoint(t + order * kFullTurn / 4) - m_centre;
}
double XoGeCircArc3d::paramOf(const XoGePoint3d& point) const {
    const XoGeVector3d offset = point - m_centre;
    // The dot products drop the part of the offset along the normal, so a point above the plane is
    // treated like its projection.
    const double angle =
        std::atan2(offset.dotProduct(m_normal.crossProduct(m_reference)), offset.dotProduct(m_reference));
    return nearestInArc(m_start, m_end, angleFrom(m_start, angle));
}
bool XoGeCircArc3d::transformBy(const XoGeMatrix3d& matrix) {
    // Transforms the axes of the arc's own plane instead of the world axes. Scaling along the
    // normal alone is therefore accepted, although it is uneven.
    const XoGeVector3d x = matrix * m_reference, y = matrix * m_normal.crossProduct(m_reference);
    const double size = x.length();
    if (size == 0 || std::abs(y.length() - size) > kEvenness * size ||
        std::abs(x.dotProduct(y)) > kEvenness * size * size)
        return false;
    m_centre = matrix * m_centre;
    m_reference = x / size;
    // Derived from the moved axes, so that the arc still runs from x to y after mirroring and the
    // angles needn't change.
    m_normal = x.crossProduct(y).normal();
    m_radius *= size;
    return true;
}
void XoGeCircArc3d::reverse() {
    // The old end becomes angle 0, so it must be read before the angles and the normal change.
    m_reference = (endPoint() - m_centre).normal();
    m_end = sweep(), m_start = 0;
    m_normal = -m_normal;
}

XoGeCompositeCurve3d::XoGeCompositeCurve3d(std::vector<std::unique_ptr<XoGeCurve3d>> curves)
    : m_curves(std::move(curves)) {
    // Needs at least one curve. The chain takes over the lower bound of the first one as its own
    // start.
    layOut(m_curves.front()->interval().lowerBound());
}
XoGeCompositeCurve3d::XoGeCompositeCurve3d(const XoGeCompositeCurve3d& other)
    : XoGeCurve3d(other), m_starts(other.m_starts) {
    for (const auto& curve : other.m_curves)
        m_curves.push_back(curve->copy());
}
// Copies first and swaps afterwards, so assigning a chain to itself works, and a failing copy
// leaves this one intact.
XoGeCompositeCurve3d& XoGeCompositeCurve3d::operator=(const XoGeCompositeCurve3d& other) {
    XoGeCompositeCurve3d copied(other);
    m_curves.swap(copied.m_curves);
    m_starts.swap(copied.m_starts);
    return *this;
}
// Stores one more entry than there are curves; the last is the end of the chain. Intervals 0 to 1
// and 2 to 5 give 0, 1, 4.
void XoGeCompositeCurve3d::layOut(double start) {
    m_starts.assign(1, start);
    for (const auto& curve : m_curves)
        m_starts.push_back(m_starts.back() + curve->interval().length());
}
int XoGeCompositeCurve3d::curveIndexAt(double parameter, double& ownParameter) const {
    // Finds the last start that isn't greater than the parameter, so a joint belongs to the curve
    // after it. Clamping gives the end of the chain to the last curve. With the starts 0, 1, 4 and
    // a second curve from 2 to 5, parameter 3 becomes index 1 and own parameter 4.
    const auto after = std::upper_bound(m_starts.begin(), m_starts.end(), parameter);
    const int index = std::clamp(static_cast<int>(after - m_starts.begin()) - 1, 0, curveCount() - 1);
    ownParameter = m_curves[index]->interval().lowerBound() + parameter - m_starts[index];
    return index;
}
double XoGeCompositeCurve3d::paramOnChain(int index, double ownParameter) const {
    return m_starts[index] + ownParameter - m_curves[index]->interval().lowerBound();
}
XoGePoint3d XoGeCompositeCurve3d::evalPoint(double parameter) const {
    double own;
    const int index = curveIndexAt(parameter, own);
    return m_curves[index]->evalPoint(own);
}
XoGeVector3d XoGeCompositeCurve3d::derivative(double parameter, int order) const {
    double own;
    const int index = curveIndexAt(parameter, own);
    // Intervals are shifted but not stretched on the chain, so the derivative needs no factor.
    return m_curves[index]->derivative(own, order);
}
double XoGeCompositeCurve3d::paramOf(const XoGePoint3d& point) const {
    double best = 0, distance = 1e300;
    for (int i = 0; i < curveCount(); ++i) {
        const double own = m_curves[i]->paramOf(point), here = m_curves[i]->evalPoint(own).distanceTo(point);
        // The margin lets the earlier curve win at a joint, where both are equally near, so the
        // first parameter is returned.
        if (here < distance - 1e-12 * (1 + here)) {
            best = paramOnChain(i, own);
            distance = here;
        }
    }
    return best;
}
double XoGeCompositeCurve3d::length(double from, double to) const {
    if (to < from)
        return -length(to, from);
    double ownFrom, ownTo, sum = 0;
    const int first = curveIndexAt(from, ownFrom), last = curveIndexAt(to, ownTo);
    for (int i = first; i <= last; ++i) {
        const XoGeInterval range = m_curves[i]->interval();
        // Only the first and last curve are cut; those between count in full. If both ends are on
        // one curve, both cuts apply to it.
        sum += m_curves[i]->length(i == first ? ownFrom : range.lowerBound(), i == last ? ownTo : range.upperBound());
    }
    return sum;
}
double XoGeCompositeCurve3d::paramAtLength(double from, double distance) const {
    double own;
    int index = curveIndexAt(from, own);
    for (;; ++index) {
        const XoGeInterval range = m_curves[index]->interval();
        const double left = m_curves[index]->length(own, range.upperBound());
        // The last curve takes whatever is left, even past its end. With segments of length 3 and
        // 4, distance 5 from the start leaves 2 for the second, which is its middle and 1.5 on the
        // chain.
        if (distance <= left || index + 1 == curveCount())
            return paramOnChain(index, m_curves[index]->paramAtLength(own, distance));
        distance -= left;
        own = m_curves[index + 1]->interval().lowerBound();
    }
}
bool XoGeCompositeCurve3d::transformBy(const XoGeMatrix3d& matrix) {
    // Works on a copy, because a later curve may refuse the matrix after earlier ones have moved.
    // m_starts stays valid, as a transformation doesn't change the intervals.
    XoGeCompositeCurve3d moved(*this);
    for (const auto& curve : moved.m_curves)
        if (!curve->transformBy(matrix))
            return false;
    m_curves.swap(moved.m_curves);
    return true;
}
void XoGeCompositeCurve3d::reverse() {
    std::reverse(m_curves.begin(), m_curves.end());
    for (const auto& curve : m_curves)
        curve->reverse();
    // The interval lengths now follow in the opposite order, so the starts 0, 1, 4 become 0, 3, 4.
    // The chain keeps its first parameter.
    layOut(m_starts.front());
}
XoDbExtents XoGeCompositeCurve3d::extents() const {
    XoDbExtents box;
    for (const auto& curve : m_curves)
        box.addExt(curve->extents());
    return box;
}
