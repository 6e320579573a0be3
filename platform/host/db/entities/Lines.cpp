/*
 * Implements the straight entities: the bounded line, the line infinite in both directions, the
 * ray and the point. The ray shares its data, splitting, transforms and storage with the infinite
 * line, and differs in its curve and its drawing. Transforms test the matrix before they change a
 * member, so a rejected one leaves the entity as it was. Each fileIn reads the fields in the order
 * of its fileOut, after those of the base class.
 */
#include "host/db/entities/Lines.h"

#include "host/db/entities/CurveIntersections.h"
#include "host/db/entities/PlaneMove.h"
#include "host/gi/DrawContext.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbLine, XoDbCurve, xorxMake<XoDbLine>, L"LINE")
XO_HOST_CLASS_BODY(XoDbXline, XoDbCurve, xorxMake<XoDbXline>, L"XLINE")
XO_HOST_CLASS_BODY(XoDbRay, XoDbCurve, xorxMake<XoDbRay>, L"RAY")
XO_HOST_CLASS_BODY(XoDbPoint, XoDbEntity, xorxMake<XoDbPoint>, L"POINT")

ErrorStatus XoDbLine::setStartPoint(const XoGePoint3d& point) {
    return assign(m_start, point);
}
ErrorStatus XoDbLine::setEndPoint(const XoGePoint3d& point) {
    return assign(m_end, point);
}
ErrorStatus XoDbLine::setNormal(const XoGeVector3d& normal) {
    // Stored with length 1, whatever the length of the argument.
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbLine::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}

std::unique_ptr<XoGeCurve3d> XoDbLine::geCurve() const {
    return std::make_unique<XoGeLineSeg3d>(m_start, m_end);
}
XoDbCurve::GeParam XoDbLine::toGe(const XoGeCurve3d& curve, double parameter) const {
    // A parameter of this class is the distance from the start, while the segment's own parameter
    // runs from 0 to 1. On a line of length 10, 4 becomes 0.4, and 0.1 is the change per unit of
    // distance. A line without length passes the parameter through to avoid dividing by 0.
    const double length = curve.length();
    return length > 0 ? GeParam{parameter / length, 1 / length} : GeParam{parameter, 1};
}
double XoDbLine::fromGe(const XoGeCurve3d& curve, double geParameter) const {
    // The inverse of toGe: 0.4 on a line of length 10 is 4 again.
    return geParameter * curve.length();
}
XoDbEntity* XoDbLine::piece(double from, double to) const {
    // A clone keeps the properties, normal and thickness, so only the ends need new values.
    auto* line = static_cast<XoDbLine*>(clone());
    const XoGeVector3d unit = (m_end - m_start).normal();
    // Both ends are measured from this line's start, not from the clone's. For a line from (0, 0,
    // 0) to (10, 0, 0), the piece from 2 to 5 runs from (2, 0, 0) to (5, 0, 0).
    line->m_end = m_start + unit * to;
    line->m_start = m_start + unit * from;
    return line;
}
ErrorStatus XoDbLine::paramAtPoint(const XoGePoint3d& point, double& parameter) const {
    // Set even if the point is off the line, as the distance to its projection. On the line from
    // (0, 0, 0) to (10, 0, 0), the point (4, 3, 0) gives 4 together with InvalidInput.
    parameter = (m_end - m_start).normal().dotProduct(point - m_start);
    return XoGeLineSeg3d(m_start, m_end).isOn(point) ? ErrorStatus::Ok : ErrorStatus::InvalidInput;
}
ErrorStatus XoDbLine::extend(bool atStart, const XoGePoint3d& point) {
    const XoGeVector3d unit = (m_end - m_start).normal();
    const double along = unit.dotProduct(point - m_start), length = m_start.distanceTo(m_end);
    // Only accepts points that make the line longer. At length 10 the end may go to 12 but not to
    // 8 or 10, and the start to -3 but not to 0 or 2. A line without length has no direction to
    // extend in.
    if (unit.lengthSqrd() == 0 || (atStart ? along >= 0 : along <= length))
        return ErrorStatus::InvalidInput;
    // Uses the projection of the point, so the line keeps its direction even if the point lies
    // beside it.
    return assign(atStart ? m_start : m_end, m_start + unit * along);
}
ErrorStatus XoDbLine::reverse() {
    // The swap bypasses assign, so it needs this check. The normal stays, which means that the
    // right side used by offset changes over.
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok)
        std::swap(m_start, m_end);
    return status;
}
ErrorStatus XoDbLine::offset(double distance, XoArray<XoDbEntity*>& curves) const {
    // For a line along X with the normal Z this is -Y, so a distance of 2 shifts it to y = -2 and
    // a negative distance shifts it to the other side. The vector is zero if the line has no
    // length or runs along its normal; then no side is defined.
    const XoGeVector3d right = (m_end - m_start).crossProduct(m_normal).normal();
    if (right.lengthSqrd() == 0)
        return ErrorStatus::InvalidInput;
    auto* line = static_cast<XoDbLine*>(clone());
    line->m_start += right * distance;
    line->m_end += right * distance;
    curves.append(line);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbLine::subTransformBy(const XoGeMatrix3d& matrix) {
    // Built from the old normal before anything changes, because it supplies both the new normal
    // and the factor for the thickness.
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        m_start.transformBy(matrix);
        m_end.transformBy(matrix);
        m_normal = move.normal();
        // The thickness extends along the normal, so the scale in that direction applies, not the
        // one along the line.
        m_thickness *= move.heightScale();
    }
    return status;
}
ErrorStatus XoDbLine::plane(XoGePlane& plane, int& planarity) const {
    const XoGeVector3d direction = m_end - m_start;
    planarity = kStraight;
    // Many planes contain a straight line. The one with the line's normal is preferred, but a line
    // that is not perpendicular to it, such as one drawn along Z with the normal Z, needs another.
    plane = XoGePlane(m_start, direction.isPerpendicularTo(m_normal) ? m_normal : direction.perpVector());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbLine::gripPoints(XoArray<XoGePoint3d>& points) const {
    // The order defines the grip indices 0, 1 and 2 that subMoveGripPoints tests.
    for (const XoGePoint3d& point : {m_start, m_end, m_start + (m_end - m_start) * 0.5})
        points.append(point);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbLine::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    // The middle grip moves both ends. Combined with the grip of an end it still moves that end
    // only once.
    const bool movesAll = indices.contains(2);
    const auto status = assertWritable();
    if (status == ErrorStatus::Ok) {
        if (movesAll || indices.contains(0))
            m_start += offset;
        if (movesAll || indices.contains(1))
            m_end += offset;
    }
    return status;
}
bool XoDbLine::subWorldDraw(XoGiWorldDraw* context) {
    // Has to be set before the segment is drawn to apply to it.
    context->traits().thickness = m_thickness;
    context->geometry().lineSegment(m_start, m_end);
    return true;
}
ErrorStatus XoDbLine::fileOut(XoDbDwgFiler* filer) const {
    XoDbCurve::fileOut(filer);
    filer->writePoint3d(m_start);
    filer->writePoint3d(m_end);
    filer->writeVector3d(m_normal);
    return filer->writeDouble(m_thickness);
}
ErrorStatus XoDbLine::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    filer->readPoint3d(m_start);
    filer->readPoint3d(m_end);
    filer->readVector3d(m_normal);
    filer->readDouble(m_thickness);
    return filer->status();
}

ErrorStatus XoDbXline::setBasePoint(const XoGePoint3d& point) {
    return assign(m_base, point);
}
ErrorStatus XoDbXline::setUnitDir(const XoGeVector3d& direction) {
    // The length of 1 makes the parameters in split distances from the base point.
    return direction.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_direction, direction.normal());
}
std::unique_ptr<XoGeCurve3d> XoDbXline::geCurve() const {
    return std::make_unique<XoGeLine3d>(m_base, m_direction);
}
std::unique_ptr<XoGeCurve3d> XoDbRay::geCurve() const {
    return std::make_unique<XoGeRay3d>(basePoint(), unitDir());
}

ErrorStatus XoDbXline::split(const std::vector<double>& parameters, XoArray<XoDbEntity*>& pieces) const {
    // A ray runs this inherited method too; its override of geCurve tells the two apart.
    const bool isRay = geCurve()->kind() == XoGeCurveKind::ray;
    std::vector<double> cuts(parameters);
    // Sorted because std::unique only compares neighbours, and because each line below joins two
    // successive cuts.
    std::sort(cuts.begin(), cuts.end());
    // Merges cuts that nearly coincide, which would otherwise leave lines of almost no length.
    cuts.erase(std::unique(cuts.begin(), cuts.end(), [](double a, double b) { return b - a <= 1e-9; }), cuts.end());
    // A ray has nothing behind its base point, and a cut at the base point would make an empty
    // first piece.
    if (isRay)
        std::erase_if(cuts, [](double cut) { return cut <= 1e-9; });
    if (cuts.empty())
        return ErrorStatus::InvalidInput;
    const auto addLine = [&](double from, double to) {
        auto* line = new XoDbLine(m_base + m_direction * from, m_base + m_direction * to);
        // The pieces are new objects rather than clones, so they have to take over the properties
        // explicitly.
        line->takeProperties(this);
        pieces.append(line);
    };
    const auto addRay = [&](double from, const XoGeVector3d& direction) {
        auto* ray = new XoDbRay;
        ray->takeProperties(this);
        ray->setBasePoint(m_base + m_direction * from);
        ray->setUnitDir(direction);
        pieces.append(ray);
    };
    // The cuts 5 and 2 turn a ray into a line from 0 to 2, a line from 2 to 5 and a ray from 5. An
    // infinite line gets a backward ray from 2 in place of the first line.
    if (isRay)
        addLine(0, cuts.front());
    else
        addRay(cuts.front(), -m_direction);
    // Runs no iteration for a single cut, which leaves just the two outer pieces.
    for (size_t i = 0; i + 1 < cuts.size(); ++i)
        addLine(cuts[i], cuts[i + 1]);
    addRay(cuts.back(), m_direction);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbXline::reverse() {
    return assign(m_direction, -m_direction);
}
ErrorStatus XoDbXline::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoGeVector3d direction = matrix * m_direction;
    // A matrix can flatten the direction to nothing, so this is tested before the base point
    // moves.
    if (direction.isZeroLength())
        return ErrorStatus::InvalidInput;
    // The new direction is stored only once the base point was accepted, so both change or neither
    // does.
    const auto status = assign(m_base, matrix * m_base);
    if (status == ErrorStatus::Ok)
        m_direction = direction.normal();
    return status;
}
ErrorStatus XoDbXline::plane(XoGePlane& plane, int& planarity) const {
    planarity = kStraight;
    // Prefers a plane parallel to XY. If the direction isn't perpendicular to Z, no such plane
    // contains the line.
    plane = XoGePlane(
        m_base, m_direction.isPerpendicularTo(XoGeVector3d::kZAxis) ? XoGeVector3d::kZAxis : m_direction.perpVector());
    return ErrorStatus::Ok;
}
ErrorStatus XoDbXline::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(m_base);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbXline::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    // The base point is the only grip, so any index moves it, and the direction stays.
    return indices.isEmpty() ? ErrorStatus::Ok : assign(m_base, m_base + offset);
}
bool XoDbXline::subWorldDraw(XoGiWorldDraw* context) {
    // Both drawing calls, here and for the ray, take two points on the line rather than a point
    // and a direction.
    context->geometry().xline(m_base, m_base + m_direction);
    return true;
}
bool XoDbRay::subWorldDraw(XoGiWorldDraw* context) {
    context->geometry().ray(basePoint(), basePoint() + unitDir());
    return true;
}
ErrorStatus XoDbXline::fileOut(XoDbDwgFiler* filer) const {
    // Also writes a ray, which has no fields of its own.
    XoDbCurve::fileOut(filer);
    filer->writePoint3d(m_base);
    return filer->writeVector3d(m_direction);
}
ErrorStatus XoDbXline::fileIn(XoDbDwgFiler* filer) {
    XoDbCurve::fileIn(filer);
    filer->readPoint3d(m_base);
    filer->readVector3d(m_direction);
    return filer->status();
}

ErrorStatus XoDbPoint::setPosition(const XoGePoint3d& position) {
    return assign(m_position, position);
}
ErrorStatus XoDbPoint::setNormal(const XoGeVector3d& normal) {
    return normal.isZeroLength() ? ErrorStatus::InvalidInput : assign(m_normal, normal.normal());
}
ErrorStatus XoDbPoint::setThickness(double thickness) {
    return assign(m_thickness, thickness);
}
ErrorStatus XoDbPoint::subTransformBy(const XoGeMatrix3d& matrix) {
    const XoDbPlaneMove move(matrix, m_normal);
    if (!move.isValid())
        return ErrorStatus::InvalidInput;
    // The normal and thickness follow only after the position was accepted, so a refused write
    // changes none of the three.
    const auto status = assign(m_position, matrix * m_position);
    if (status == ErrorStatus::Ok) {
        m_normal = move.normal();
        m_thickness *= move.heightScale();
    }
    return status;
}
ErrorStatus XoDbPoint::gripPoints(XoArray<XoGePoint3d>& points) const {
    points.append(m_position);
    return ErrorStatus::Ok;
}
ErrorStatus XoDbPoint::subMoveGripPoints(const XoArray<int>& indices, const XoGeVector3d& offset) {
    return indices.isEmpty() ? ErrorStatus::Ok : assign(m_position, m_position + offset);
}
bool XoDbPoint::subWorldDraw(XoGiWorldDraw* context) {
    context->traits().thickness = m_thickness;
    // Draws the point as a polyline with one vertex, so the thickness set above applies as it does
    // to a line.
    context->geometry().polyline(&m_position, 1);
    return true;
}
ErrorStatus XoDbPoint::fileOut(XoDbDwgFiler* filer) const {
    XoDbEntity::fileOut(filer);
    filer->writePoint3d(m_position);
    filer->writeVector3d(m_normal);
    return filer->writeDouble(m_thickness);
}
ErrorStatus XoDbPoint::fileIn(XoDbDwgFiler* filer) {
    XoDbEntity::fileIn(filer);
    filer->readPoint3d(m_position);
    filer->readVector3d(m_normal);
    filer->readDouble(m_thickness);
    return filer->status();
}
