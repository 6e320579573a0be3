/*
 * Answers geometric questions about a curve entity from the one XoGeCurve3d that its geCurve
 * returns. A parameter passes through toGe, is checked by inRange and is then evaluated;
 * parameters that are results come back through fromGe. The functions that take a point find its
 * parameter first and continue with the function for parameters. Extending, reversing and
 * offsetting are refused unless a derived class overrides them, and split works only for classes
 * that implement piece.
 */
#include "host/db/entities/Curve.h"

#include "host/db/entities/CurveIntersections.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbCurve, XoDbEntity, nullptr, nullptr)

namespace {

constexpr double kParameterSlack = 1e-9;

// Returns false if the parameter is out of range. Otherwise removes a rounding error beyond the ends.
bool inRange(const XoGeCurve3d& curve, double& geParameter) {
    const XoGeInterval range = curve.interval();
    // The slack grows with the parameter: 1e-9 at 0, and about 1e-6 at 1000.
    if (!range.contains(geParameter, kParameterSlack * (1 + std::abs(geParameter))))
        return false;
    geParameter = std::clamp(geParameter, range.lowerBound(), range.upperBound());
    return true;
}

// Of a vector that is neither up nor down, its Y or else its X direction decides. So the points of a curve can change
// without turning its plane over.
bool pointsDown(const XoGeVector3d& normal) {
    // Parts within rounding count as 0. If z is that small and y is -5, y decides and the vector
    // points down.
    const double rounding = XoGeContext::gTol.equalVector * normal.length();
    for (const double part : {normal.z, normal.y, normal.x})
        if (std::abs(part) > rounding)
            return part < 0;
    // A zero vector gets here, since none of its parts exceeds the limit of 0.
    return false;
}

}  // namespace

bool XoDbCurve::isClosed() const {
    const auto curve = geCurve();
    // A curve that has shrunk to a point also starts where it ends. The length test keeps it from
    // counting as closed.
    return curve && curve->length() > 0 && curve->isClosed();
}
bool XoDbCurve::isPeriodic() const {
    const auto curve = geCurve();
    // Casting a null pointer gives null, so a curve without geometry is not periodic.
    const auto* arc = dynamic_cast<const XoGeCircArc3d*>(curve.get());
    return arc && arc->isFullCircle();
}

XoDbCurve::GeParam XoDbCurve::toGe(const XoGeCurve3d&, double parameter) const {
    // With rate 1 the derivatives need no scaling. A class that converts parameters must return
    // the matching rate too.
    return {parameter, 1};
}
double XoDbCurve::fromGe(const XoGeCurve3d&, double geParameter) const {
    return geParameter;
}
XoDbEntity* XoDbCurve::piece(double, double) const {
    // Null tells split that this kind of curve can't be cut.
    return nullptr;
}

ErrorStatus XoDbCurve::startParam(double& parameter) const {
    const auto curve = geCurve();
    // The two ends are tested separately, so a curve that is infinite on one side still has a
    // parameter at the other.
    if (!curve || curve->interval().lowerBound() <= -kXoGeEndless)
        return ErrorStatus::NotApplicable;
    parameter = fromGe(*curve, curve->interval().lowerBound());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCurve::endParam(double& parameter) const {
    const auto curve = geCurve();
    if (!curve || curve->interval().upperBound() >= kXoGeEndless)
        return ErrorStatus::NotApplicable;
    parameter = fromGe(*curve, curve->interval().upperBound());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCurve::startPoint(XoGePoint3d& point) const {
    double parameter;
    const auto status = startParam(parameter);
    return status == ErrorStatus::Ok ? pointAtParam(parameter, point) : status;
}
ErrorStatus XoDbCurve::endPoint(XoGePoint3d& point) const {
    double parameter;
    const auto status = endParam(parameter);
    return status == ErrorStatus::Ok ? pointAtParam(parameter, point) : status;
}
ErrorStatus XoDbCurve::length(double& length) const {
    const auto curve = geCurve();
    if (!curve || curve->length() >= kXoGeEndless)
        return ErrorStatus::NotApplicable;
    length = curve->length();
    return ErrorStatus::Ok;
}

ErrorStatus XoDbCurve::pointAtParam(double parameter, XoGePoint3d& point) const {
    const auto curve = geCurve();
    if (!curve)
        return ErrorStatus::NotApplicable;
    // The range is checked after the conversion, in the parameter of geCurve, so toGe has to cope
    // with parameters that are out of range.
    double geParameter = toGe(*curve, parameter).value;
    if (!inRange(*curve, geParameter))
        return ErrorStatus::InvalidInput;
    point = curve->evalPoint(geParameter);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCurve::distanceAtParam(double parameter, double& distance) const {
    const auto curve = geCurve();
    // Distances count from the start, so only an infinite start is refused here, not an infinite
    // end.
    if (!curve || curve->interval().lowerBound() <= -kXoGeEndless)
        return ErrorStatus::NotApplicable;
    double geParameter = toGe(*curve, parameter).value;
    if (!inRange(*curve, geParameter))
        return ErrorStatus::InvalidInput;
    distance = curve->length(curve->interval().lowerBound(), geParameter);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCurve::paramAtDistance(double distance, double& parameter) const {
    const auto curve = geCurve();
    if (!curve || curve->interval().lowerBound() <= -kXoGeEndless)
        return ErrorStatus::NotApplicable;
    const double length = curve->length();
    // The condition is negated as a whole so that NaN, which fails every comparison, is rejected
    // too. The slack is relative: a length of 1000 allows 1e-6 beyond either end.
    if (!(distance >= -kParameterSlack * length && distance <= length * (1 + kParameterSlack)))
        return ErrorStatus::InvalidInput;
    const double geParameter = curve->paramAtLength(curve->interval().lowerBound(), std::clamp(distance, 0.0, length));
    // The second clamp removes what rounding in paramAtLength may add beyond the ends.
    parameter = fromGe(*curve, std::clamp(geParameter, curve->interval().lowerBound(), curve->interval().upperBound()));
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCurve::firstDeriv(double parameter, XoGeVector3d& derivative) const {
    const auto curve = geCurve();
    if (!curve)
        return ErrorStatus::NotApplicable;
    auto [geParameter, rate] = toGe(*curve, parameter);
    if (!inRange(*curve, geParameter))
        return ErrorStatus::InvalidInput;
    // This is the chain rule. On a polyline segment whose range in geCurve is 5 long, the rate is
    // 5, as the vertex parameter covers that range while growing by 1.
    derivative = curve->derivative(geParameter) * rate;
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCurve::secondDeriv(double parameter, XoGeVector3d& derivative) const {
    const auto curve = geCurve();
    if (!curve)
        return ErrorStatus::NotApplicable;
    auto [geParameter, rate] = toGe(*curve, parameter);
    if (!inRange(*curve, geParameter))
        return ErrorStatus::InvalidInput;
    // The rate enters squared, so a rate of 5 gives a factor of 25. There is no term for a
    // changing rate, so toGe has to be linear around the parameter.
    derivative = curve->derivative(geParameter, 2) * (rate * rate);
    return ErrorStatus::Ok;
}

ErrorStatus XoDbCurve::paramAtPoint(const XoGePoint3d& point, double& parameter) const {
    const auto curve = geCurve();
    if (!curve)
        return ErrorStatus::NotApplicable;
    const double geParameter = curve->paramOf(point);
    // Evaluating the parameter again shows whether the point really lies on the curve, within the
    // tolerance.
    if (!curve->evalPoint(geParameter).isEqualTo(point))
        return ErrorStatus::InvalidInput;
    parameter = fromGe(*curve, geParameter);
    return ErrorStatus::Ok;
}
// Where a curve crosses itself, the result belongs to the one passage that paramAtPoint picks. The
// derivatives at a point behave likewise.
ErrorStatus XoDbCurve::distanceAtPoint(const XoGePoint3d& point, double& distance) const {
    double parameter;
    const auto status = paramAtPoint(point, parameter);
    return status == ErrorStatus::Ok ? distanceAtParam(parameter, distance) : status;
}
ErrorStatus XoDbCurve::firstDeriv(const XoGePoint3d& point, XoGeVector3d& derivative) const {
    double parameter;
    const auto status = paramAtPoint(point, parameter);
    return status == ErrorStatus::Ok ? firstDeriv(parameter, derivative) : status;
}
ErrorStatus XoDbCurve::secondDeriv(const XoGePoint3d& point, XoGeVector3d& derivative) const {
    double parameter;
    const auto status = paramAtPoint(point, parameter);
    return status == ErrorStatus::Ok ? secondDeriv(parameter, derivative) : status;
}

ErrorStatus XoDbCurve::closestPoint(const XoGePoint3d& point, XoGePoint3d& closest, bool extend) const {
    const auto curve = geCurve();
    if (!curve)
        return ErrorStatus::NotApplicable;
    if (!extend) {
        closest = curve->closestPoint(point);
        return ErrorStatus::Ok;
    }
    double nearest = 1e300;
    // The list holds the pieces of the curve followed by the continuations of both ends. A closed
    // curve gets no continuations, so extending makes no difference for it.
    for (const auto& piece : xodbSegmentsOf(*curve, true)) {
        const XoGePoint3d candidate = piece->closestPoint(point);
        if (const double distance = candidate.distanceTo(point); distance < nearest) {
            nearest = distance;
            closest = candidate;
        }
    }
    return ErrorStatus::Ok;
}

ErrorStatus XoDbCurve::extend(bool, const XoGePoint3d&) {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbCurve::reverse() {
    return ErrorStatus::NotApplicable;
}
ErrorStatus XoDbCurve::offset(double, XoArray<XoDbEntity*>&) const {
    return ErrorStatus::NotApplicable;
}

// An open curve from 0 to 10 with the parameters 4, 4 and 12 keeps the cut 4 and gives the pieces
// 0 to 4 and 4 to 10. A ring from 0 to 4 cut at 1 and 3 gives 1 to 3 and then 3 to 1, which
// crosses the start.
ErrorStatus XoDbCurve::split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const {
    double start, end;
    if (startParam(start) != ErrorStatus::Ok || endParam(end) != ErrorStatus::Ok)
        return ErrorStatus::NotApplicable;
    const double slack = kParameterSlack * (1 + end - start);
    const bool isRing = isClosed();
    std::vector<double> cuts;
    for (double parameter : parameters) {
        // On a ring the end is the same place as the start. Without this, cuts at both would count
        // as two.
        if (isRing && std::abs(parameter - end) <= slack)
            parameter = start;
        // Cuts at the ends of an open curve are dropped, since they would make empty pieces. A
        // ring keeps a cut at its start.
        if (parameter >= start - slack && parameter < end - slack && (isRing || parameter > start + slack))
            cuts.push_back(parameter);
    }
    std::sort(cuts.begin(), cuts.end());
    // This relies on the sorting, as b - a is compared without taking its absolute value.
    cuts.erase(std::unique(cuts.begin(), cuts.end(), [&](double a, double b) { return b - a <= slack; }), cuts.end());
    if (cuts.empty())
        return ErrorStatus::InvalidInput;
    if (isRing) {
        // Repeating the first cut closes the round, so a single cut c asks for piece(c, c), the
        // whole ring opened there.
        cuts.push_back(cuts.front());
    } else {
        cuts.insert(cuts.begin(), start);
        cuts.push_back(end);
    }
    // The pieces are owned here until all exist. If one fails, the others are freed and the
    // caller's array is unchanged.
    std::vector<std::unique_ptr<XoDbEntity>> made;
    for (size_t i = 0; i + 1 < cuts.size(); ++i) {
        made.emplace_back(piece(cuts[i], cuts[i + 1]));
        // If a ring can't be opened at a single cut, the parameters are to blame; otherwise a null
        // piece means that the curve can't be split.
        if (!made.back())
            return isRing && cuts.size() == 2 ? ErrorStatus::InvalidInput : ErrorStatus::NotApplicable;
    }
    for (auto& entity : made)
        pieces.append(entity.release());
    return ErrorStatus::Ok;
}

ErrorStatus XoDbCurve::area(double& area) const {
    const auto curve = geCurve();
    if (!curve || curve->length() >= kXoGeEndless)
        return ErrorStatus::NotApplicable;
    const XoGePoint3d start = curve->startPoint();
    XoGeVector3d doubled;
    for (const auto& piece : xodbSegmentsOf(*curve)) {
        // Sums twice the areas of the triangles between the start and each piece. For a square
        // with side 2 they are 0, 4, 4 and 0, which halves to 4. The line that closes an open
        // curve adds nothing, since its triangle is flat.
        doubled += (piece->startPoint() - start).crossProduct(piece->endPoint() - start);
        if (const auto* arc = dynamic_cast<const XoGeCircArc3d*>(piece.get()))
            doubled += arc->normal() * (arc->radius() * arc->radius() * (arc->sweep() - std::sin(arc->sweep())));
    }
    area = doubled.length() / 2;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbCurve::plane(XoGePlane& plane, int& planarity) const {
    // Set before anything can fail, so that it also holds for each early return.
    planarity = kNonPlanar;
    const auto curve = geCurve();
    if (!curve)
        return ErrorStatus::NotApplicable;
    std::vector<XoGePoint3d> points;
    for (const auto& piece : xodbSegmentsOf(*curve)) {
        // The two ends of an arc don't show its bulge, and those of a full circle coincide, so
        // arcs need points in between.
        const std::vector<XoGePoint3d> samples =
            piece->getSamplePoints(piece->kind() == XoGeCurveKind::circArc ? 4 : 2);
        points.insert(points.end(), samples.begin(), samples.end());
    }
    if (points.empty())
        return ErrorStatus::NotApplicable;
    // The plane is spanned by the directions to the point farthest from the first one, and to the point farthest from
    // the line through these two.
    const auto farthest = [&](const auto& measure) {
        return *std::max_element(points.begin(), points.end(),
                                 [&](const auto& a, const auto& b) { return measure(a) < measure(b); });
    };
    const XoGeVector3d first = farthest([&](const XoGePoint3d& p) { return p.distanceTo(points[0]); }) - points[0];
    const XoGeVector3d second =
        farthest([&](const XoGePoint3d& p) { return first.crossProduct(p - points[0]).length(); }) - points[0];
    const XoGeTol tol = XoGeContext::gTol.at(points[0] + first);
    // The cross product divided by the length of first is the distance of the farthest point from
    // the line. Multiplying instead of dividing also covers points that all coincide, where both
    // sides are 0.
    if (first.crossProduct(second).length() <= tol.equalPoint * first.length()) {
        // Many planes contain a straight line; this takes one of them.
        plane = XoGePlane(points[0], first.perpVector());
        planarity = kStraight;
        return ErrorStatus::Ok;
    }
    const XoGeVector3d normal = first.crossProduct(second);
    // Turning the normal by a fixed rule makes it independent of the direction in which the curve
    // runs.
    const XoGePlane found(points[0], pointsDown(normal) ? -normal : normal);
    if (!std::all_of(points.begin(), points.end(), [&](const XoGePoint3d& p) {
            // The points may lie off the plane by 1000 times the tolerance that decides whether
            // the curve is straight.
            return found.isOn(p, {1e3 * tol.equalPoint, tol.equalVector});
        }))
        return ErrorStatus::NotApplicable;
    plane = found;
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
