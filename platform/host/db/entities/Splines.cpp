/*
 * Ellipses and B-splines reduced to three functions: eval, deriv and breaks. From these the shared
 * base samples a chain of chords, the run, which backs the parameter mapping, the nearest-point
 * search, the extents and, with a coarser tolerance, the picture. The run with the fine tolerance
 * is built on first use and kept, as are a spline's derivative curves, so code that changes the
 * defining data must call resetRun afterwards. Offsets take another path: the curve is fitted with
 * arcs in its plane and handed to a polyline. Splines made from fit points are turned into cubic
 * pieces first, and evaluation sees only those.
 */
#include "host/db/entities/Splines.h"

#include "host/db/entities/Chains.h"
#include "host/db/entities/CurveIntersections.h"
#include "host/ge/ArcFit.h"
#include "host/ge/ArcRange.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbEllipse, XoDbCurve, xorxMake<XoDbEllipse>, L"ELLIPSE")
XO_HOST_CLASS_BODY(XoDbSpline, XoDbCurve, xorxMake<XoDbSpline>, L"SPLINE")

namespace {

// Allowed distances between the curve and its chords, relative to the size of the curve.
constexpr double kGeometryError = 1e-6;
constexpr double kPictureError = 1e-4;

}  // namespace

// Returns either an empty run or one with at least two points, whose parameters ascend and match
// the points one to one. Samples the size of the curve first, then subdivides each part between
// two breaks on its own, so every break becomes a point of the run.
XoDbRunCurve::Run XoDbRunCurve::makeRun(double relativeError) const {
    Run run;
    // The breaks bound the stretches that are smooth inside. A curve without data returns fewer
    // than two, and callers recognize this case by the empty run.
    const std::vector<double> parts = breaks();
    if (parts.size() < 2)
        return run;
    XoDbExtents box;
    // Five samples per part give a rough size, enough to scale the tolerance. The ends alone would
    // not do: on a full ellipse they coincide and the size would be zero.
    for (size_t i = 0; i + 1 < parts.size(); ++i)
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0})
            box.addPoint(eval(parts[i] + (parts[i + 1] - parts[i]) * share));
    // With a size of 200 and kGeometryError, chords may be 0.0002 away from the curve at the
    // tested places.
    const double allowed = relativeError * box.size().length();

    run.parameters.push_back(parts.front());
    run.points.push_back(eval(parts.front()));
    // Halves each chord until the curve is close to it. Tests the middle and both quarters, since an S-shaped piece can
    // cross its chord in the middle.
    const std::function<void(double, const XoGePoint3d&, double, const XoGePoint3d&, int)> add =
        [&](double from, const XoGePoint3d& start, double to, const XoGePoint3d& end, int depth) {
            // The start can refer to an element of run.points, which push_back may reallocate. It
            // is therefore read only before this call or its left half appends anything.
            const XoGeLineSeg3d chord(start, end);
            const double middle = (from + to) / 2;
            const XoGePoint3d halfway = eval(middle);
            const bool isClose = chord.distanceTo(halfway) <= allowed &&
                                 chord.distanceTo(eval((from + middle) / 2)) <= allowed &&
                                 chord.distanceTo(eval((middle + to) / 2)) <= allowed;
            // The depth counts down from 15, so closeness first matters at 13 and each part gets
            // at least four chords. Depth 0 ends the recursion at 32768 chords per part, even if
            // the tolerance is not reached.
            if (depth == 0 || (isClose && depth < 14)) {  // always halves the first two times
                run.parameters.push_back(to);
                run.points.push_back(end);
                return;
            }
            // The left half must come first, because the points are appended in the order of their
            // parameters.
            add(from, start, middle, halfway, depth - 1);
            add(middle, halfway, to, end, depth - 1);
        };
    for (size_t i = 0; i + 1 < parts.size(); ++i)
        add(parts[i], run.points.back(), parts[i + 1], eval(parts[i + 1]), 15);
    return run;
}
// Builds the run at the first request and keeps it. A caller must not hold the reference across a
// change of the curve, since that discards the run.
const XoDbRunCurve::Run& XoDbRunCurve::run() const {
    if (!m_run)
        m_run = std::make_shared<const Run>(makeRun(kGeometryError));
    return *m_run;
}

// Returns null for a curve without data, otherwise a composite of straight chords. Its parameters
// count chords, so toGe and fromGe have to translate them.
std::unique_ptr<XoGeCurve3d> XoDbRunCurve::geCurve() const {
    const std::vector<XoGePoint3d>& points = run().points;
    if (points.size() < 2)
        return nullptr;
    std::vector<std::unique_ptr<XoGeCurve3d>> chords;
    for (size_t i = 1; i < points.size(); ++i)
        chords.push_back(std::make_unique<XoGeLineSeg3d>(points[i - 1], points[i]));
    return std::make_unique<XoGeCompositeCurve3d>(std::move(chords));
}
// In the polyline of chords, each chord has a parameter range of length 1.
XoDbCurve::GeParam XoDbRunCurve::toGe(const XoGeCurve3d&, double parameter) const {
    // Needs a run that is not empty, since the clamp below subtracts 2 from its size. With
    // parameters 0, 2, 6 the value 3 lies in chord 1 and gives 1 + (3 - 2) / 4 = 1.25, with 1/4 as
    // the rate of change.
    const std::vector<double>& parameters = run().parameters;
    const auto after = std::upper_bound(parameters.begin(), parameters.end(), parameter);
    // The last parameter has no chord after it, so the clamp assigns it to the end of the last
    // chord. Values outside the range extend the first or last chord.
    const size_t chord = std::clamp<ptrdiff_t>(after - parameters.begin() - 1, 0, parameters.size() - 2);
    const double range = parameters[chord + 1] - parameters[chord];
    return {chord + (parameter - parameters[chord]) / range, 1 / range};
}
// The inverse of toGe: with parameters 0, 2, 6 the value 1.25 gives 2 + 0.25 * 4 = 3. It also
// needs a run that is not empty.
double XoDbRunCurve::fromGe(const XoGeCurve3d&, double geParameter) const {
    const std::vector<double>& parameters = run().parameters;
    const size_t chord = std::clamp<double>(std::floor(geParameter), 0, parameters.size() - 2);
    return parameters[chord] + (geParameter - chord) * (parameters[chord + 1] - parameters[chord]);
}

// Accepts values that rounding has moved slightly past an end and moves them onto it, so that eval
// and deriv get a parameter inside the curve. Values are not wrapped around on closed curves.
bool XoDbRunCurve::isInRange(double& parameter) const {
    const std::vector<double>& parameters = run().parameters;
    const double slack = 1e-9 * (1 + std::abs(parameter));
    if (parameter < parameters.front() - slack || parameter > parameters.back() + slack)
        return false;
    parameter = std::clamp(parameter, parameters.front(), parameters.back());
    return true;
}
ErrorStatus XoDbRunCurve::pointAtParam(double parameter, XoGePoint3d& point) const {
    // This test has to come before isInRange, which reads the first and last parameter of the run.
    if (run().points.empty())
        return ErrorStatus::NotApplicable;
    if (!isInRange(parameter))
        return ErrorStatus::InvalidInput;
    point = eval(parameter);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbRunCurve::firstDeriv(double parameter, XoGeVector3d& derivative) const {
    if (run().points.empty())
        return ErrorStatus::NotApplicable;
    if (!isInRange(parameter))
        return ErrorStatus::InvalidInput;
    derivative = deriv(parameter, 1);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbRunCurve::secondDeriv(double parameter, XoGeVector3d& derivative) const {
    if (run().points.empty())
        return ErrorStatus::NotApplicable;
    if (!isInRange(parameter))
        return ErrorStatus::InvalidInput;
    derivative = deriv(parameter, 2);
    return ErrorStatus::Ok;
}

// Starts at the nearest point on the chords and improves it with Newton's method, within the neighbouring chords.
double XoDbRunCurve::nearestParameter(const XoGePoint3d& point) const {
    // The callers have checked that the run is not empty, otherwise this would be null.
    const auto curve = geCurve();
    const double onChords = curve->paramOf(point);
    const std::vector<double>& parameters = run().parameters;
    const size_t chord = std::clamp<double>(std::floor(onChords), 0, parameters.size() - 2);
    // If the nearest chord is number 5, the search may move between parameters 4 and 7. This keeps
    // Newton's method from jumping to a distant part of the curve that happens to satisfy the same
    // condition.
    const double low = parameters[chord > 0 ? chord - 1 : 0],
                 high = parameters[std::min(chord + 2, parameters.size() - 1)];
    double parameter = fromGe(*curve, onChords);
    for (int round = 0; round < 8; ++round) {
        // Half the squared distance has the derivative offset * first, which is zero at the
        // nearest point. The slope is the derivative of that product, so it includes the second
        // derivative of the curve.
        const XoGeVector3d offset = eval(parameter) - point, first = deriv(parameter, 1);
        const double slope = first.dotProduct(first) + offset.dotProduct(deriv(parameter, 2));
        // Here the distance is not curved upwards, and a Newton step would lead towards a maximum
        // or divide by zero. The parameter found so far is kept.
        if (slope <= 0)
            break;
        parameter = std::clamp(parameter - offset.dotProduct(first) / slope, low, high);
    }
    return parameter;
}
ErrorStatus XoDbRunCurve::paramAtPoint(const XoGePoint3d& point, double& parameter) const {
    if (run().points.empty())
        return ErrorStatus::NotApplicable;
    // The nearest point always exists, so the point counts as lying on the curve only if the two
    // are equal within the tolerance of isEqualTo. The output stays unchanged otherwise.
    const double nearest = nearestParameter(point);
    if (!eval(nearest).isEqualTo(point))
        return ErrorStatus::InvalidInput;
    parameter = nearest;
    return ErrorStatus::Ok;
}
ErrorStatus XoDbRunCurve::closestPoint(const XoGePoint3d& point, XoGePoint3d& closest, bool extend) const {
    if (run().points.empty())
        return ErrorStatus::NotApplicable;
    // Only an open curve has ends to extend, and the base class handles that case. A closed one
    // ignores the request.
    if (extend && !isClosed())
        return XoDbCurve::closestPoint(point, closest, true);
    closest = eval(nearestParameter(point));
    return ErrorStatus::Ok;
}
// The result consists of whatever the polyline's offset produces, not of ellipses or splines. A
// curve for which plane fails returns that status and adds nothing.
ErrorStatus XoDbRunCurve::offset(double distance, XoArray<XoDbEntity*>& curves) const {
    XoGePlane flat;
    int planarity;
    if (const auto status = plane(flat, planarity); status != ErrorStatus::Ok)
        return status;
    XoDbPolyline polyline;
    polyline.takeProperties(this);
    polyline.setNormal(flat.normal());
    // The polyline stores 2D points in the coordinate system of its normal plus one height. The
    // inverse matrix brings the curve there, and the z of any point in the plane, here its origin,
    // is the elevation.
    const XoGeMatrix3d toPlane = XoGeMatrix3d::planeToWorld(flat.normal()).inverse();
    polyline.setElevation((toPlane * flat.origin()).z);
    const std::vector<XoGeEdge2d> edges = arcsInPlane(toPlane);
    polyline.setClosed(isClosed());
    // Each edge supplies its start and the bulge towards the next vertex. In a closed curve the
    // last edge leads back to the first vertex, while an open one needs the end of the last edge
    // as an extra vertex.
    for (const XoGeEdge2d& edge : edges)
        polyline.insertVertex(polyline.vertexCount(), edge.start, edge.bulge);
    if (!isClosed() && !edges.empty())
        polyline.insertVertex(polyline.vertexCount(), edges.back().end);
    return polyline.offset(distance, curves);
}
// Fits arcs using positions and first derivatives, both projected to the plane by dropping z. The
// breaks are passed along so that the fit knows where the smooth stretches end.
std::vector<XoGeEdge2d> XoDbRunCurve::arcsInPlane(const XoGeMatrix3d& worldToPlane) const {
    const auto inPlane = [&](double parameter, XoGePoint2d& point, XoGeVector2d& direction) {
        point = (worldToPlane * eval(parameter)).convert2d();
        direction = (worldToPlane * deriv(parameter, 1)).convert2d();
    };
    return fitArcs2d(inPlane, breaks());
}
ErrorStatus XoDbRunCurve::getGeomExtents(XoDbExtents& extents) const {
    XoDbExtents box;
    // Uses the points of the fine run, so the box is as exact as the chords. The output is only
    // written if there is a box.
    for (const XoGePoint3d& point : run().points)
        box.addPoint(point);
    if (box.isEmpty())
        return ErrorStatus::NoExtents;
    extents = box;
    return ErrorStatus::Ok;
}
bool XoDbRunCurve::subWorldDraw(XoGiWorldDraw* context) {
    // Made anew for each drawing and not stored, because the kept run has the finer tolerance that
    // geometry needs.
    const Run picture = makeRun(kPictureError);
    if (!picture.points.empty())
        context->geometry().polyline(picture.points.data(), static_cast<int>(picture.points.size()));
    return true;
}

XoDbEllipse::XoDbEllipse(const XoGePoint3d& center, const XoGeVector3d& normal, const XoGeVector3d& majorAxis,
                         double radiusRatio, double startAngle, double endAngle) {
    set(center, normal, majorAxis, radiusRatio, startAngle, endAngle);
}
// All changes of the ellipse's shape come through here, which keeps the major axis perpendicular
// to the normal, the ratio above 0 and at most 1, and the normal at unit length. Invalid input
// leaves the ellipse unchanged.
ErrorStatus XoDbEllipse::set(const XoGePoint3d& center, const XoGeVector3d& normal, const XoGeVector3d& majorAxis,
                             double radiusRatio, double startAngle, double endAngle) {
    const XoGeVector3d flat = normal.isZeroLength() ? XoGeVector3d() : majorAxis.orthoProject(normal);
    // The negated comparison also rejects a ratio that is not a number. A ratio just above 1 is
    // taken as rounding and becomes 1 below.
    if (flat.isZeroLength() || !(radiusRatio > 0) || radiusRatio > 1 + 1e-9)
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_center, center);
    // The other members change only after the centre was assigned successfully, so a refused write
    // does not leave a mixture of old and new values.
    if (status == ErrorStatus::Ok) {
        m_normal = normal.normal(), m_majorAxis = flat, m_ratio = std::min(radiusRatio, 1.0);
        // The end angle is derived from the start just stored, so the order of these two
        // assignments matters.
        m_start = angleFrom(0, startAngle), m_end = arcEndAngle(m_start, endAngle);
        resetRun();
    }
    return status;
}
ErrorStatus XoDbEllipse::setCenter(const XoGePoint3d& center) {
    const auto status = assign(m_center, center);
    resetRun();
    return status;
}
// Derived from the normal and the major axis instead of being stored, so it cannot disagree with
// them. Its direction makes parameters increase counterclockwise around the normal.
XoGeVector3d XoDbEllipse::minorAxis() const {
    return m_normal.crossProduct(m_majorAxis) * m_ratio;
}
bool XoDbEllipse::isPeriodic() const {
    return isFullTurn(m_start, m_end);
}

XoGePoint3d XoDbEllipse::eval(double t) const {
    return m_center + m_majorAxis * std::cos(t) + minorAxis() * std::sin(t);
}
// Each derivative of sine and cosine equals the same function a quarter turn later. The first
// derivative at 0 is thus the minor axis, and the second is the major axis negated.
XoGeVector3d XoDbEllipse::deriv(double t, int order) const {
    return eval(t + order * kFullTurn / 4) - m_center;
}
std::vector<double> XoDbEllipse::breaks() const {
    return {m_start, m_end};
}

ErrorStatus XoDbEllipse::area(double& area) const {
    // The area that the radius sweeps, minus the triangle between the centre and the closing line.
    const double sweep = m_end - m_start;
    // A half ellipse with radii 4 and 2 has a sweep of pi, whose sine is 0, so the area is 16 *
    // 0.5 * pi / 2 = 4 pi. Beyond half a turn the sine is negative, which adds the triangle
    // instead. A full turn has no closing line.
    area = m_majorAxis.lengthSqrd() * m_ratio * (isPeriodic() ? sweep : std::abs(sweep - std::sin(sweep))) / 2;
    return ErrorStatus::Ok;
}
ErrorStatus XoDbEllipse::reverse() {
    // Turning the normal round also flips the minor axis, so the point formerly at t is now at -t.
    // The negated angles swap places to keep the start before the end.
    return set(m_center, -m_normal, m_majorAxis, m_ratio, -m_end, -m_start);
}

ErrorStatus XoDbEllipse::subTransformBy(const XoGeMatrix3d& matrix) {
    // Transforms both axes, since their images fix the new shape even when the matrix shears or
    // scales unevenly. If they collapse onto one line, the normal computed below is zero and set
    // refuses it.
    XoGeVector3d first = matrix * m_majorAxis, second = matrix * minorAxis();
    const XoGeVector3d upwards = matrix * m_normal;
    double start = m_start, end = m_end;
    if (first.crossProduct(second).dotProduct(upwards) < 0) {  // mirrored: the curve reverses, the normal stays
        second = -second;
        start = -m_end, end = -m_start;
    }
    // The transformed axes describe the new ellipse, but are not always perpendicular. Its axes are at this parameter.
    double turn = std::atan2(2 * first.dotProduct(second), first.lengthSqrd() - second.lengthSqrd()) / 2;
    // At this turn the radius is longest, so the ratio does not exceed 1 apart from rounding. If
    // the images are perpendicular with lengths 1 and 3, turn is a quarter turn: the second
    // becomes the major axis and the ratio is 1/3. Subtracting turn from the angles keeps the end
    // points in place.
    const XoGeVector3d major = first * std::cos(turn) + second * std::sin(turn);
    const XoGeVector3d minor = second * std::cos(turn) - first * std::sin(turn);
    return set(matrix * m_center, first.crossProduct(second), major, minor.length() / major.length(), start - turn,
               end - turn);
}
ErrorStatus XoDbEllipse::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(m_center, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbEllipse::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}
// The order matters to subMoveGripPoints: the centre is 0, the ends of the major axis are 1 and 3,
// those of the minor axis 2 and 4.
ErrorStatus XoDbEllipse::gripPoints(XoArray<XoGePoint3d>& points) const {
    for (const XoGePoint3d& point :
         {m_center, m_center + m_majorAxis, m_center + minorAxis(), m_center - m_majorAxis, m_center - minorAxis()})
        points.append(point);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbEllipse::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (indices.isEmpty())
        return ErrorStatus::Ok;
    // Moving the centre carries the whole ellipse along, so other grips in the list need no work
    // of their own.
    if (indices.contains(0))
        return setCenter(m_center + offset);
    XoArray<XoGePoint3d> points;
    gripPoints(points);
    // Only the first grip in the list is used. Its distance from the centre sets the length of its
    // axis, while the directions of the axes remain.
    const int dragged = indices.front();
    if (dragged < 1 || dragged > 4)
        return ErrorStatus::InvalidInput;
    const double radius = (points[dragged] + offset - m_center).orthoProject(m_normal).length();
    const double major = m_majorAxis.length(), minor = major * m_ratio;
    const bool isMajor = dragged % 2 == 1;
    if (isMajor && radius >= minor)
        return set(m_center, m_normal, m_majorAxis * (radius / major), minor / radius, m_start, m_end);
    if (!isMajor && radius <= major)
        return set(m_center, m_normal, m_majorAxis, radius / major, m_start, m_end);
    // The minor axis has become longer than the major one, so they are swapped, and parameters shift by a quarter turn.
    const XoGeVector3d longer = m_normal.crossProduct(m_majorAxis).normal() * (isMajor ? minor : radius);
    return set(m_center, m_normal, longer, (isMajor ? radius : major) / longer.length(), m_start - kFullTurn / 4,
               m_end - kFullTurn / 4);
}
// Clones this ellipse to keep its properties, then narrows the angles. Returns null if the range
// has practically no length; otherwise the caller receives a new object.
XoDbEntity* XoDbEllipse::piece(double from, double to) const {
    if (std::abs(to - from) <= kSameAngle)
        return nullptr;
    auto* arc = static_cast<XoDbEllipse*>(clone());
    arc->set(m_center, m_normal, m_majorAxis, m_ratio, from, to);
    return arc;
}
ErrorStatus XoDbEllipse::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    filer->writePoint3d(m_center);
    filer->writeVector3d(m_normal);
    filer->writeVector3d(m_majorAxis);
    filer->writeDouble(m_ratio);
    filer->writeDouble(m_start);
    return filer->writeDouble(m_end);
}
// Reads the values in exactly the order in which fileOut writes them, so both must be changed
// together. The members are set directly, so the run must be discarded here.
ErrorStatus XoDbEllipse::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    filer->readPoint3d(m_center);
    filer->readVector3d(m_normal);
    filer->readVector3d(m_majorAxis);
    filer->readDouble(m_ratio);
    filer->readDouble(m_start);
    filer->readDouble(m_end);
    resetRun();
    return filer->status();
}

// B-splines are computed with homogeneous points, whose fourth coordinate is the weight.
namespace {

// In this form a rational curve is an ordinary polynomial one in four coordinates. Sums and
// multiples can be taken directly, and dividing by the weight once at the end gives the real
// point.
struct Weighted {
    XoGeVector3d point;  // multiplied by the weight
    double weight = 1;

    Weighted operator+(const Weighted& w) const { return {point + w.point, weight + w.weight}; }
    Weighted operator-(const Weighted& w) const { return {point - w.point, weight - w.weight}; }
    Weighted operator*(double f) const { return {point * f, weight * f}; }
};

// Expects points.size() + degree + 1 ascending knots and does not check it. The curve is defined
// from knots[degree] to knots[points.size()].
struct Nurbs {
    int degree = 0;
    std::vector<double> knots;
    std::vector<Weighted> points;

    size_t span(double u) const {  // knots[span] <= u < knots[span + 1]; at the end of the curve, the last span
        // The search leaves out knots[points.size()], so the end of the curve falls into the last
        // span. The maximum below does the same for values before the start, which use the first
        // span.
        const auto after = std::upper_bound(knots.begin() + degree, knots.begin() + points.size(), u);
        return std::max<size_t>(after - knots.begin(), degree + 1) - 1;
    }
    Weighted eval(double u) const {
        const size_t at = span(u);
        // Only degree + 1 control points influence a span. De Boor's algorithm blends neighbours
        // in this copy, one step per degree, until the last entry is the point on the curve.
        std::vector<Weighted> level(points.begin() + (at - degree), points.begin() + at + 1);
        for (int step = 1; step <= degree; ++step)
            for (int i = degree; i >= step; --i) {
                // The inner loop runs downwards because level[i - 1] must still hold the value of
                // the previous step. Repeated knots can make low and high equal, and the share 0
                // avoids dividing by zero.
                const double low = knots[at - degree + i], high = knots[at + 1 + i - step];
                const double share = high > low ? (u - low) / (high - low) : 0;
                level[i] = level[i - 1] * (1 - share) + level[i] * share;
            }
        return level[degree];
    }
    // The derivative is a B-spline one degree lower, without the outermost knots. A line from 0 to
    // 10 with knots 0, 0, 5, 5 gets the single point 10 * 1 / 5 = 2. It differentiates the
    // weighted coordinates, so XoDbSpline::deriv still has to apply the quotient rule.
    Nurbs derived() const {
        Nurbs result{degree - 1, {knots.begin() + 1, knots.end() - 1}, {}};
        for (size_t i = 0; i + 1 < points.size(); ++i) {
            const double range = knots[i + degree + 1] - knots[i + 1];
            result.points.push_back(range > 0 ? (points[i + 1] - points[i]) * (degree / range) : Weighted{{}, 0});
        }
        return result;
    }
    // Inserts a knot without changing the curve.
    void insert(double u) {
        const size_t at = span(u);
        std::vector<Weighted> inserted(points.begin(), points.begin() + (at - degree + 1));
        // Replaces degree - 1 control points by degree new ones on the lines between the old. The
        // divisor is positive, since knots[i] is at most u and knots[i + degree] lies beyond the
        // span.
        for (size_t i = at - degree + 1; i <= at; ++i) {
            const double share = (u - knots[i]) / (knots[i + degree] - knots[i]);
            inserted.push_back(points[i - 1] * (1 - share) + points[i] * share);
        }
        inserted.insert(inserted.end(), points.begin() + at, points.end());
        knots.insert(knots.begin() + at + 1, u);
        points = std::move(inserted);
    }
    // Returns the part between two parameters. It passes through its first and last control points.
    Nurbs part(double from, double to) const {
        Nurbs result = *this;
        // A knot repeated degree times forces the curve through a control point, and there it can
        // be cut without affecting the rest. The count compares exactly, so a parameter equal to
        // an existing knot only gets the copies it lacks.
        for (const double u : {from, to})
            while (std::count(result.knots.begin(), result.knots.end(), u) < degree)
                result.insert(u);
        // With degree 2, knots 0, 0, 0, 1, 1, 1 and the part from 0.5 to 1, the insertions give
        // five points and first is 3. The part takes the points 2 to 4 and the knots 0.5 and 1,
        // three times each.
        const size_t first = std::lower_bound(result.knots.begin(), result.knots.end(), from) - result.knots.begin();
        const size_t last = std::upper_bound(result.knots.begin(), result.knots.end(), to) - result.knots.begin();
        const size_t fromPoint = from > knots[degree] ? first - 1 : 0;
        const size_t toPoint = to < knots[points.size()] ? last - degree : result.points.size();
        Nurbs cut{degree, std::vector<double>(degree + 1, from), {}};
        for (const double knot : result.knots)
            if (knot > from && knot < to)
                cut.knots.push_back(knot);
        cut.knots.insert(cut.knots.end(), degree + 1, to);
        cut.points.assign(result.points.begin() + fromPoint, result.points.begin() + toPoint);
        return cut;
    }
};

// Returns the tangents of the cubic spline through the points that has continuous second derivatives. `spans` are the
// parameter lengths between the points. This solves a linear system whose rows have the form
//   a * tangent before + b * tangent here + c * tangent after = d
std::vector<XoGeVector3d> smoothTangents(const std::vector<XoGePoint3d>& points, const std::vector<double>& spans,
                                         bool isClosed) {
    // Needs at least two points and no span of zero length, because the rows divide by the spans.
    // setFitPoints ensures this by dropping repeated points.
    const size_t count = points.size();
    std::vector<double> a(count), b(count), c(count);
    std::vector<XoGeVector3d> d(count);
    const auto row = [&](size_t i, size_t before, size_t after, double left, double right) {
        a[i] = right, b[i] = 2 * (left + right), c[i] = left;
        d[i] = ((points[i] - points[before]) * (right / left) + (points[after] - points[i]) * (left / right)) * 3;
    };
    for (size_t i = 1; i + 1 < count; ++i)
        row(i, i - 1, i + 1, spans[i - 1], spans[i]);
    if (isClosed) {  // the last point equals the first
        // The neighbour before the first point is count - 2, because count - 1 is the same point
        // again. The loop below wraps around in the same way.
        row(0, count - 2, 1, spans.back(), spans.front());
        // Solved by iteration. This converges quickly, since b is twice the sum of a and c.
        std::vector<XoGeVector3d> tangents(count);
        // Each round at least halves the largest error, so 60 rounds reduce it below the precision
        // of a double. Values already updated in the round are used at once.
        for (int round = 0; round < 60; ++round)
            for (size_t i = 0; i + 1 < count; ++i)
                tangents[i] =
                    (d[i] - tangents[i ? i - 1 : count - 2] * a[i] - tangents[i + 2 < count ? i + 1 : 0] * c[i]) / b[i];
        tangents.back() = tangents.front();
        return tangents;
    }
    // The end rows make the second derivative zero at both ends. Two points 10 apart with a span
    // of 10 give the right sides 3 and 3, and both tangents become 1, a straight line.
    b[0] = 2, c[0] = 1, d[0] = (points[1] - points[0]) * (3 / spans.front());
    a[count - 1] = 1, b[count - 1] = 2, d[count - 1] = (points[count - 1] - points[count - 2]) * (3 / spans.back());
    // Elimination for a matrix with three diagonals: this pass removes a from each row, and the
    // backward pass below then solves from the last row up. The results overwrite d.
    for (size_t i = 1; i < count; ++i) {
        const double share = a[i] / b[i - 1];
        b[i] -= share * c[i - 1];
        d[i] -= d[i - 1] * share;
    }
    d[count - 1] = d[count - 1] / b[count - 1];
    for (size_t i = count - 1; i-- > 0;)
        d[i] = (d[i] - d[i + 1] * c[i]) / b[i];
    return d;
}

}  // namespace

// The curve with weighted points and its first two derivatives. Calculating them once spares each
// call of eval or deriv from building them again.
struct XoDbSpline::Form {
    Nurbs curve, slope, bend;
};

const XoDbSpline::Form& XoDbSpline::form() const {
    if (!m_form) {
        Form form{{m_degree, m_knots, {}}, {}, {}};
        for (size_t i = 0; i < m_controlPoints.size(); ++i) {
            // A spline without weights is treated as one with all weights 1, so a single
            // evaluation serves both kinds.
            const double weight = m_weights.empty() ? 1 : m_weights[i];
            form.curve.points.push_back({m_controlPoints[i].asVector() * weight, weight});
        }
        form.slope = form.curve.derived();
        // For degree 1 the slope has degree 0 and cannot be derived again. XoDbSpline::deriv uses
        // zero in place of the bend.
        if (m_degree > 1)
            form.bend = form.slope.derived();
        m_form = std::make_shared<const Form>(std::move(form));
    }
    return *m_form;
}
// Must run after each change of the degree, knots, control points or weights. Otherwise eval would
// go on using the old curve.
void XoDbSpline::resetRun() {
    XoDbRunCurve::resetRun();
    m_form.reset();
}

XoDbSpline::XoDbSpline(const std::vector<XoGePoint3d>& fitPoints, bool isClosed) {
    setFitPoints(fitPoints, isClosed);
}

// Checks everything before changing anything, so a failure leaves the spline as it was. The fit
// points are dropped because they no longer describe the curve, and the control points become the
// grips.
ErrorStatus XoDbSpline::setNurbs(int degree, std::vector<double> knots, std::vector<XoGePoint3d> controlPoints,
                                 std::vector<double> weights) {
    const size_t count = controlPoints.size();
    if (!isNurbs(degree, knots, count, weights))
        return ErrorStatus::InvalidInput;
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    m_degree = degree;
    m_knots = std::move(knots);
    m_controlPoints = std::move(controlPoints);
    m_weights = std::move(weights);
    m_fitPoints.clear();
    resetRun();
    return ErrorStatus::Ok;
}
bool XoDbSpline::isNurbs(int degree, const std::vector<double>& knots, size_t points,
                         const std::vector<double>& weights) {
    constexpr int kMostDegree = 25;
    // The order of the tests matters: the sizes are verified before knots are read by index. Four
    // points of degree 3 need 8 knots. The range between knots[degree] and knots[points] must not
    // be empty, and positive weights keep eval from dividing by zero.
    return degree >= 1 && degree <= kMostDegree && points > static_cast<size_t>(degree) &&
           knots.size() == points + degree + 1 && std::is_sorted(knots.begin(), knots.end()) &&
           std::isfinite(knots.front()) && std::isfinite(knots.back()) && knots[degree] < knots[points] &&
           (weights.empty() || weights.size() == points) &&
           std::all_of(weights.begin(), weights.end(), [](double weight) { return weight > 0; });
}

ErrorStatus XoDbSpline::setFitPoints(const std::vector<XoGePoint3d>& given, bool isClosed) {
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    std::vector<XoGePoint3d> points;
    // Neighbours in the same place would give a span of length zero, by which smoothTangents
    // divides. Equal points that are not neighbours remain, so the curve may cross itself.
    for (const XoGePoint3d& point : given)
        if (points.empty() || !point.isEqualTo(points.back()))
            points.push_back(point);
    if (isClosed && points.size() > 1 && points.front().isEqualTo(points.back()))
        points.pop_back();
    m_fitPoints = points;
    // Two distinct points cannot form a loop and give an open curve. The stored points do not
    // repeat the first one at the end; it is appended below only for the calculation.
    m_isFitClosed = isClosed && points.size() > 2;
    // Degree 0 marks a spline without a curve: breaks returns nothing and the run is empty. This
    // state remains if fewer than two distinct points are given.
    m_degree = 0;
    m_knots.clear(), m_controlPoints.clear(), m_weights.clear();
    resetRun();
    if (points.size() < 2)
        return ErrorStatus::Ok;
    if (m_isFitClosed)
        points.push_back(points.front());

    // Each pair of neighbouring points is connected by one cubic piece.
    std::vector<double> spans;
    for (size_t i = 1; i < points.size(); ++i)
        spans.push_back(points[i].distanceTo(points[i - 1]));
    const std::vector<XoGeVector3d> tangents = smoothTangents(points, spans, m_isFitClosed);
    m_degree = 3;
    m_knots.assign(4, 0);
    m_controlPoints.push_back(points[0]);
    for (size_t i = 0; i < spans.size(); ++i) {
        // A cubic piece starts in the direction of its second control point, which lies a third of
        // the span along the tangent. The third point mirrors this at the far end.
        m_controlPoints.push_back(points[i] + tangents[i] * (spans[i] / 3));
        m_controlPoints.push_back(points[i + 1] - tangents[i + 1] * (spans[i] / 3));
        m_controlPoints.push_back(points[i + 1]);
        // Three equal knots make the curve pass through the fit point. Spans of 2 and 3 give the
        // knots 0 four times, 2 three times and 5 four times, which are the 11 that 7 control
        // points of degree 3 require.
        m_knots.insert(m_knots.end(), 3, m_knots.back() + spans[i]);
    }
    m_knots.push_back(m_knots.back());
    return ErrorStatus::Ok;
}

XoGePoint3d XoDbSpline::eval(double u) const {
    const Weighted at = form().curve.eval(u);
    return XoGePoint3d() + at.point / at.weight;
}
XoGeVector3d XoDbSpline::deriv(double u, int order) const {
    const Weighted at = form().curve.eval(u), slope = form().slope.eval(u);
    // The quotient rule for weighted coordinates divided by the weight. Without weights
    // slope.weight is 0 and this is just the slope.
    const XoGeVector3d point = at.point / at.weight, derivative = (slope.point - point * slope.weight) / at.weight;
    if (order == 1)
        return derivative;
    const Weighted bend = m_degree > 1 ? form().bend.eval(u) : Weighted{{}, 0};
    return (bend.point - derivative * (2 * slope.weight) - point * bend.weight) / at.weight;
}
std::vector<double> XoDbSpline::breaks() const {
    if (m_degree == 0)
        return {};
    // Takes the knots of the defined range only and drops repetitions, since a part of zero length
    // would contribute nothing to the run.
    std::vector<double> breaks(m_knots.begin() + m_degree, m_knots.begin() + m_controlPoints.size() + 1);
    breaks.erase(std::unique(breaks.begin(), breaks.end()), breaks.end());
    return breaks;
}

ErrorStatus XoDbSpline::reverse() {
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok && m_degree > 0) {
        // Mirrors the knots within their range, so they still ascend after the reversal: 0, 0, 1,
        // 4, 4 becomes 0, 0, 3, 4, 4. Weights must be reversed along with the points they belong
        // to.
        const double sum = m_knots.front() + m_knots.back();
        std::reverse(m_knots.begin(), m_knots.end());
        for (double& knot : m_knots)
            knot = sum - knot;
        std::reverse(m_controlPoints.begin(), m_controlPoints.end());
        std::reverse(m_weights.begin(), m_weights.end());
        std::reverse(m_fitPoints.begin(), m_fitPoints.end());
        resetRun();
    }
    return status;
}
ErrorStatus XoDbSpline::subTransformBy(const XoGeMatrix3d& matrix) {
    if (matrix.isSingular())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        // Moving the control points transforms the whole curve, so knots and weights stay. The fit
        // points move along but are not fitted again, because uneven scaling would change the
        // spans and thereby the shape.
        for (auto* points : {&m_controlPoints, &m_fitPoints})
            for (XoGePoint3d& point : *points)
                point.transformBy(matrix);
        resetRun();
    }
    return status;
}
ErrorStatus XoDbSpline::gripPoints(XoArray<XoGePoint3d>& points) const {
    for (const XoGePoint3d& point : m_fitPoints.empty() ? m_controlPoints : m_fitPoints)
        points.append(point);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbSpline::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    // Has to choose the same list as gripPoints, since the indices refer to it. Moving a fit point
    // recalculates the whole curve, and points that now coincide with a neighbour are merged.
    std::vector<XoGePoint3d> points = m_fitPoints.empty() ? m_controlPoints : m_fitPoints;
    for (size_t i = 0; i < points.size(); ++i)
        if (indices.contains(static_cast<int>(i)))
            points[i] += offset;
    if (!m_fitPoints.empty())
        return setFitPoints(points, m_isFitClosed);
    const auto status = assign(m_controlPoints, points);
    resetRun();
    return status;
}

// Returns a new spline that the caller receives. If from is not less than to, the piece runs past
// the end of the curve and on from its start.
XoDbEntity* XoDbSpline::piece(double from, double to) const {
    const Nurbs& whole = form().curve;
    const double start = m_knots[m_degree], end = m_knots[m_controlPoints.size()];
    Nurbs cut = whole;
    if (from < to) {
        // The two cases after this one are pieces that only touch the start or end, where one of
        // the two parts would have no length.
        cut = whole.part(from, to);
    } else if (to <= start) {
        cut = whole.part(from, end);
    } else if (from <= start) {
        cut = whole.part(start, to);
    } else {
        // The piece crosses the start, so it is joined from two parts. The knots of the second are shifted by one
        // round, and its weights are scaled so that they match where the parts meet.
        cut = whole.part(from, end);
        const Nurbs rest = whole.part(start, to);
        // Multiplying all weighted points of a part by one factor does not change its shape. It
        // makes the first point of the second part identical to the last of the first, so one of
        // them can be dropped.
        const double factor = cut.points.back().weight / rest.points.front().weight;
        // The joint keeps degree copies of its knot, one fewer than an end has, and the second
        // part's own starting knots are skipped. On a range from 0 to 10, the piece from 8 to 2
        // gets knots from 8 to 12.
        cut.knots.pop_back();
        for (size_t i = m_degree + 1; i < rest.knots.size(); ++i)
            cut.knots.push_back(rest.knots[i] + end - start);
        for (size_t i = 1; i < rest.points.size(); ++i)
            cut.points.push_back(rest.points[i] * factor);
    }
    std::vector<XoGePoint3d> points;
    std::vector<double> weights;
    for (const Weighted& point : cut.points) {
        points.push_back(XoGePoint3d() + point.point / point.weight);
        weights.push_back(point.weight);
    }
    auto* spline = new XoDbSpline;
    spline->takeProperties(this);
    // The points were divided by their weights above, because setNurbs takes real positions.
    // Weights are omitted if this spline has none.
    spline->setNurbs(m_degree, cut.knots, points, m_weights.empty() ? std::vector<double>() : weights);
    return spline;
}

ErrorStatus XoDbSpline::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    filer->writeInt16(static_cast<int16_t>(m_degree));
    filer->writeBool(m_isFitClosed);
    // The lists follow in a fixed order, each preceded by its count. fileIn depends on this order.
    for (const auto* values : {&m_knots, &m_weights}) {
        filer->writeCount(values->size());
        for (const double value : *values)
            filer->writeDouble(value);
    }
    for (const auto* points : {&m_controlPoints, &m_fitPoints}) {
        filer->writeCount(points->size());
        for (const XoGePoint3d& point : *points)
            filer->writePoint3d(point);
    }
    return filer->status();
}
ErrorStatus XoDbSpline::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    int16_t degree = 0;
    filer->readInt16(degree);
    filer->readBool(m_isFitClosed);
    size_t count = 0;
    for (auto* values : {&m_knots, &m_weights}) {
        filer->readCount(count);
        values->assign(count, 0);
        for (double& value : *values)
            filer->readDouble(value);
    }
    for (auto* points : {&m_controlPoints, &m_fitPoints}) {
        filer->readCount(count);
        points->assign(count, {});
        for (XoGePoint3d& point : *points)
            filer->readPoint3d(point);
    }
    // The members are filled directly instead of through setNurbs, so the run and form are
    // discarded here.
    resetRun();
    m_degree = degree;
    // Degree 0 is valid and means that there is no curve. Any other degree must fit the lists,
    // because eval indexes them unchecked. If it does not, the spline is left without a curve and
    // the filer reports the damage, while the fit points remain.
    if (filer->kind() != XoDbDwgFiler::kIdFiler && degree != 0 &&
        !isNurbs(degree, m_knots, m_controlPoints.size(), m_weights)) {
        m_degree = 0;
        m_knots.clear(), m_controlPoints.clear(), m_weights.clear();
        filer->setStatus(ErrorStatus::DamagedDrawing);
    }
    return filer->status();
}
