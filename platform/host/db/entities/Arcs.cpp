/*
 * Implements circles and arcs on a shared base that holds center, normal, radius and thickness.
 * The base asks firstAngle() and lastAngle() for the range, so one set of code builds, draws,
 * transforms and files both. Angles count from a reference vector that is derived from the normal
 * and not stored, so whoever changes the normal must measure the angles again. Edits of an arc's
 * shape by grips or reversal build a new geometric arc and pass it to setArc().
 */
#include "host/db/entities/Arcs.h"

#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/PlaneMove.h"
#include "host/db/entities/Splines.h"
#include "host/ge/ArcRange.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbCircle, XoDbCurve, xorxMake<XoDbCircle>, L"CIRCLE")
XO_HOST_CLASS_BODY(XoDbArc, XoDbCurve, xorxMake<XoDbArc>, L"ARC")

ErrorStatus XoDbRoundCurve::setCenter(const XoGePoint3d& center) {
    return assign(m_center, center);
}
ErrorStatus XoDbRoundCurve::setRadius(double radius) {
    // Written so that NaN is refused as well, along with zero and negative values.
    return radius > 0 ? assign(m_radius, radius) : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbRoundCurve::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbRoundCurve::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}

XoGeCircArc3d XoDbRoundCurve::geArc() const {
    // The reference vector comes from the normal alone. Angles measured from another vector must
    // be shifted before they are stored, as setArc() does.
    return {m_center, m_normal, XoGeContext::gOrthoVector(m_normal), m_radius, firstAngle(), lastAngle()};
}
std::unique_ptr<XoGeCurve3d> XoDbRoundCurve::geCurve() const {
    return std::make_unique<XoGeCircArc3d>(geArc());
}
ErrorStatus XoDbRoundCurve::plane(XoGePlane& plane, int& planarity) const {
    plane = XoGePlane(m_center, m_normal);
    planarity = kPlanar;
    return ErrorStatus::Ok;
}
XoGeMatrix3d XoDbRoundCurve::getEcs() const {
    return XoGeMatrix3d::planeToWorld(m_normal);
}

// Gives an arc even when the curve is a circle. The caller owns the result.
XoDbEntity* XoDbRoundCurve::piece(double from, double to) const {
    if (std::abs(to - from) <= kSameAngle)
        return nullptr;  // a full circle that starts and ends at one point can't be an arc
    auto* arc = new XoDbArc(m_center, m_normal, m_radius, from, to);
    arc->takeProperties(this);
    arc->setThickness(m_thickness);
    return arc;
}

ErrorStatus XoDbRoundCurve::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    // Refused before anything is written, so the curve is unchanged when transformedCopy() sees
    // this status and turns to an ellipse.
    if (!move.isEven())
        return ErrorStatus::NeedsOtherClass;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        // Both angles are read before the first write, because the move was set up for the old
        // normal and lastAngle() is calculated from the stored values.
        const double first = move.angle(firstAngle()), last = move.angle(lastAngle());
        m_center.transformBy(matrix);
        m_normal = move.normal();
        m_radius *= move.scale();
        m_thickness *= move.heightScale();
        // Mirroring reverses the direction of travel, so the former end becomes the start. Without
        // the swap, the arc would cover the other part of the circle.
        move.isMirrored() ? setAngles(last, first) : setAngles(first, last);
    }
    return status;
}

ErrorStatus XoDbRoundCurve::transformedCopy(const XoGeMatrix3d& matrix, XoDbEntity*& copy) const {
    const auto status = XoDbEntity::transformedCopy(matrix, copy);
    if (status != ErrorStatus::NeedsOtherClass)
        return status;
    // With the ratio 1 and the major axis along the reference vector, the ellipse runs through the
    // same points at the same angles. It can then take the uneven scale that the round curve
    // refused.
    auto ellipse = std::make_unique<XoDbEllipse>(m_center, m_normal, XoGeContext::gOrthoVector(m_normal) * m_radius, 1,
                                                 firstAngle(), lastAngle());
    ellipse->takeProperties(this);
    const auto made = ellipse->transformBy(matrix);
    if (made == ErrorStatus::Ok)
        copy = ellipse.release();
    return made;
}

ErrorStatus XoDbRoundCurve::offset(double distance, XoArray<XoDbEntity*>& curves) const {
    // A radius of 5 with the distance -2 gives 3; with -5 it gives 0, so no curve is appended and
    // the result is still Ok.
    if (m_radius + distance <= 0)
        return ErrorStatus::Ok;  // the curve vanishes
    auto* curve = static_cast<XoDbRoundCurve*>(clone());
    curve->m_radius += distance;
    curves.append(curve);
    return ErrorStatus::Ok;
}

bool XoDbRoundCurve::subWorldDraw(XoGiWorldDraw* context) {
    context->traits().thickness = m_thickness;
    context->geometry().circularArc(geArc());
    return true;
}
// fileIn() must read in exactly this order. An arc adds its start and end angle after these
// values.
ErrorStatus XoDbRoundCurve::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    filer->writePoint3d(m_center);
    filer->writeVector3d(m_normal);
    filer->writeDouble(m_radius);
    return filer->writeDouble(m_thickness);
}
ErrorStatus XoDbRoundCurve::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    filer->readPoint3d(m_center);
    filer->readVector3d(m_normal);
    filer->readDouble(m_radius);
    filer->readDouble(m_thickness);
    return filer->status();
}

XoDbCircle::XoDbCircle(const XoGePoint3d& center, const XoGeVector3d& normal, double radius) {
    m_center = center, m_normal = normal.normal(), m_radius = radius;
}
double XoDbCircle::lastAngle() const {
    return kFullTurn;
}
// The order is a contract with subMoveGripPoints(): index 0 is the center, and 1 to 4 are the
// points at 0, 90, 180 and 270 degrees from the reference vector.
ErrorStatus XoDbCircle::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(m_center);
    const XoGeCircArc3d circle = geArc();
    for (int quarter = 0; quarter < 4; ++quarter)
        points.append(circle.evalPoint(quarter * kFullTurn / 4));
    return ErrorStatus::Ok;
}
ErrorStatus XoDbCircle::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (indices.isEmpty())
        return ErrorStatus::Ok;
    // The center wins over quadrants grabbed with it: the circle moves and keeps its radius.
    if (indices.contains(0))
        return setCenter(m_center + offset);
    XoArray<XoGePoint3d> points;
    gripPoints(points);
    const int quadrant = indices.front();
    if (quadrant < 1 || quadrant > 4)
        return ErrorStatus::InvalidInput;
    // The new radius is the distance from the center to the dragged point, without the part along
    // the normal. With radius 5, pulling a quadrant point outward by 2 gives 7, and sideways by 12
    // gives 13. Dragging it onto the center gives 0, which setRadius() refuses.
    return setRadius((points[quadrant] + offset - m_center).orthoProject(m_normal).length());
}

XoDbArc::XoDbArc(const XoGePoint3d& center, const XoGeVector3d& normal, double radius, double startAngle,
                 double endAngle) {
    m_center = center, m_normal = normal.normal(), m_radius = radius;
    setAngles(startAngle, endAngle);
}
XoDbArc::XoDbArc(const XoGeCircArc3d& arc) {
    setArc(arc);
}
double XoDbArc::totalAngle() const {
    return lastAngle() - m_start;
}
double XoDbArc::lastAngle() const {
    // Calculated from both stored angles, so use this and not m_end for a sweep.
    return arcEndAngle(m_start, m_end);
}
void XoDbArc::setAngles(double first, double last) {
    m_start = angleFrom(0, first), m_end = angleFrom(0, last);
}
ErrorStatus XoDbArc::setStartAngle(double angle) {
    return assign(m_start, angleFrom(0, angle));
}
ErrorStatus XoDbArc::setEndAngle(double angle) {
    return assign(m_end, angleFrom(0, angle));
}
ErrorStatus XoDbArc::setArc(const XoGeCircArc3d& arc) {
    if (!arc.isValid())
        return ErrorStatus::InvalidInput;
    const auto status = assign(m_center, arc.center());
    // The status of the first assignment decides about the rest: if it is refused, no other field
    // is touched.
    if (status == ErrorStatus::Ok) {
        m_normal = arc.normal();
        m_radius = arc.radius();
        // The given arc may count from another vector. If that one lies 90 degrees ahead of ours,
        // an arc from 0 to 45 degrees is stored as 90 to 135. The new normal must already be set
        // here.
        const double reference = XoGeContext::gOrthoVector(m_normal).angleTo(arc.refVec(), m_normal);
        setAngles(reference + arc.startAng(), reference + arc.endAng());
    }
    return status;
}
ErrorStatus XoDbArc::extend(bool atStart, const XoGePoint3d& point) {
    const XoGeCircArc3d arc = geArc();
    // Uses the full circle, since the point to extend to lies beyond the ends of the arc.
    const XoGePoint3d onCircle = XoGeCircArc3d(m_center, m_normal, m_radius).closestPoint(point);
    if (arc.isOn(onCircle))
        return ErrorStatus::InvalidInput;
    // geArc() uses the same reference vector as the stored angles, so this angle needs no shift.
    const double angle = arc.refVec().angleTo(onCircle - m_center, m_normal);
    return atStart ? setStartAngle(angle) : setEndAngle(angle);
}
ErrorStatus XoDbArc::reverse() {
    XoGeCircArc3d arc = geArc();
    arc.reverse();
    return setArc(arc);
}
ErrorStatus XoDbArc::gripPoints(XoArray<XoGePoint3d>& points) const {
    const XoGeCircArc3d arc = geArc();
    // Start, end, middle. Half the sweep is added to the start, so an arc from 350 degrees with a
    // sweep of 40 has its middle at 370, which is 10 degrees.
    for (const double angle : {arc.startAng(), arc.endAng(), arc.startAng() + arc.sweep() / 2})
        points.append(arc.evalPoint(angle));
    return ErrorStatus::Ok;
}
ErrorStatus XoDbArc::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    if (indices.isEmpty())
        return ErrorStatus::Ok;
    // With both ends grabbed, the whole arc moves and keeps its radius and angles.
    if (indices.contains(0) && indices.contains(1))
        return setCenter(m_center + offset);
    XoArray<XoGePoint3d> points;
    gripPoints(points);
    for (const int index : indices)
        if (index >= 0 && index < 3)
            points[index] += offset;
    // The middle grip has index 2 but is passed second, as the point between the ends. If no valid
    // arc goes through the three points, setArc() returns InvalidInput and the arc stays as it
    // was.
    XoGeCircArc3d arc(points[0], points[2], points[1]);
    if (arc.isValid() && arc.normal().dotProduct(m_normal) < 0)
        arc.reverse();  // dragged to the other side: swaps the ends, so that the normal stays
    return setArc(arc);
}
ErrorStatus XoDbArc::fileOut(XoDbDwgFiler* filer) const {
    XoDbRoundCurve::fileOut(filer);
    filer->writeDouble(m_start);
    return filer->writeDouble(m_end);
}
ErrorStatus XoDbArc::fileIn(XoDbDwgFiler* filer) {
    XoDbRoundCurve::fileIn(filer);
    filer->readDouble(m_start);
    filer->readDouble(m_end);
    return filer->status();
}
