/*
 * Drives two kinds of length dimension: one aligned with its two points and one measured across a
 * fixed offset direction. Both start with begin, which resets the shared state, and create their
 * host dimension on demand through newHostDimension. From then on updateHostDimension passes the
 * geometry on through place and reads back the measurement, to which it may give a negative sign.
 * For typed values, signedValue chooses the sign from the current points, while
 * displacementForValue works from the initial points, so earlier moves do not add up.
 */
#include "grips/EditDimensionLength.h"

#include "base/grip/GripDimensions.h"
#include "host/db/entities/Dimension.h"
#include "host/ge/Curves3d.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelEditDimensionLength, ZelEditDimension, xorxMake<ZelEditDimensionLength>)
ZEL_CORE_CLASS_BODY(ZelEditDimensionLengthRotated, ZelEditDimension, xorxMake<ZelEditDimensionLengthRotated>)

// ---- what both share ----

void ZelEditDimensionLinear::begin(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& normal,
                                   const XoGeVector3d& towards, ZelGripDimSetValue* handler, XoDbObjectId object,
                                   bool flag) {
    m_startPoint = m_initialStart = start;
    m_endPoint = m_initialEnd = end;
    setNormal(normal);
    // A zero `towards` gives a dot product of 0 and leaves the normal as it is.
    if (m_normal.dotProduct(towards) < 0)
        setNormal(-m_normal);
    // A reset drops the measure direction and the suppression of extension lines, so both have to
    // be set again after set. m_directionFixed must be cleared together with m_measureDirection,
    // because measureDirection reads the optional whenever the flag is true.
    m_measureDirection.reset();
    m_directionFixed = false;
    m_suppressesFirst = m_suppressesSecond = false;
    // Has zero length if the points coincide; each set method then derives a direction from the
    // offset direction and the normal.
    m_lineDirection = (end - start).normal();
    m_objectId = object;
    setHandler(handler);
    m_constructionFlag = flag;
}

void ZelEditDimensionLinear::appendHostDimension(XoEdDimDataArray& list) {
    // Existing host data is not appended again, so repeated calls add the dimension once.
    if (!m_hostData)
        list.append(createHostDimension());
}

std::shared_ptr<XoEdDimData> ZelEditDimensionLinear::createHostDimension() {
    if (!m_hostData) {
        // Must come before the update, which finds the new dimension through m_hostData.
        makeHostData(newHostDimension());
        updateHostDimension();
    }
    return m_hostData;
}

void ZelEditDimensionLinear::setExtensionLineSuppression(bool first, bool second) {
    m_suppressesFirst = first;
    m_suppressesSecond = second;
    if (m_hostData)
        updateHostDimension();
}

void ZelEditDimensionLinear::makeEditable(ZelGripDimSetValue* handler, bool isFocal) {
    setHandler(handler);
    // The handler refers to one dimension at a time, so a handler shared by several ends up with
    // the one made editable last. A null handler still leaves the dimension editable.
    if (handler)
        handler->dimension = this;
    setFlag(kEditable, true);
    setFlag(kHiddenWhileZero, false);
    setFlag(kFocal, isFocal);
}

void ZelEditDimensionLinear::flipOffsetDirection() {
    // Changes the current direction but not the preferred side or m_isFlipped. In
    // ZelEditDimensionLength the flip therefore lasts until updateOffsetDirection chooses the side
    // again.
    m_offsetDirection = -m_offsetDirection;
    updateHostDimension();
}

// The caller computes the point of the dimension line, because the two kinds measure its distance
// from different points. The extension lines start at their own gaps from the measured points.
void ZelEditDimensionLinear::place(XoDbLinearDimension& dimension, double startGap, double endGap,
                                   const XoGePoint3d& linePoint) {
    const XoGePoint3d first = m_startPoint + m_offsetDirection * startGap;
    dimension.setXLine1Point(first);
    dimension.setXLine2Point(m_endPoint + m_offsetDirection * endGap);
    dimension.setDimLinePoint(linePoint);
    dimension.setNormal(m_normal);
    // The height of the dimension's plane along the normal: with normal Z and a start point at z =
    // 5 it is 5, as an offset within the plane does not change it.
    dimension.setElevation(m_normal.dotProduct(first.asVector()));
    dimension.setDimse1(m_suppressesFirst);
    dimension.setDimse2(m_suppressesSecond);
}

// ---- along the two points ----

ZelEditDimensionLength::ZelEditDimensionLength(bool flag)
    : ZelEditDimensionLength({}, {10, 0, 0}, XoGeVector3d::kYAxis, XoGeVector3d::kZAxis, 0, nullptr, {}, flag) {}
ZelEditDimensionLength::ZelEditDimensionLength(const XoGePoint3d& start, const XoGePoint3d& end,
                                               const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                               double gap, ZelGripDimSetValue* handler, XoDbObjectId object, bool flag)
    : ZelEditDimensionLinear(object, handler, flag) {
    set(start, end, offsetDirection, normal, gap, handler, object, flag);
}
ZelEditDimensionLength::ZelEditDimensionLength(const XoGePoint3d& start, const XoGePoint3d& end, bool isFlipped,
                                               const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler,
                                               XoDbObjectId object, bool flag)
    : ZelEditDimensionLinear(object, handler, flag) {
    set(start, end, isFlipped, normal, gap, handler, object, flag);
}

void ZelEditDimensionLength::set(const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& offsetDirection,
                                 const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler,
                                 XoDbObjectId object, bool flag, const XoGeVector3d& towards) {
    begin(start, end, normal, towards, handler, object, flag);
    m_gap = gap;
    m_isFlipped = false;
    // Used as given at first. The copy in m_preferredSide remembers the side, so that
    // updateOffsetDirection can stay on it when the end point moves.
    m_offsetDirection = m_preferredSide = offsetDirection.normal();
    // Coincident points have no direction, but a typed value needs one: offset Y and normal Z give
    // X.
    if (m_lineDirection.isZeroLength())
        m_lineDirection = m_offsetDirection.crossProduct(m_normal);
    updateHostDimension();
}

void ZelEditDimensionLength::set(const XoGePoint3d& start, const XoGePoint3d& end, bool isFlipped,
                                 const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler,
                                 XoDbObjectId object, bool flag, const XoGeVector3d& towards) {
    begin(start, end, normal, towards, handler, object, flag);
    m_gap = gap;
    m_isFlipped = isFlipped;
    // A zero vector makes updateOffsetDirection go by m_isFlipped instead.
    m_preferredSide = {};
    // Stands in while the points coincide, when there is no line to be perpendicular to; otherwise
    // updateOffsetDirection replaces it below.
    m_offsetDirection = XoGeVector3d::kYAxis;
    if (m_lineDirection.isZeroLength())
        m_lineDirection = m_offsetDirection.crossProduct(m_normal);
    else
        updateOffsetDirection();
    updateHostDimension();
}

void ZelEditDimensionLength::setMeasureDirection(const XoGeVector3d& direction) {
    if (direction.isZeroLength())
        return;
    m_measureDirection = direction.normal();
    // Tested before the flag is set, so that the first direction is taken over for typed values
    // and later ones change just the sign. The host's dimension is not updated here.
    if (!m_directionFixed)
        m_lineDirection = *m_measureDirection;
    m_directionFixed = true;
}
bool ZelEditDimensionLength::measureDirection(XoGeVector3d& direction) const {
    if (m_directionFixed)
        direction = *m_measureDirection;
    return m_directionFixed;
}

void ZelEditDimensionLength::setMovingPoint(const XoGePoint3d& point) {
    m_endPoint = point;
    // The offset direction comes first, because the update places the dimension line with it.
    updateOffsetDirection();
    updateHostDimension();
}
// Keeps the offset direction even if the line has turned; runBetween adjusts it. Without `update`,
// several changes can share one later update.
void ZelEditDimensionLength::setPoints(const XoGePoint3d& start, const XoGePoint3d& end, bool update) {
    m_startPoint = start;
    m_endPoint = end;
    if (update)
        updateHostDimension();
}

void ZelEditDimensionLength::runBetween(const XoGePoint3d& start, const XoGePoint3d& end) {
    // Set first, because setMovingPoint derives the offset direction from both points.
    m_startPoint = start;
    setMovingPoint(end);
}

void ZelEditDimensionLength::setGap(double gap) {
    m_gap = gap;
    updateHostDimension();
}

void ZelEditDimensionLength::updateOffsetDirection() {
    // With normal Z, a line along X has Y on its left. If the points coincide, the last direction
    // is kept.
    const XoGeVector3d left = m_normal.crossProduct(m_endPoint - m_startPoint).normal();
    if (left.isZeroLength())
        return;
    // A preferred side stays put when the line reverses: for a line along -X the left is -Y, which
    // a preferred Y turns back into Y. With the flag alone the side goes round with the line, so
    // the result is -Y if not flipped.
    const bool isWrongSide = m_preferredSide.isZeroLength() ? m_isFlipped : left.dotProduct(m_preferredSide) < 0;
    m_offsetDirection = isWrongSide ? -left : left;
}

void ZelEditDimensionLength::setOffsetDirection(const XoGeVector3d& direction) {
    if (direction.isZeroLength())
        return;
    constexpr XoGeTol kRounding{1e-6, 1e-6};  // of directions between points that are far from the origin
    const XoGeVector3d line = m_endPoint - m_startPoint;
    if (direction.isPerpendicularTo(line, kRounding) && direction.isPerpendicularTo(m_normal, kRounding))
        m_offsetDirection = direction.normal();
    // Runs even if the direction was rejected.
    updateHostDimension();
}

double ZelEditDimensionLength::signedValue(const XoGeVector3d&, double value) {
    // With the direction X, the start at the origin and the end at (-4, 0, 0), a typed 5 becomes
    // -5. At a right angle to the direction the value stays positive.
    return (m_endPoint - m_startPoint).dotProduct(m_measureDirection.value_or(m_lineDirection)) < 0 ? -value : value;
}
void ZelEditDimensionLength::displacementForValue(XoGeVector3d& displacement, double value) {
    // For a line from the origin to (10, 0, 0), a typed 7 gives (-3, 0, 0), wherever the end point
    // is now.
    displacement = m_initialStart + m_lineDirection * value - m_initialEnd;
}

std::unique_ptr<XoDbDimension> ZelEditDimensionLength::newHostDimension() const {
    // Has to be the type that updateHostDimension casts to, or the update would return without
    // doing anything.
    return std::make_unique<XoDbAlignedDimension>();
}

void ZelEditDimensionLength::updateHostDimension() {
    auto* const dimension = m_hostData ? xoCast<XoDbAlignedDimension>(m_hostData->dimension.get()) : nullptr;
    if (!dimension)
        return;
    place(*dimension, m_gap, m_gap, m_startPoint + m_offsetDirection * (m_gap + m_dimensionLineOffset));
    // A length is negative only if the end lies on the line through the start along the measure
    // direction. With direction X and the start at the origin, an end at (-4, 0, 0) gives -4, but
    // an end at (-4, 3, 0) stays 5.
    const bool runsBack = m_measureDirection && (m_endPoint - m_startPoint).dotProduct(*m_measureDirection) < 0 &&
                          XoGeLine3d(m_startPoint, *m_measureDirection).isOn(m_endPoint);
    m_measurement = runsBack ? -dimension->measurement() : dimension->measurement();
}

// ---- across a direction ----

ZelEditDimensionLengthRotated::ZelEditDimensionLengthRotated()
    : ZelEditDimensionLengthRotated({}, {10, 0, 0}, 0, 0, XoGeVector3d::kYAxis, XoGeVector3d::kZAxis, nullptr, {},
                                    false) {}
ZelEditDimensionLengthRotated::ZelEditDimensionLengthRotated(const XoGePoint3d& start, const XoGePoint3d& end,
                                                             double startGap, double endGap,
                                                             const XoGeVector3d& offsetDirection,
                                                             const XoGeVector3d& normal, ZelGripDimSetValue* handler,
                                                             XoDbObjectId object, bool flag)
    : ZelEditDimensionLinear(object, handler, flag) {
    set(start, end, startGap, endGap, offsetDirection, normal, handler, object, flag);
}

void ZelEditDimensionLengthRotated::set(const XoGePoint3d& start, const XoGePoint3d& end, double startGap,
                                        double endGap, const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                        ZelGripDimSetValue* handler, XoDbObjectId object, bool flag,
                                        const XoGeVector3d& towards) {
    begin(start, end, normal, towards, handler, object, flag);
    m_startGap = startGap;
    m_endGap = endGap;
    m_offsetDirection = m_preferredSide = offsetDirection.normal();
    // Removes the part of the line along the offset direction: a line towards (3, 4, 0) with
    // offset Y leaves X.
    m_dimensionDirection = m_lineDirection.orthoProject(m_offsetDirection).normal();
    // Nothing is left if the points coincide or lie along the offset direction; offset Y and
    // normal Z then give X.
    if (m_dimensionDirection.isZeroLength())
        m_dimensionDirection = m_offsetDirection.crossProduct(m_normal).normal();
    updateHostDimension();
}

void ZelEditDimensionLengthRotated::setMovingPoint(const XoGePoint3d& point) {
    // The offset direction stays, unlike in ZelEditDimensionLength, so the dimension keeps its
    // orientation while its length changes.
    m_endPoint = point;
    updateHostDimension();
}
void ZelEditDimensionLengthRotated::setPoints(const XoGePoint3d& start, const XoGePoint3d& end) {
    m_startPoint = start;
    m_endPoint = end;
    updateHostDimension();
}
void ZelEditDimensionLengthRotated::setOffsetDirection(const XoGeVector3d& direction) {
    m_offsetDirection = direction;
    updateHostDimension();
}
void ZelEditDimensionLengthRotated::setStartGap(double gap) {
    m_startGap = gap;
    updateHostDimension();
}
void ZelEditDimensionLengthRotated::setEndGap(double gap) {
    m_endGap = gap;
    updateHostDimension();
}
void ZelEditDimensionLengthRotated::setMeasureDirection(const XoGeVector3d& direction) {
    if (direction.isZeroLength())
        return;
    // Every call also replaces the direction of typed values, not just the first as in
    // ZelEditDimensionLength. It does not turn the host's dimension line, which follows the offset
    // direction.
    m_measureDirection = m_dimensionDirection = direction.normal();
    m_directionFixed = true;
    updateHostDimension();
}

double ZelEditDimensionLengthRotated::signedValue(const XoGeVector3d&, double value) {
    const XoGeVector3d& direction = m_measureDirection ? *m_measureDirection : m_dimensionDirection;
    return (m_endPoint - m_startPoint).dotProduct(direction) < 0 ? -value : value;
}
void ZelEditDimensionLengthRotated::displacementForValue(XoGeVector3d& displacement, double value) {
    // The initial length across the offset direction. For an initial line to (3, 4, 0) and
    // direction X it is 3, so a typed 5 moves the end by (2, 0, 0) and keeps its height of 4.
    const double atStart = (m_initialEnd - m_initialStart).dotProduct(m_dimensionDirection);
    displacement = m_dimensionDirection * (value - atStart);
}

std::unique_ptr<XoDbDimension> ZelEditDimensionLengthRotated::newHostDimension() const {
    return std::make_unique<XoDbRotatedDimension>();
}

void ZelEditDimensionLengthRotated::updateHostDimension() {
    auto* const dimension = m_hostData ? xoCast<XoDbRotatedDimension>(m_hostData->dimension.get()) : nullptr;
    if (!dimension)
        return;
    // The dimension line is offset from the point that is further out.
    const XoGeVector3d line = m_endPoint - m_startPoint;
    // With offset Y, the start at the origin, the end at (3, 4, 0), an end gap of 2 and a line
    // offset of 3, the line hangs from the end, at y = 4 + 2 + 3 = 9. At equal height the start is
    // used.
    const bool hangsFromEnd = line.dotProduct(m_offsetDirection) > 0;
    const XoGePoint3d& hangsFrom = hangsFromEnd ? m_endPoint : m_startPoint;
    place(*dimension, m_startGap, m_endGap,
          hangsFrom + m_offsetDirection * ((hangsFromEnd ? m_endGap : m_startGap) + m_dimensionLineOffset));
    // The host's rotation is the angle from the Y axis of the normal's coordinate system to the offset direction.
    const XoGeVector3d yAxis = m_normal.crossProduct(XoGeContext::gOrthoVector(m_normal));
    // The dimension line is perpendicular to the offset direction, as the X axis is to the Y axis,
    // so both turn by the same angle.
    dimension->setRotation(yAxis.angleTo(m_offsetDirection, m_normal));
    // Needs no test for a point on the line, because only the part along the direction counts:
    // with direction X and offset Y, a line to (-3, 4, 0) gives -3.
    const bool runsBack = m_measureDirection && line.dotProduct(*m_measureDirection) < 0;
    m_measurement = runsBack ? -dimension->measurement() : dimension->measurement();
}
