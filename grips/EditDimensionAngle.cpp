/*
 * Keeps the points, centre and normal of an angle between two arms and writes them to the host's
 * three-point angular dimension once that has been created. Methods that change points store them
 * and then call updateHostDimension, which also reads the measurement back from the host and gives
 * it a sign. Typed values take another path: signedValue chooses their sign, and
 * displacementForValue turns a value into a move of the second point, starting from the points
 * stored by set.
 */
#include "grips/EditDimensionAngle.h"

#include "base/geometry/Constants.h"
#include "host/db/entities/Dimension.h"
#include "system/text/Format.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelEditDimensionAngle, ZelEditDimension, xorxMake<ZelEditDimensionAngle>)

namespace {
constexpr double kCenterDistance = 0.025;  // added to the gap if the arc is close to the centre
}

ZelEditDimensionAngle::ZelEditDimensionAngle(bool flag)
    : ZelEditDimensionAngle({-10, 0, 0}, {0, 10, 0}, {10, 0, 0}, {}, kOutside, XoGeVector3d::kZAxis, 0, nullptr, {},
                            flag) {}
ZelEditDimensionAngle::ZelEditDimensionAngle(const XoGePoint3d& first, const XoGePoint3d& arc,
                                             const XoGePoint3d& second, const XoGePoint3d& center, int32_t placement,
                                             const XoGeVector3d& normal, double gap, ZelGripDimSetValue* handler,
                                             XoDbObjectId object, bool flag)
    : ZelEditDimension(object, handler, flag) {
    set(first, arc, second, center, placement, normal, gap, handler, object, flag);
}

void ZelEditDimensionAngle::set(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                                const XoGePoint3d& center, int32_t placement, const XoGeVector3d& normal, double gap,
                                ZelGripDimSetValue* handler, XoDbObjectId object, bool flag,
                                const XoGeVector3d& towards) {
    // Later moves leave the initial copies alone, so a typed value is applied to the points as
    // they were at the last reset.
    m_center = m_initialCenter = center;
    m_first = m_initialFirst = first;
    m_second = m_initialSecond = second;
    m_arc = arc;
    m_placement = placement;
    setNormal(normal);
    // Without `towards` the dot product is 0, so the normal stays as given.
    if (m_normal.dotProduct(towards) < 0)
        setNormal(-m_normal);
    m_gap = gap;
    m_objectId = object;
    setHandler(handler);
    m_constructionFlag = flag;
    updateHostDimension();
}

// ---- points ----

bool ZelEditDimensionAngle::takeCircleCenter() {
    const XoGeCircArc3d circle(m_first, m_arc, m_second);
    if (circle.isValid())
        m_center = circle.center();
    return circle.isValid();
}

// The arc point stays in place, so moving the second point changes the circle through all three
// and takes the centre along.
void ZelEditDimensionAngle::setMovingPoint(const XoGePoint3d& point) {
    if (point.isEqualTo(m_first))
        return;
    m_second = point;
    takeCircleCenter();
    updateHostDimension();
}

void ZelEditDimensionAngle::setArcPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second) {
    if (first.isEqualTo(arc) || arc.isEqualTo(second) || second.isEqualTo(first))
        return;
    m_first = first;
    m_arc = arc;
    m_second = second;
    // Collinear points get this far: they are stored, but the centre stays where it was.
    takeCircleCenter();
    updateHostDimension();
}

void ZelEditDimensionAngle::setPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                                      const XoGePoint3d& center) {
    // Each point must give a direction from the centre. The points may coincide with each other,
    // as for an angle of 0.
    if (first.isEqualTo(center) || arc.isEqualTo(center) || second.isEqualTo(center))
        return;
    m_first = first;
    m_arc = arc;
    m_second = second;
    m_center = center;
    updateHostDimension();
}

// ---- settings ----

void ZelEditDimensionAngle::setOrientation(bool isCounterClockwise) {
    // The measurement gets its new sign with the next updateHostDimension.
    m_isCounterClockwise = isCounterClockwise;
    m_directionFixed = true;
}
void ZelEditDimensionAngle::setExtensionLineSuppression(bool first, bool second) {
    m_suppressesFirst = first;
    m_suppressesSecond = second;
    updateHostDimension();
}
void ZelEditDimensionAngle::setValueFactor(double factor) {
    if (std::abs(factor) > ZelGe::smallLength)
        ZelEditDimension::setValueFactor(factor);
}

// ---- values ----

double ZelEditDimensionAngle::value() {
    const double radius = m_first.distanceTo(m_center), value = ZelEditDimension::value();
    // Undoes the multiplication by the radius in updateHostDimension: an angle of 1.5 at radius 2
    // is shown as 3, and 3 / 2 gives 1.5 again. A radius of almost 0 is not divided by.
    return m_showsArcLength && radius > XoGeContext::gTol.equalPoint ? value / radius : value;
}

void ZelEditDimensionAngle::formatMeasurement(ZelRmCString& text) const {
    text = xoFormat(L"%0.2f", m_measurement);
}

double ZelEditDimensionAngle::signedValue(const XoGeVector3d& offset, double value) {
    if (m_first.isEqualTo(m_center))
        return value;
    const bool turnsBack = m_directionFixed && !m_isCounterClockwise;
    bool isNegative = turnsBack;
    // The side test replaces the sign taken from the orientation. It measures the angle from the
    // first arm to the second arm, moved by the offset; more than half a turn means the arm is on
    // the other side. Measured counter-clockwise, an arm at 90 degrees keeps the value positive
    // and one at 270 degrees makes it negative.
    if (m_hasSideTest) {
        const XoGeVector3d firstArm = (m_first - m_center).normal(), secondArm = m_second - m_center + offset;
        const XoGeVector3d normal = m_referenceNormal.isZeroLength() ? m_normal : m_referenceNormal;
        const double quarter = turnsBack ? -ZelGe::quarterTurn : ZelGe::quarterTurn;
        isNegative =
            !secondArm.isZeroLength() &&
            secondArm.angleOnPlane(XoGePlane(m_center, firstArm, firstArm.rotateBy(quarter, normal))) > ZelGe::halfTurn;
    }
    // std::fmod keeps the sign: -450 degrees become -90, and a whole turn becomes 0.
    return std::fmod(isNegative ? -value : value, ZelGe::fullTurn);
}

void ZelEditDimensionAngle::displacementForValue(XoGeVector3d& displacement, double value) {
    const double turn = m_directionFixed && !m_isCounterClockwise ? -value : value;
    // Turns the first arm by the value and returns the way from the initial second point to its
    // end. With the centre at the origin, both initial points at (10, 0, 0), normal Z and a
    // counter-clockwise quarter turn, this is (-10, 10, 0).
    displacement = m_initialCenter + (m_initialFirst - m_initialCenter).rotateBy(turn, m_normal) - m_initialSecond;
}

// ---- the host's dimension ----

void ZelEditDimensionAngle::appendHostDimension(XoEdDimDataArray& list) {
    if (!m_hostData)
        list.append(createHostDimension());
}

std::shared_ptr<XoEdDimData> ZelEditDimensionAngle::createHostDimension() {
    if (!m_hostData) {
        // The data must exist before the update, which does nothing without it.
        makeHostData(std::make_unique<XoDb3PointAngularDimension>());
        updateHostDimension();
    }
    return m_hostData;
}

void ZelEditDimensionAngle::updateHostDimension() {
    auto* const dimension = m_hostData ? xoCast<XoDb3PointAngularDimension>(m_hostData->dimension.get()) : nullptr;
    // Without a host dimension m_measurement keeps its last value.
    if (!dimension)
        return;
    const XoGeVector3d toFirst = (m_first - m_center).normal(), toSecond = (m_second - m_center).normal(),
                       toArc = (m_arc - m_center).normal();
    // With a gap of 2, a line offset of 3 and points 10 from the centre, the extension lines start
    // at 12 and the arc is at 15; inside, these are 8 and 5; at the centre, 2.025 and 5.025.
    const auto stand = [&](const XoGePoint3d& point, const XoGeVector3d& outwards, double distance) {
        if (m_placement == kAtCenter)
            return m_center + outwards * (distance + kCenterDistance);
        return point + outwards * (m_placement == kInside ? -distance : distance);
    };
    dimension->setCenterPoint(m_center);
    dimension->setXLine1Point(stand(m_first, toFirst, m_gap));
    dimension->setXLine2Point(stand(m_second, toSecond, m_gap));
    dimension->setArcPoint(stand(m_arc, toArc, m_gap + m_dimensionLineOffset));
    dimension->setNormal(m_normal);
    dimension->setElevation(m_normal.dotProduct(m_center.asVector()));
    dimension->setDimse1(m_suppressesFirst);
    dimension->setDimse2(m_suppressesSecond);

    // Read after the points are set, because the host measures those.
    m_measurement = dimension->measurement();
    if (m_showsArcLength)
        m_measurement *= m_first.distanceTo(m_center);
    if (m_directionFixed && !toFirst.isZeroLength()) {
        const XoGePlane plane(m_center, toFirst, toFirst.rotateBy(ZelGe::quarterTurn, m_normal));
        const double toArcAngle = toArc.angleOnPlane(plane), toSecondAngle = toSecond.angleOnPlane(plane);
        // Both angles start at the first arm. Counter-clockwise, an arc point at 45 degrees before
        // a second arm at 90 keeps the measurement positive; an arc point at 200 lies beyond that
        // arm, so the angle runs the other way and becomes negative.
        if (m_isCounterClockwise ? toArcAngle > toSecondAngle : toSecondAngle > toArcAngle)
            m_measurement = -m_measurement;
    }
    if (m_showsArcLength)
        dimension->setDimensionText(xoFormat(L"%0.2f", m_measurement).c_str());
}
