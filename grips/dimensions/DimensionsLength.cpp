/*
 * Shows one length during a drag, either from a fixed start point to the grip or between two given
 * points. The create methods build a fixed or an editable dimension on first use, keep it and add
 * it to the caller's list. After that, update moves the editable one, in a way that depends on the
 * measure mode or, for a two-point set, on the pending points. Points and directions are mostly
 * read through virtual getters, so that a derived class can replace them without changing the
 * steps here.
 */
#include "grips/dimensions/DimensionsLength.h"

#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsLength, ZelGripDimensions, nullptr)

ZelGripDimensionsLength::ZelGripDimensionsLength(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                                 const XoGePoint3d& base, const XoGeVector3d& offsetDirection,
                                                 const XoGeVector3d& normal, const XoGeVector3d& viewDirection,
                                                 double lineOffset, uint16_t flags, int16_t options)
    : ZelGripDimensions(grip, flags),
      m_startPoint(base),
      m_endPoint(grip->basePoint()),
      m_offsetDirection(offsetDirection.normal()),
      m_normal(normal.normal()),
      m_lineDirection((m_endPoint - m_startPoint).normal()),
      m_valueSetter(valueSetter),
      m_lineOffset(lineOffset),
      m_options(options) {
    setViewDirection(viewDirection);
    // A normal that points away from the viewer is reversed: (0, 0, 1) seen along (0, 0, -1) has
    // the product -1 and becomes (0, 0, -1).
    if (m_normal.dotProduct(viewDirection) < 0)
        m_normal = -m_normal;
    adjustOptions(m_options);
}

ZelGripDimensionsLength::ZelGripDimensionsLength(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                                 const XoGePoint3d& first, const XoGePoint3d& second,
                                                 const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
                                                 const XoGeVector3d& viewDirection, double lineOffset, uint16_t flags,
                                                 int16_t options)
    : ZelGripDimensionsLength(grip, valueSetter, first, offsetDirection, normal, viewDirection, lineOffset, flags,
                              options) {
    // The other constructor took the grip's base point as the end, so the end and the line
    // direction are replaced here. Setting m_pending is what makes this a two-point set for update
    // and updatePoints.
    m_endPoint = second;
    m_lineDirection = (second - first).normal();
    m_pending = {first, second};
}

ZelGripDimensionsLength::~ZelGripDimensionsLength() = default;

void ZelGripDimensionsLength::setMeasureDirection(const XoGeVector3d& direction) {
    if (!direction.isZeroLength())
        m_measureDirection = direction.normal();
}

XoGePoint3d ZelGripDimensionsLength::getGripBasePoint() const {
    return grip->basePoint();
}

// Called when an offset direction has been rotated.
void ZelGripDimensionsLength::directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) {
    XoGeVector3d line = getLineDirection();
    // Start and end coincide, so the line is taken to be perpendicular to the offset direction and
    // the normal.
    if (line.isZeroLength())
        line = m_offsetDirection.crossProduct(m_normal);
    if (line.isZeroLength() || !from.isParallelTo(line))
        return;
    // The normal is rebuilt from the line and the new direction. A line along x and a new
    // direction along y give z, which is then turned towards the viewer like in the constructor.
    m_offsetDirection = to;
    m_normal = line.crossProduct(to);
    if (m_normal.dotProduct(viewDirection()) < 0)
        m_normal = -m_normal;
}

void ZelGripDimensionsLength::deleteDimensions() {
    m_fixedDimension.reset();
    m_editableDimension.reset();
}

std::unique_ptr<ZelEditDimensionLength> ZelGripDimensionsLength::makeDimension(const XoGePoint3d& end,
                                                                               ZelGripDimSetValue* handler) const {
    const XoGeVector3d normal = getNormal(), offsetDirection = getOffsetDirection();
    if (measureMode != kToGripOnSide)
        return std::make_unique<ZelEditDimensionLength>(m_startPoint, end, offsetDirection, normal, m_lineOffset,
                                                        handler, grip->objectId(), false);
    // True if the offset direction lies to the right of the line, seen with the normal pointing at
    // the viewer. For a line along x and a normal along z, an offset along y gives -1 and is not
    // flipped, while one along -y gives 1 and is.
    const bool isFlipped = offsetDirection.crossProduct(getLineDirection()).dotProduct(normal) > 0;
    return std::make_unique<ZelEditDimensionLength>(m_startPoint, end, isFlipped, normal, m_lineOffset, handler,
                                                    grip->objectId(), false);
}

void ZelGripDimensionsLength::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    // `extension` is added only when the dimension is built: an end at 10 with an extension of 2
    // is shown as 12.
    if (!m_fixedDimension)
        m_fixedDimension = makeDimension(getEndPoint() + getLineDirection() * extension, nullptr);
    if (m_measureDirection)
        m_fixedDimension->setMeasureDirection(*m_measureDirection);
    m_fixedDimension->setFlag(ZelEditDimension::kEditable | ZelEditDimension::kFocal, false);
    m_fixedDimension->setDimensionLineOffset(lineOffset);
    m_fixedDimension->setFlag(ZelEditDimension::kInvisible, isInactive());
    m_fixedDimension->appendHostDimension(list);
}

void ZelGripDimensionsLength::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsEditableDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    if (!m_editableDimension)
        m_editableDimension = makeDimension(getEndPoint(), m_valueSetter.get());
    if (m_measureDirection)
        m_editableDimension->setMeasureDirection(*m_measureDirection);
    const bool isEditable = (m_options & kEditable) != 0;
    m_editableDimension->setFlag(ZelEditDimension::kEditable, isEditable);
    // An editable length has to stay visible at zero, or there would be nothing to type into.
    if (isEditable)
        m_editableDimension->setFlag(ZelEditDimension::kHiddenWhileZero, false);
    m_editableDimension->setFlag(ZelEditDimension::kFocal, (m_options & kFocal) != 0);
    m_editableDimension->setDimensionLineOffset(lineOffset);
    m_editableDimension->appendHostDimension(list);
    if (m_valueSetter)
        m_valueSetter->dimension = m_editableDimension.get();
}

void ZelGripDimensionsLength::update() {
    if (!wantsEditableDimensions() || !m_editableDimension)
        return;
    const auto show = [&](const XoGePoint3d& start, const XoGePoint3d& end) {
        m_editableDimension->setPoints(start, end, false);
        m_editableDimension->updateOffsetDirection();
        m_editableDimension->updateHostDimension();
    };
    if (m_pending) {
        show(m_pending->first, m_pending->second);
        // Going back to the original points, and not to an empty value, keeps later updates in
        // this branch. An owner that wants other points has to call updatePoints before each
        // update.
        m_pending = {m_startPoint, getEndPoint()};
        return;
    }
    const XoGePoint3d& current = grip->currentPoint();
    const XoGeVector3d offsetDirection = getOffsetDirection();
    // How far the grip has moved in the offset direction, negative if against it.
    const double across = (current - getGripBasePoint()).dotProduct(offsetDirection);
    switch (measureMode) {
        case kToGrip:
        case kToGripOnSide:
            m_editableDimension->setMovingPoint(current);
            break;
        case kOutermost:
            // Whichever end lies further in is moved out to the level of the other. If the grip
            // has moved out by 3, the start is shifted by 3; if it has moved in by 3, the grip's
            // end is shifted back by 3.
            show(m_startPoint + offsetDirection * std::max(across, 0.0),
                 current + offsetDirection * std::max(-across, 0.0));
            break;
        case kBesideGrip:
            // The start follows the grip sideways, in both directions, so only the distance along
            // the line is left to measure.
            show(m_startPoint + offsetDirection * across, current);
            break;
        default:
            break;
    }
}

void ZelGripDimensionsLength::setInactive(bool isInactive) {
    m_isInactive = isInactive;
    // The fixed dimension is not changed here; it takes over the state when createFixedDimension
    // runs.
    if (m_editableDimension)
        m_editableDimension->setFlag(ZelEditDimension::kInvisible, isInactive);
}
void ZelGripDimensionsLength::setFocal(bool isFocal) {
    if (m_editableDimension)
        m_editableDimension->setFlag(ZelEditDimension::kFocal, isFocal);
}
void ZelGripDimensionsLength::updatePoints(const XoGePoint3d& first, const XoGePoint3d& second) {
    // A set that measures to the grip has no pending points and must not get any, because update
    // would then stop following the grip.
    if (m_pending)
        m_pending = {first, second};
}
void ZelGripDimensionsLength::applyDimensionLineOffset() {
    for (ZelEditDimensionLength* const dimension : {m_editableDimension.get(), m_fixedDimension.get()}) {
        if (dimension)
            dimension->setDimensionLineOffset(dimensionLineOffset());
    }
}
