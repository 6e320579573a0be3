/*
 * Builds the dimensions of a dragged rectangle or box from the grip's base point and then moves
 * them to its current point. The axes are turned towards the grip once, at construction, and all
 * later projections rely on them being unit vectors. Editable dimensions are kept between calls,
 * and updating has no effect until they have been created; fixed ones are handed to the list and
 * not kept. The box reuses the rectangle's code by shifting the shared plane to the level of the
 * grip, so that plane must be moved before any point is projected into it.
 */
#include "grips/dimensions/DimensionsLengthWidth.h"

#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsLengthWidth, ZelGripDimensions, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripDimensionsLengthWidthHeight, ZelGripDimensions, nullptr)

namespace {

// Returns the unit vector along the given one, reversed if it points away from the direction. (0,
// -2, 0) facing (1, 5, 0) has the dot product -10 and becomes (0, 1, 0). A perpendicular vector
// keeps its sense.
XoGeVector3d unitFacing(const XoGeVector3d& vector, const XoGeVector3d& direction) {
    return vector.dotProduct(direction) < 0 ? -vector.normal() : vector.normal();
}

}  // namespace

// --- The rectangle ---

ZelGripDimensionsLengthWidth::ZelGripDimensionsLengthWidth(
    ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> lengthSetter, ZelRefPtr<ZelGripDimSetValue> widthSetter,
    const XoGePoint3d& origin, const XoGeVector3d& lengthDirection, const XoGeVector3d& widthDirection,
    const XoGeVector3d& viewDirection, double lineOffset, bool isWidthFocal)
    : ZelGripDimensions(grip, 0),
      m_origin(origin),
      m_lengthDirection(towardsGrip(lengthDirection)),
      m_widthDirection(towardsGrip(widthDirection)),
      m_plane(origin, unitFacing(m_lengthDirection.crossProduct(m_widthDirection), viewDirection)),
      m_lineOffset(lineOffset),
      m_lengthSetter(lengthSetter),
      m_widthSetter(widthSetter),
      m_isWidthFocal(isWidthFocal) {}

ZelGripDimensionsLengthWidth::~ZelGripDimensionsLengthWidth() = default;

// Called from the constructors' initialiser lists, so m_origin must stay declared before the axes.
// It uses the base point, not the current one, so an axis doesn't flip when the drag crosses the
// origin.
XoGeVector3d ZelGripDimensionsLengthWidth::towardsGrip(const XoGeVector3d& axis) const {
    return unitFacing(axis, grip->basePoint() - m_origin);
}

XoGePoint3d ZelGripDimensionsLengthWidth::footOn(const XoGeVector3d& axis, const XoGePoint3d& point) const {
    // The origin is first brought to the level of the plane. With the origin at zero, the plane at
    // z = 3 and the X axis, the point (4, 2, 3) gives (4, 0, 3).
    const XoGePoint3d origin = m_plane.closestPoint(m_origin);
    return origin + axis * (point - origin).dotProduct(axis);
}

// The dimension is made without a handler; the editable ones get theirs later through
// makeEditable.
std::unique_ptr<ZelEditDimensionLengthRotated> ZelGripDimensionsLengthWidth::makeDimension(
    const XoGePoint3d& start, const XoGePoint3d& end, const XoGeVector3d& along, const XoGeVector3d& offsetDirection,
    const XoGeVector3d& normal) const {
    auto dimension = std::make_unique<Dimension>(start, end, m_lineOffset, m_lineOffset, offsetDirection, normal,
                                                 nullptr, grip->objectId(), false);
    dimension->setMeasureDirection(along);
    dimension->setDimensionLineOffset(dimensionLineOffset());
    // A new dimension takes over the present state here, because setInactive reaches only the
    // dimensions that are already kept.
    dimension->setFlag(Dimension::kInvisible, isInactive());
    return dimension;
}

// Measures the side that passes through the grip, not the one on the axis. With the origin at zero
// and the base point (5, 3), the length runs from (0, 3) to (5, 3) and is offset towards positive
// Y.
std::unique_ptr<ZelEditDimensionLengthRotated> ZelGripDimensionsLengthWidth::makeSide(
    const XoGeVector3d& along, const XoGeVector3d& across) const {
    const XoGePoint3d corner = m_plane.closestPoint(grip->basePoint());
    return makeDimension(footOn(across, corner), corner, along, across, m_plane.normal());
}

void ZelGripDimensionsLengthWidth::deleteDimensions() {
    m_length.reset();
    m_width.reset();
}

// Each dimension object lives only until it has been appended, so neither update nor setInactive
// can reach it afterwards.
void ZelGripDimensionsLengthWidth::createFixedDimension(XoDbObjectId, double, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    makeSide(m_lengthDirection, m_widthDirection)->appendHostDimension(list);
    makeSide(m_widthDirection, m_lengthDirection)->appendHostDimension(list);
}

void ZelGripDimensionsLengthWidth::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    // An offset of zero or less keeps the one that was set before.
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    // The length and the width are made and deleted together, so testing one is enough. A repeated
    // call reuses both.
    if (!m_length) {
        m_length = makeSide(m_lengthDirection, m_widthDirection);
        m_width = makeSide(m_widthDirection, m_lengthDirection);
    }
    // The two focal arguments are opposites, so exactly one side has the focus.
    m_length->makeEditable(m_lengthSetter.get(), !m_isWidthFocal);
    m_width->makeEditable(m_widthSetter.get(), m_isWidthFocal);
    for (Dimension* const side : {m_length.get(), m_width.get()}) {
        // A reused dimension may still have an earlier offset, so it is set again.
        side->setDimensionLineOffset(dimensionLineOffset());
        side->appendHostDimension(list);
    }
}

void ZelGripDimensionsLengthWidth::update() {
    if (!wantsEditableDimensions() || !m_length)
        return;
    updateSide(*m_length, m_widthDirection);
    updateSide(*m_width, m_lengthDirection);
}

// The start stays outside both the old and the new rectangle, and the end does not cross the axis.
void ZelGripDimensionsLengthWidth::updateSide(Dimension& side, const XoGeVector3d& across) const {
    const XoGePoint3d corner = m_plane.closestPoint(grip->currentPoint());
    const double before = (grip->basePoint() - m_origin).dotProduct(across);
    const double now = (corner - m_origin).dotProduct(across);
    // Start and end may differ across the side, because the dimension measures only along its own
    // axis. With the base point (5, 3) and the corner (4, 1), the length runs from (0, 3) to (4,
    // 1) and shows 4. With the corner (4, -2), the end is held at (4, 0).
    side.setPoints(m_origin + across * std::max(before, now), corner - across * std::min(now, 0.0));
}

void ZelGripDimensionsLengthWidth::setInactive(bool isInactive) {
    m_isInactive = isInactive;
    for (Dimension* const side : {m_length.get(), m_width.get()})
        if (side)
            side->setFlag(Dimension::kInvisible, isInactive);
}

// --- The box ---

ZelGripDimensionsLengthWidthHeight::ZelGripDimensionsLengthWidthHeight(
    ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> lengthSetter, ZelRefPtr<ZelGripDimSetValue> widthSetter,
    ZelRefPtr<ZelGripDimSetValue> heightSetter, const XoGePoint3d& origin, const XoGeVector3d& lengthDirection,
    const XoGeVector3d& widthDirection, const XoGeVector3d& heightDirection, const XoGeVector3d& viewDirection,
    double lineOffset)
    : ZelGripDimensionsLengthWidth(grip, lengthSetter, widthSetter, origin, lengthDirection, widthDirection,
                                   viewDirection, lineOffset, false),
      m_heightDirection(towardsGrip(heightDirection)),
      m_towardsViewer(viewDirection.normal()),
      m_heightSetter(heightSetter) {
    // The base class has laid the plane through the origin. It can be moved only here, once
    // m_heightDirection is set.
    moveToLevelOf(grip->basePoint());
}

ZelGripDimensionsLengthWidthHeight::~ZelGripDimensionsLengthWidthHeight() = default;

// Shifts the plane along the height only and keeps its normal. With the origin at zero and height
// along Z, the point (4, 2, 3) puts the plane through (0, 0, 3).
void ZelGripDimensionsLengthWidthHeight::moveToLevelOf(const XoGePoint3d& point) {
    m_plane = XoGePlane(m_origin + (point - belowOnBase(point)), m_plane.normal());
}

XoGePoint3d ZelGripDimensionsLengthWidthHeight::belowOnBase(const XoGePoint3d& point) const {
    return point - m_heightDirection * (point - m_origin).dotProduct(m_heightDirection);
}

const XoGeVector3d& ZelGripDimensionsLengthWidthHeight::offsetDirectionAt(Corner corner) const {
    return corner.isBesideLength ? m_widthDirection : m_lengthDirection;
}

// The end away from the grip is the foot on an axis. For a grip at (4, 2, 3) and an origin at
// zero, it is (0, 2, 3) beside the length and (4, 0, 3) beside the width.
XoGePoint3d ZelGripDimensionsLengthWidthHeight::pointAt(Corner corner, const XoGePoint3d& gripPoint) const {
    return corner.isAtGrip ? m_plane.closestPoint(gripPoint) : footOn(offsetDirectionAt(corner), gripPoint);
}

// Of equally near corners the first one wins.
ZelGripDimensionsLengthWidthHeight::Corner ZelGripDimensionsLengthWidthHeight::cornerFacingViewer() const {
    constexpr Corner kCorners[] = {{.isBesideLength = true, .isAtGrip = false},
                                   {.isBesideLength = true, .isAtGrip = true},
                                   {.isBesideLength = false, .isAtGrip = true},
                                   {.isBesideLength = false, .isAtGrip = false}};
    const auto nearness = [&](Corner corner) {
        const XoGePoint3d place = pointAt(corner, grip->basePoint()) + offsetDirectionAt(corner) * m_lineOffset;
        // Subtracting the plane's origin shifts every score equally, so it doesn't affect the
        // choice. For a base point (4, 2, 3), a gap of 1 and a viewer towards (1, -1, 1), the
        // scores before scaling to unit length are -3, 1, 3 and 5, so the last corner wins.
        return (place - m_plane.origin()).dotProduct(m_towardsViewer);
    };
    return *std::max_element(std::begin(kCorners), std::end(kCorners),
                             [&](Corner a, Corner b) { return nearness(a) < nearness(b); });
}

std::unique_ptr<ZelEditDimensionLengthRotated> ZelGripDimensionsLengthWidthHeight::makeHeight(Corner corner) const {
    const XoGePoint3d top = pointAt(corner, grip->basePoint());
    // The height stands in the plane of its own direction and the offset direction. Its normal is
    // therefore the other axis, turned to the viewer's side.
    const XoGeVector3d normal =
        unitFacing(corner.isBesideLength ? m_lengthDirection : m_widthDirection, m_towardsViewer);
    auto height = makeDimension(belowOnBase(top), top, m_heightDirection, offsetDirectionAt(corner), normal);
    height->setExtensionLineSuppression(false, true);  // the length or the width has one there
    return height;
}

void ZelGripDimensionsLengthWidthHeight::deleteDimensions() {
    ZelGripDimensionsLengthWidth::deleteDimensions();
    m_height.reset();
    // Updating has left the plane at the level of the current point, but new dimensions start from
    // the base point.
    moveToLevelOf(grip->basePoint());
}

void ZelGripDimensionsLengthWidthHeight::createFixedDimension(XoDbObjectId object, double lineOffset,
                                                              XoEdDimDataArray& list) {
    // The base call makes the same check, but its early return would not stop the height from
    // being added.
    if (!wantsFixedDimensions())
        return;
    ZelGripDimensionsLengthWidth::createFixedDimension(object, lineOffset, list);
    makeHeight(cornerFacingViewer())->appendHostDimension(list);
}

void ZelGripDimensionsLengthWidthHeight::createEditableDimension(XoDbObjectId object, double lineOffset,
                                                                 XoEdDimDataArray& list) {
    ZelGripDimensionsLengthWidth::createEditableDimension(object, lineOffset, list);
    if (!m_height) {
        // The corner is chosen once and stored, so the height doesn't jump to another corner
        // during the drag.
        m_heightCorner = cornerFacingViewer();
        m_height = makeHeight(m_heightCorner);
    }
    // The height never takes the focus; the constructor gives it to the length.
    m_height->makeEditable(m_heightSetter.get(), false);
    m_height->setDimensionLineOffset(dimensionLineOffset());
    m_height->appendHostDimension(list);
}

void ZelGripDimensionsLengthWidthHeight::update() {
    if (!wantsEditableDimensions() || !m_height)
        return;
    const XoGePoint3d& current = grip->currentPoint();
    // This must come first, because the feet and the top below are projected into the moved plane.
    moveToLevelOf(current);
    m_length->setPoints(footOn(m_widthDirection, current), current);
    keepOutsideBox(*m_length, m_widthDirection);
    m_width->setPoints(footOn(m_lengthDirection, current), current);
    keepOutsideBox(*m_width, m_lengthDirection);
    const XoGePoint3d top = pointAt(m_heightCorner, current);
    m_height->setPoints(belowOnBase(top), top);
    keepOutsideBox(*m_height, offsetDirectionAt(m_heightCorner));
}

// Moves the dimension line out by what the box has lost in that direction. If the grip has crossed the axis, the
// extension lines begin at the axis.
void ZelGripDimensionsLengthWidthHeight::keepOutsideBox(Dimension& dimension,
                                                        const XoGeVector3d& offsetDirection) const {
    const double before = (grip->basePoint() - m_origin).dotProduct(offsetDirection);
    const double now = (grip->currentPoint() - m_origin).dotProduct(offsetDirection);
    const double gap = m_lineOffset - std::min(now, 0.0);
    dimension.setStartGap(gap);
    dimension.setEndGap(gap);
    // With 5 before, 2 now and a usual offset of 10, the offset becomes 13. At 7 nothing is added.
    // At -2 the whole 5 is added, and the gap grows by 2.
    dimension.setDimensionLineOffset(dimensionLineOffset() + std::max(before - std::max(now, 0.0), 0.0));
}

void ZelGripDimensionsLengthWidthHeight::setInactive(bool isInactive) {
    ZelGripDimensionsLengthWidth::setInactive(isInactive);
    if (m_height)
        m_height->setFlag(Dimension::kInvisible, isInactive);
}
