/*
 * Shows an angle as a dimension, either fixed at its starting state or editable and following the
 * drag. m_points keeps the starting points. m_current has a value only if the owner sets the
 * points, and update uses it to decide where the second arm ends. Both kinds of dimension go
 * through makeDimension and prepare; the fixed one is then dropped, while the editable one is kept
 * for update and setInactive until deleteDimensions. The setters change m_current alone and don't
 * touch the dimension.
 */
#include "grips/dimensions/DimensionsAngle.h"

#include "base/geometry/Constants.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "host/ge/Curves3d.h"
#include "util/ClassAnnouncement.h"

using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripDimensionsAngle, ZelGripDimensions, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripDimensionsEdge, ZelGripDimensions, nullptr)

ZelGripDimensionsAngle::ZelGripDimensionsAngle(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                               const XoGePoint3d& first, const XoGePoint3d& arc,
                                               const XoGePoint3d& center, const XoGeVector3d& normal,
                                               const XoGeVector3d& viewDirection, double extension, uint16_t flags,
                                               int16_t options)
    : ZelGripDimensions(grip, flags),
      m_points{first, arc, grip->basePoint(), center},
      m_normal(normal.normal()),
      m_referenceNormal(normal.isZeroLength() ? XoGeVector3d::kZAxis : normal.normal()),
      m_extension(extension),
      m_valueSetter(valueSetter),
      m_options(options) {
    setViewDirection(viewDirection);
    // For the normal (0, 0, -1) and the view direction (0, 0, 1) the product is -1, so m_normal
    // becomes (0, 0, 1). m_referenceNormal keeps the side that was passed in, and the dimension
    // receives both.
    if (m_normal.dotProduct(viewDirection) < 0)
        m_normal = -m_normal;
    adjustOptions(m_options);
}

ZelGripDimensionsAngle::ZelGripDimensionsAngle(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                               const XoGePoint3d& first, const XoGePoint3d& arc,
                                               const XoGePoint3d& second, const XoGePoint3d& center,
                                               const XoGeVector3d& normal, const XoGeVector3d& viewDirection,
                                               double extension, uint16_t flags, int16_t options)
    : ZelGripDimensionsAngle(grip, valueSetter, first, arc, center, normal, viewDirection, extension, flags, options) {
    m_points.second = second;
    // Giving m_current a value is what switches to points set by the owner. The other constructor
    // leaves it empty, with the grip's base point as the second point.
    m_current = m_points;
}

ZelGripDimensionsAngle::~ZelGripDimensionsAngle() = default;

// ---- the points of the owner ----

void ZelGripDimensionsAngle::setPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second,
                                       const XoGePoint3d& center) {
    // A point at the centre would give an arm without a direction, so the previous points stay.
    if (!m_current || first.isEqualTo(center) || arc.isEqualTo(center) || second.isEqualTo(center))
        return;
    const XoGeVector3d firstArm = first - center;
    // If all three arms point the same way, the points are merged into the first one, even at
    // different radii. About the origin, (2, 0, 0), (3, 0, 0) and (4, 0, 0) all become (2, 0, 0).
    const bool isClosed =
        firstArm.angleTo(arc - center) <= ZelGe::smallLength && firstArm.angleTo(second - center) <= ZelGe::smallLength;
    m_current = isClosed ? Points{first, first, first, center} : Points{first, arc, second, center};
}

void ZelGripDimensionsAngle::setArcPoints(const XoGePoint3d& first, const XoGePoint3d& arc, const XoGePoint3d& second) {
    if (!m_current)
        return;
    const XoGeCircArc3d circle(first, arc, second);
    // If the points don't give a valid circle, the previous centre stays.
    m_current = {first, arc, second, circle.isValid() ? circle.center() : m_current->center};
}

void ZelGripDimensionsAngle::setAngle(double angle) {
    if (!m_current)
        return;
    const XoGeVector3d arm = m_current->first - m_current->center;
    // The arc point at half the angle shows which way round the angle goes. For an arm (2, 0, 0),
    // the normal Z and three quarters of a turn, the second point is (0, -2, 0), and the arc point
    // tells this from a quarter turn the other way.
    m_current->arc = m_current->center + arm.rotateBy(angle / 2, m_normal);
    m_current->second = m_current->center + arm.rotateBy(angle, m_normal);
}

// ---- making dimensions ----

std::unique_ptr<ZelEditDimensionAngle> ZelGripDimensionsAngle::makeDimension(const Points& points,
                                                                             ZelGripDimSetValue* handler) const {
    return std::make_unique<ZelEditDimensionAngle>(points.first, points.arc, points.second, points.center, m_placement,
                                                   m_normal, extensionDistance(), handler, grip->objectId(), false);
}

void ZelGripDimensionsAngle::prepare(ZelEditDimensionAngle& dimension) const {
    dimension.setReferenceNormal(m_referenceNormal);
    if (m_orientation)
        dimension.setOrientation(*m_orientation);
    dimension.setDimensionLineOffset(dimensionLineOffset());
}

void ZelGripDimensionsAngle::fit(ZelEditDimensionAngle& dimension, double radius, int lines) const {
    // With a line offset of 10, an extension distance of 2 and one line, the radius must be at
    // least 12. A radius of 11 moves the dimension outside, with the fallback distance. A
    // placement other than inside is kept for any radius.
    const bool hasRoom =
        m_placement != ZelEditDimensionAngle::kInside || radius >= lines * dimensionLineOffset() + extensionDistance();
    dimension.setGap(hasRoom ? extensionDistance() : fallbackExtensionDistance());
    dimension.setPlacement(hasRoom ? m_placement : static_cast<int32_t>(ZelEditDimensionAngle::kOutside));
}

// A fixed dimension doesn't follow the grip, so the object itself is not kept.
void ZelGripDimensionsAngle::showFixed(const Points& points, XoEdDimDataArray& list) const {
    const auto dimension = makeDimension(points, nullptr);
    prepare(*dimension);
    // The state is read once here. A later setInactive reaches the editable dimension, not this
    // one.
    dimension->setFlag(ZelEditDimension::kInvisible, isInactive());
    fit(*dimension, points.arc.distanceTo(points.center));
    dimension->appendHostDimension(list);
}

// ---- as a set of dimensions ----

void ZelGripDimensionsAngle::deleteDimensions() {
    m_editableDimension.reset();
}

void ZelGripDimensionsAngle::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    // Zero or less keeps the offset that was set before. It must be set before showFixed, because
    // prepare and fit both read it.
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    showFixed(m_points, list);
}

void ZelGripDimensionsAngle::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsEditableDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    // An existing dimension is used again with its present points, but the settings below are
    // applied anew on each call.
    if (!m_editableDimension)
        m_editableDimension = makeDimension(m_points, m_valueSetter.get());
    ZelEditDimensionAngle& dimension = *m_editableDimension;
    prepare(dimension);
    dimension.setSideTest(m_hasSideTest);
    const bool isEditable = (m_options & kEditable) != 0;
    dimension.setFlag(ZelEditDimension::kEditable, isEditable);
    // An angle that can be typed must stay visible even when it is zero.
    if (isEditable)
        dimension.setFlag(ZelEditDimension::kHiddenWhileZero, false);
    dimension.setFlag(ZelEditDimension::kFocal, (m_options & kFocal) != 0);
    dimension.appendHostDimension(list);
    // The setter gets the address of an object that is owned here, so it is valid only until
    // deleteDimensions or the destructor frees the object.
    if (m_valueSetter)
        m_valueSetter->dimension = &dimension;
}

void ZelGripDimensionsAngle::update() {
    if (!wantsEditableDimensions() || !m_editableDimension)
        return;
    // Without points from the owner, only the second arm moves, and it follows the grip.
    const Points shown =
        m_current.value_or(Points{m_points.first, m_points.arc, grip->currentPoint(), m_points.center});
    // Repeated on each update, because the owner can change the radius during the drag and the
    // dimension may have to move inside or outside.
    fit(*m_editableDimension, shown.arc.distanceTo(shown.center));
    m_editableDimension->setPoints(shown.first, shown.arc, shown.second, shown.center);
}

void ZelGripDimensionsAngle::setInactive(bool isInactive) {
    m_isInactive = isInactive;
    if (m_editableDimension)
        m_editableDimension->setFlag(ZelEditDimension::kInvisible, isInactive);
}
