/*
 * Shows three linked angle dimensions while a grip is dragged round a centre: the reference up to
 * the grip's base point, the total up to its current point, and the change between the two.
 * createEditableDimension builds them and adds them to the caller's list; update then makes them
 * follow the grip and does nothing until they exist. The total and the change each have a setter,
 * by which adjustTypedValue tells what a typed angle is meant for. The setters point back to this
 * object until it is destroyed.
 */
#include "base/geometry/Constants.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "grips/dimensions/DimensionsAngle.h"
#include "util/ClassAnnouncement.h"

using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripDimensionsAngleDelta, ZelGripDimensionsAngle, nullptr)

namespace {
bool isNoAngle(double angle) {
    return std::abs(angle) <= ZelGe::smallLength;
}
}  // namespace

// The arc is clockwise if its middle point has a larger angle from the first arm than the grip's
// base point. With the arc point at 315 degrees and the base at 270, it runs back from the arm by
// 90 degrees. angleOf reads m_firstDirection, so that member must be initialized before
// m_isClockwise.
ZelGripDimensionsAngleDelta::ZelGripDimensionsAngleDelta(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                                         ZelRefPtr<ZelGripDimSetValue> changeSetter,
                                                         const XoGePoint3d& first, const XoGePoint3d& arc,
                                                         const XoGePoint3d& center, const XoGeVector3d& normal,
                                                         const XoGeVector3d& viewDirection, double extension,
                                                         bool isChangeFocal)
    : ZelGripDimensionsAngle(grip, valueSetter, first, arc, center, normal, viewDirection, extension, 0, 0),
      m_changeSetter(changeSetter),
      m_firstDirection((first - center).normal()),
      m_isClockwise(angleOf(arc) > angleOf(grip->basePoint())),
      m_isChangeFocal(isChangeFocal) {
    for (ZelGripDimSetValue* const setter : {valueSetter.get(), changeSetter.get()}) {
        if (setter)
            setter->set = this;
    }
}
ZelGripDimensionsAngleDelta::~ZelGripDimensionsAngleDelta() {
    for (ZelGripDimSetValue* const setter : {m_valueSetter.get(), m_changeSetter.get()}) {
        // The setter may have been given to another object since, so the link is cleared only if
        // it still leads here.
        if (setter && setter->set == this)
            setter->set = nullptr;
    }
}

// The plane's second axis is the first arm turned by a quarter about the normal, so angles grow
// anticlockwise when the normal points at the viewer.
double ZelGripDimensionsAngleDelta::angleOf(const XoGePoint3d& point) const {
    return (point - m_points.center)
        .angleOnPlane(
            XoGePlane(m_points.center, m_firstDirection, m_firstDirection.rotateBy(ZelGe::quarterTurn, m_normal)));
}
XoGePoint3d ZelGripDimensionsAngleDelta::onArc(double angle) const {
    return m_points.center + (m_points.first - m_points.center).rotateBy(angle, m_normal);
}

void ZelGripDimensionsAngleDelta::deleteDimensions() {
    m_referenceDimension.reset();
    m_changeDimension.reset();
    ZelGripDimensionsAngle::deleteDimensions();
}

void ZelGripDimensionsAngleDelta::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    showFixed({m_points.first, m_points.arc, grip->basePoint(), m_points.center}, list);
}

void ZelGripDimensionsAngleDelta::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsEditableDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    const XoGePoint3d& base = grip->basePoint();
    const Points atStart{m_points.first, m_points.arc, base, m_points.center};
    // Dimensions that already exist are reused, but the flags below are set again on every call.
    if (!m_referenceDimension)
        m_referenceDimension = makeDimension(atStart, nullptr);
    if (!m_editableDimension)
        m_editableDimension = makeDimension(atStart, m_valueSetter.get());
    if (!m_changeDimension)
        m_changeDimension = makeDimension({base, base, base, m_points.center}, m_changeSetter.get());

    // The reference would only repeat the total before the grip moves. The first update shows it,
    // unless the set is inactive.
    m_referenceDimension->setFlag(ZelEditDimension::kInvisible, true);
    m_referenceDimension->setExtensionLineSuppression(true, true);
    m_editableDimension->setExtensionLineSuppression(false, false);
    m_changeDimension->setExtensionLineSuppression(false, true);
    (m_isChangeFocal ? m_changeDimension : m_editableDimension)->setFlag(ZelEditDimension::kFocal, true);
    for (ZelEditDimensionAngle* const dimension : {m_editableDimension.get(), m_changeDimension.get()}) {
        dimension->setFlag(ZelEditDimension::kEditable, true);
        dimension->setFlag(ZelEditDimension::kHiddenWhileZero, false);
    }
    for (ZelEditDimensionAngle* const dimension :
         {m_referenceDimension.get(), m_editableDimension.get(), m_changeDimension.get()}) {
        prepare(*dimension);
        dimension->appendHostDimension(list);
    }
    if (m_valueSetter)
        m_valueSetter->dimension = m_editableDimension.get();
    if (m_changeSetter)
        m_changeSetter->dimension = m_changeDimension.get();
}

void ZelGripDimensionsAngleDelta::update() {
    if (!wantsEditableDimensions() || !m_referenceDimension || !m_editableDimension || !m_changeDimension)
        return;
    ZelEditDimensionAngle &reference = *m_referenceDimension, &total = *m_editableDimension,
                          &change = *m_changeDimension;
    const XoGePoint3d &first = m_points.first, &center = m_points.center, &base = grip->basePoint(),
                      &current = grip->currentPoint();

    // Angles run from the first arm through the arc point. They are negative if that is clockwise.
    double totalAngle = current.isEqualTo(center) ? 0 : angleOf(current);
    // Rounding can put a grip on the first arm just below a full turn. Without this the total
    // would jump from nothing to a whole circle.
    if (isNoAngle(totalAngle - ZelGe::fullTurn))
        totalAngle = 0;
    // In a clockwise set, a base at 270 degrees counts as -90 and a grip at 300 as -60. The middle
    // of the total is then at -30 and that of the change at -75.
    if (m_isClockwise && !isNoAngle(totalAngle))
        totalAngle -= ZelGe::fullTurn;
    double baseAngle = base.isEqualTo(center) ? 0 : angleOf(base);
    if (m_isClockwise)
        baseAngle -= ZelGe::fullTurn;

    for (ZelEditDimensionAngle* const dimension : {&reference, &total, &change})
        fit(*dimension, m_points.arc.distanceTo(center), 2);
    reference.setFlag(ZelEditDimension::kInvisible, isInactive());
    reference.setPoints(first, m_points.arc, base, center);
    // The middle point settles which way round the arc runs, as its two ends would fit both ways.
    // A zero angle has no middle, so one point is given three times.
    if (isNoAngle(totalAngle))
        total.setPoints(first, first, first, center);
    else
        total.setPoints(first, onArc(totalAngle / 2), current, center);
    if (isNoAngle(totalAngle - baseAngle))
        change.setPoints(base, base, base, center);
    else
        change.setPoints(base, onArc((baseAngle + totalAngle) / 2), current, center);

    // Of the reference and the total, the larger one is drawn further out and has the extension lines.
    const bool isReferenceOutside = std::abs(total.value()) <= std::abs(reference.value());
    reference.setExtensionLineSuppression(!isReferenceOutside, !isReferenceOutside);
    total.setExtensionLineSuppression(isReferenceOutside, isReferenceOutside);
    change.setExtensionLineSuppression(m_isClockwise, !m_isClockwise);
    // With an offset of 10, a reference of 90 degrees and a total of 60, the reference is drawn at
    // 20 and the total at 10. The change, from 60 to 90, can share the inner arc with the total
    // because they only meet at the grip.
    reference.setDimensionLineOffset(dimensionLineOffset() * (isReferenceOutside ? 2 : 1));
    total.setDimensionLineOffset(dimensionLineOffset() * (isReferenceOutside ? 1 : 2));
    change.setDimensionLineOffset(dimensionLineOffset());
}

void ZelGripDimensionsAngleDelta::setInactive(bool isInactive) {
    ZelGripDimensionsAngle::setInactive(isInactive);
    for (ZelEditDimensionAngle* const dimension : {m_referenceDimension.get(), m_changeDimension.get()}) {
        if (dimension)
            dimension->setFlag(ZelEditDimension::kInvisible, isInactive);
    }
}

bool ZelGripDimensionsAngleDelta::adjustTypedValue(ZelGripDimSetValue* handler, const XoGeVector3d& offset,
                                                   double value, double& adjusted) {
    // A null handler matches neither setter, even one that is null itself, and leaves `adjusted`
    // untouched.
    const bool isChange = handler && handler == m_changeSetter.get();
    if (!isChange && !(handler && handler == m_valueSetter.get()))
        return false;
    adjusted = value;
    const XoGeVector3d arm = m_firstDirection;
    if (isChange && arm.isZeroLength())
        return true;
    if (isChange) {
        // An unset orientation counts as true. False mirrors the second axis, so that angles grow
        // the other way.
        const double quarter = m_orientation.value_or(true) ? ZelGe::quarterTurn : -ZelGe::quarterTurn;
        const XoGePlane plane(m_points.center, arm, arm.rotateBy(quarter, m_referenceNormal));
        const XoGeVector3d toBase = grip->basePoint() - m_points.center, toCurrent = toBase + offset;
        // A typed change goes the way the grip is being dragged: with the base at 90 degrees and
        // the grip at 60, typing 20 gives -20. A grip at the centre has no angle, so the sign
        // stays as typed.
        if (!toCurrent.isZeroLength() && toBase.angleOnPlane(plane) > toCurrent.angleOnPlane(plane))
            adjusted = -value;
    }
    // fmod keeps the sign: 450 degrees become 90, and -450 become -90.
    adjusted = std::fmod(adjusted, ZelGe::fullTurn);
    return true;
}
