/*
 * Evaluates, measures, transforms and intersects lines, segments and arcs in a plane. Distances
 * and isOn() rest on paramOf(), which brings the parameter of a point into the interval of the
 * curve. intersectWith() collects candidates from the unbounded line or full circle behind each
 * curve, adds the ends and lets isOn() of both curves decide. An arc is held as centre, unit
 * reference vector, radius, angle range and direction. A constructor that finds no arc leaves
 * radius 0, so callers have to ask isValid() first.
 */
#include "host/ge/Curves2d.h"

#include "host/ge/ArcRange.h"

XoGeCurve2d::~XoGeCurve2d() = default;

double XoGeCurve2d::length() const {
    const XoGeInterval range = interval();
    // Caught here so that the length of an endless line doesn't depend on the size of its
    // direction vector.
    return range.length() >= kXoGeEndless ? kXoGeEndless : length(range.lowerBound(), range.upperBound());
}
bool XoGeCurve2d::isOn(const XoGePoint2d& point, const XoGeTol& tol) const {
    return distanceTo(point) <= tol.at(point).equalPoint;
}

namespace {

bool isEndless(const XoGeCurve2d& curve) {
    return curve.kind() == XoGeCurveKind::line;
}

// Adds the common points of the infinite line and the full circle. There is one if they touch.
void meetLineCircle(const XoGeLinearEnt2d& line, const XoGeCircArc2d& arc, double tol,
                    std::vector<XoGePoint2d>& found) {
    // The direction can have any length. With a unit vector, the dot and cross products below are
    // true distances.
    const XoGeVector2d unit = line.direction().normal();
    const XoGeVector2d toCentre = arc.center() - line.pointOnLine();
    const XoGePoint2d foot = line.pointOnLine() + unit * toCentre.dotProduct(unit);
    const double distance = std::abs(unit.crossProduct(toCentre));
    if (distance > arc.radius() + tol)
        return;
    // Within the tolerance of a tangent, the two points would almost coincide, so the foot stands
    // for both.
    if (distance > arc.radius() - tol) {
        found.push_back(foot);
        return;
    }
    // Half the chord, from Pythagoras in factored form, which keeps more digits when the line is
    // almost a tangent. With radius 5 and distance 3 it is sqrt(2 * 8) = 4.
    const XoGeVector2d half = unit * std::sqrt((arc.radius() - distance) * (arc.radius() + distance));
    found.insert(found.end(), {foot - half, foot + half});
}

// Adds the common points of the full circles. Equal circles have none.
void meetCircles(const XoGeCircArc2d& a, const XoGeCircArc2d& b, double tol, std::vector<XoGePoint2d>& found) {
    const XoGeVector2d between = b.center() - a.center();
    const double distance = between.length(), sum = a.radius() + b.radius(),
                 difference = std::abs(a.radius() - b.radius());
    // Nearly equal centres must leave here, because the division by the distance below would give
    // no usable direction.
    if (distance <= tol || distance > sum + tol || distance < difference - tol)
        return;
    const XoGeVector2d unit = between / distance;
    if (distance > sum - tol || distance < difference + tol) {  // touching from outside or inside
        // If the first circle is the smaller one inside, they touch on the side away from the
        // other centre. With radius 2 at x = 0 and radius 5 at x = 3, the point is at x = -2.
        const bool fromInside = distance < difference + tol && a.radius() < b.radius();
        found.push_back(a.center() + unit * (fromInside ? -a.radius() : a.radius()));
        return;
    }
    // Distance from the first centre to the common chord. Radii 3 and 4 with centres 5 apart give
    // (25 - 7) / 10 = 1.8, and half the chord is sqrt(1.2 * 4.8) = 2.4. The max() below keeps
    // rounding from producing the root of a negative number.
    const double along = (distance * distance + (a.radius() - b.radius()) * sum) / (2 * distance);
    const XoGeVector2d across =
        unit.perpVector() * std::sqrt(std::max(0.0, (a.radius() - along) * (a.radius() + along)));
    found.insert(found.end(), {a.center() + unit * along - across, a.center() + unit * along + across});
}

void meetCarriers(const XoGeCurve2d& a, const XoGeCurve2d& b, const XoGeTol& tol, std::vector<XoGePoint2d>& found) {
    // Each curve has to be an arc or an XoGeLinearEnt2d, since the branches below dereference the
    // matching casts without a check.
    const auto* arcA = dynamic_cast<const XoGeCircArc2d*>(&a);
    const auto* arcB = dynamic_cast<const XoGeCircArc2d*>(&b);
    const auto* lineA = dynamic_cast<const XoGeLinearEnt2d*>(&a);
    const auto* lineB = dynamic_cast<const XoGeLinearEnt2d*>(&b);
    if (arcA && arcB) {
        meetCircles(*arcA, *arcB, tol.equalPoint, found);
    } else if (arcA || arcB) {
        meetLineCircle(arcA ? *lineB : *lineA, arcA ? *arcA : *arcB, tol.equalPoint, found);
    } else if (!lineA->direction().isParallelTo(lineB->direction(), tol)) {
        const double spread = lineA->direction().crossProduct(lineB->direction());
        // The result is a parameter on the first line, so its direction needn't be a unit vector.
        // Base (0, 0) with direction (2, 0) and base (3, 1) with direction (0, 1) give 3 / 2 =
        // 1.5, which is the point (3, 0).
        if (spread != 0)
            found.push_back(lineA->evalPoint(
                (lineB->pointOnLine() - lineA->pointOnLine()).crossProduct(lineB->direction()) / spread));
    }
}

}  // namespace

std::vector<XoGePoint2d> XoGeCurve2d::intersectWith(const XoGeCurve2d& other, const XoGeTol& wanted) const {
    const XoGeTol tol = wanted.at(evalPoint(0)).at(other.evalPoint(0));
    // The ends are candidates too: for curves that overlap or touch end to end they are the only common points found.
    std::vector<XoGePoint2d> candidates;
    meetCarriers(*this, other, tol, candidates);
    for (const XoGeCurve2d* curve : {this, &other})
        if (!isEndless(*curve))
            candidates.insert(candidates.end(), {curve->startPoint(), curve->endPoint()});

    std::vector<std::pair<double, XoGePoint2d>> found;
    for (const XoGePoint2d& point : candidates) {
        // The computed crossings come first in the list, so an accepted crossing wins over an end
        // at the same place.
        const bool known =
            std::any_of(found.begin(), found.end(), [&](const auto& f) { return f.second.isEqualTo(point, tol); });
        // Removes points of the carriers that lie beyond the curves. For segments on the X axis
        // from 0 to 4 and from 2 to 6, only the ends 4 and 2 pass, and sorting returns them as 2,
        // 4.
        if (!known && isOn(point, tol) && other.isOn(point, tol))
            found.emplace_back(paramOf(point), point);
    }
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    std::vector<XoGePoint2d> points;
    for (const auto& [parameter, point] : found)
        points.push_back(point);
    return points;
}

bool XoGeLinearEnt2d::isLeft(const XoGePoint2d& point, const XoGeTol& tol) const {
    // The cross product is the distance times the length of the direction, so the tolerance is
    // scaled by the same length.
    return m_direction.crossProduct(point - m_base) >= -tol.equalPoint * m_direction.length();
}
double XoGeLinearEnt2d::paramOf(const XoGePoint2d& point) const {
    const double size = m_direction.lengthSqrd();
    const XoGeInterval range = interval();
    // For a segment from (0, 0) to (4, 0) and the point (6, 1) this is 24 / 16 = 1.5, clamped to
    // 1. A segment without length has the single parameter 0.
    return size > 0 ? std::clamp(m_direction.dotProduct(point - m_base) / size, range.lowerBound(), range.upperBound())
                    : 0;
}
double XoGeLinearEnt2d::length(double from, double to) const {
    return (to - from) * m_direction.length();
}
// Can't fail, because even uneven scaling turns a line into a line. Parameters keep their meaning,
// as base and direction move together.
bool XoGeLinearEnt2d::transformBy(const XoGeMatrix3d& matrix) {
    m_base = (matrix * XoGePoint3d(m_base.x, m_base.y, 0)).convert2d();
    m_direction = (matrix * XoGeVector3d(m_direction.x, m_direction.y, 0)).convert2d();
    return true;
}

XoGeCircArc2d::XoGeCircArc2d(const XoGePoint2d& centre, double radius) : m_centre(centre), m_radius(radius) {}
XoGeCircArc2d::XoGeCircArc2d(const XoGePoint2d& centre, double radius, double startAngle, double endAngle,
                             const XoGeVector2d& reference, bool clockwise)
    : m_centre(centre),
      m_reference(reference.normal()),
      m_radius(radius),
      m_start(startAngle),
      m_end(arcEndAngle(startAngle, endAngle)),
      m_clockwise(clockwise) {}

XoGeCircArc2d::XoGeCircArc2d(const XoGePoint2d& start, const XoGePoint2d& middle, const XoGePoint2d& end) {
    const XoGeVector2d a = middle - start, b = end - start;
    const double spread = 2 * a.crossProduct(b);
    // Set before the test, so that returning early leaves an invalid arc.
    m_centre = middle, m_radius = 0;
    if (a.isParallelTo(end - middle) || a.isZeroLength() || start.isEqualTo(end) || spread == 0)
        return;
    // The centre relative to the start. For (0, 0), (1, 1), (2, 0) the spread is -4 and the result
    // (1, 0). The negative sign means that the points turn right, hence a clockwise arc.
    const XoGeVector2d toCentre = (b.perpVector() * -a.lengthSqrd() + a.perpVector() * b.lengthSqrd()) / spread;
    m_centre = start + toCentre;
    m_radius = toCentre.length();
    m_reference = -toCentre / m_radius;
    m_clockwise = spread < 0;
    // Must come last, as angleOf() reads the centre, reference and direction.
    m_end = angleOf(end);
}
XoGeCircArc2d::XoGeCircArc2d(const XoGePoint2d& start, const XoGePoint2d& end, double bulge) {
    const XoGeVector2d chord = end - start;
    m_centre = start, m_radius = 0;
    if (bulge == 0 || chord.lengthSqrd() == 0)
        return;
    // For a chord (2, 0) and bulge 0.5 this is (1, 0.75), so the radius is 1.25. Beyond bulge 1
    // the factor changes sign and the centre moves to the other side of the chord.
    const XoGeVector2d toCentre = chord * 0.5 + chord.perpVector() * ((1 - bulge * bulge) / (4 * bulge));
    m_centre = start + toCentre;
    m_radius = toCentre.length();
    m_reference = -toCentre / m_radius;
    m_clockwise = bulge < 0;
    // The sweep stays positive; the sign of the bulge lives on in m_clockwise.
    m_end = 4 * std::atan(std::abs(bulge));
}

bool XoGeCircArc2d::isClosed() const {
    return isFullTurn(m_start, m_end);
}
double XoGeCircArc2d::bulge() const {
    // A full circle would need the tangent of a quarter turn, which is infinite.
    const double size = isClosed() ? kXoGeEndless : std::tan(sweep() / 4);
    return m_clockwise ? -size : size;
}
XoDbExtents XoGeCircArc2d::extents() const {
    XoDbExtents box;
    const auto add = [&](double angle) {
        const XoGePoint2d point = evalPoint(angle);
        box.addPoint({point.x, point.y, 0});
    };
    add(m_start), add(m_end);
    // The parameter at which the arc points along the positive X axis. The other axis directions
    // follow in quarter turns.
    const double toAxis = m_clockwise ? m_reference.angle() : -m_reference.angle();
    for (int quarter = 0; quarter < 4; ++quarter) {
        const double angle = angleFrom(m_start, toAxis + quarter * kFullTurn / 4);
        // With a range from 0 to 2 radians, the quarters at 0 and 1.57 count, but those at 3.14
        // and 4.71 are off the arc.
        if (angle < m_end)
            add(angle);
    }
    return box;
}
XoGePoint2d XoGeCircArc2d::evalPoint(double t) const {
    const XoGeVector2d side = m_clockwise ? -m_reference.perpVector() : m_reference.perpVector();
    return m_centre + (m_reference * std::cos(t) + side * std::sin(t)) * m_radius;
}
XoGeVector2d XoGeCircArc2d::derivative(double t, int order) const {
    // Differentiating sine and cosine shifts the angle by a quarter turn, so each order adds one.
    return evalPoint(t + order * kFullTurn / 4) - m_centre;
}
double XoGeCircArc2d::angleOf(const XoGePoint2d& point) const {
    const XoGeVector2d offset = point - m_centre;
    const double across = m_reference.crossProduct(offset);
    // The sign is flipped for a clockwise arc to match evalPoint().
    return angleFrom(m_start, std::atan2(m_clockwise ? -across : across, m_reference.dotProduct(offset)));
}
double XoGeCircArc2d::paramOf(const XoGePoint2d& point) const {
    return nearestInArc(m_start, m_end, angleOf(point));
}
bool XoGeCircArc2d::transformBy(const XoGeMatrix3d& matrix) {
    const XoGeVector2d x = (matrix * XoGeVector3d::kXAxis).convert2d(), y = (matrix * XoGeVector3d::kYAxis).convert2d();
    const double size = x.length();
    // Tested before a member changes, so a refused matrix leaves the arc as it was.
    if (size == 0 || std::abs(y.length() - size) > kEvenness * size ||
        std::abs(x.dotProduct(y)) > kEvenness * size * size)
        return false;
    m_centre = (matrix * XoGePoint3d(m_centre.x, m_centre.y, 0)).convert2d();
    m_reference = (x * m_reference.x + y * m_reference.y).normal();
    m_radius *= size;
    // A mirroring matrix reverses the direction. The angles stay valid, because they are measured
    // from the moved reference in the new direction.
    if (x.crossProduct(y) < 0)
        m_clockwise = !m_clockwise;
    return true;
}
void XoGeCircArc2d::reverse() {
    // The order matters: endPoint() needs the old angles and direction, and sweep() the old start.
    // A range from 1 to 3 becomes 0 to 2.
    m_reference = (endPoint() - m_centre).normal();
    m_end = sweep(), m_start = 0;
    m_clockwise = !m_clockwise;
}
