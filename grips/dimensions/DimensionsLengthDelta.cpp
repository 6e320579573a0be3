/*
 * Shows three lengths while a grip is dragged: the reference from the start point to the grip's
 * base point, the total to its current point, and the change between them. createEditableDimension
 * makes all three at once, and update places them again after each move with the method for the
 * current deltaMode. Most modes end in stack, which draws the longest dimension outside the other
 * two; turning apart uses opposite sides instead. The projected variant replaces the virtual point
 * and direction getters, so that the same code measures within a plane.
 */
#include "grips/dimensions/DimensionsLengthDelta.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/grip/Grip.h"
#include "base/units/Units.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelGripDimensionsLengthDelta, ZelGripDimensionsLength, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripDimensionsLengthDeltaProjected, ZelGripDimensionsLengthDelta, nullptr)

namespace {

// The dimensions only record these limits; no typed value is refused for them.
constexpr double kLeastChangeInFeet = 2, kMostChangeInInches = 120, kMostTotalInInches = 240;

XoGeVector3d facing(const XoGeVector3d& normal, const XoGeVector3d& viewDirection) {
    return normal.dotProduct(viewDirection) < 0 ? -normal : normal;
}

double lengthOf(ZelEditDimensionLength& dimension) {
    // Values can be negative if a measure direction is set, but the stacking only compares sizes.
    return std::abs(dimension.value());
}

// The side on which a dimension is drawn while the grip turns, and which of the two gaps it has.
struct Side {
    bool isFlipped, usesChangeGap;
};

void placeOnSide(ZelEditDimensionLength& dimension, const XoGePoint3d& start, const XoGePoint3d& end, double gap,
                 bool isFlipped) {
    // The flip acts on the direction that the dimension has after runBetween, so it has to come
    // last.
    dimension.setGap(gap);
    dimension.runBetween(start, end);
    if (isFlipped)
        dimension.flipOffsetDirection();
}

}  // namespace

// The base class gets no flags or options, since createEditableDimension decides here what is
// editable and focal. A set that starts at the grip has an empty reference, and update treats it
// separately.
ZelGripDimensionsLengthDelta::ZelGripDimensionsLengthDelta(ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter,
                                                           ZelRefPtr<ZelGripDimSetValue> changeSetter,
                                                           const XoGePoint3d& base, const XoGeVector3d& offsetDirection,
                                                           const XoGeVector3d& normal,
                                                           const XoGeVector3d& viewDirection, double lineOffset,
                                                           bool isChangeFocal)
    : ZelGripDimensionsLength(grip, valueSetter, base, offsetDirection, normal, viewDirection, lineOffset, 0, 0),
      changeLineOffset(lineOffset),
      m_changeSetter(changeSetter),
      m_isChangeFocal(isChangeFocal),
      m_startsAtGrip(base.isEqualTo(grip->basePoint())) {}

ZelGripDimensionsLengthDelta::~ZelGripDimensionsLengthDelta() = default;

void ZelGripDimensionsLengthDelta::directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) {
    // Without a line the base class would derive one from the offset direction and the normal.
    // Here the directions are left as they are.
    if (!getLineDirection().isZeroLength())
        ZelGripDimensionsLength::directionChanged(from, to);
}

void ZelGripDimensionsLengthDelta::deleteDimensions() {
    m_reference.reset();
    m_editableDimension.reset();
    m_change.reset();
}

void ZelGripDimensionsLengthDelta::setInactive(bool isInactive) {
    ZelGripDimensionsLength::setInactive(isInactive);
    for (Dimension* const dimension : {m_reference.get(), m_change.get()})
        if (dimension)
            dimension->setFlag(Dimension::kInvisible, isInactive);
}

void ZelGripDimensionsLengthDelta::setFocal(bool isFocal) {
    // Only the dimension that was chosen as focal at construction is affected; the other one never
    // takes its place.
    if (const auto& dimension = m_isChangeFocal ? m_change : m_editableDimension)
        dimension->setFlag(Dimension::kFocal, isFocal);
}

// --- Creating the dimensions ---

XoGePoint3d ZelGripDimensionsLengthDelta::extendedBasePoint() const {
    return getGripBasePoint() + getLineDirection() * extension;
}

std::unique_ptr<ZelEditDimensionLength> ZelGripDimensionsLengthDelta::makeBetween(const XoGePoint3d& start,
                                                                                  const XoGePoint3d& end,
                                                                                  ZelGripDimSetValue* handler) const {
    const XoGeVector3d normal = getNormal(), offsetDirection = getOffsetDirection();
    const bool isFlipped = offsetDirection.crossProduct(getLineDirection()).dotProduct(normal) > 0;
    // In a set that turns together the line leaves its first direction, so the side is given
    // relative to the line. The other modes pass the offset direction itself.
    auto dimension =
        deltaMode == kTurnTogether
            ? std::make_unique<Dimension>(start, end, isFlipped, normal, m_lineOffset, handler, grip->objectId(), false)
            : std::make_unique<Dimension>(start, end, offsetDirection, normal, m_lineOffset, handler, grip->objectId(),
                                          false);
    if (m_measureDirection)
        dimension->setMeasureDirection(*m_measureDirection);
    dimension->setDimensionLineOffset(dimensionLineOffset());
    return dimension;
}

void ZelGripDimensionsLengthDelta::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    // This dimension is not kept in a member, so each call builds a new one.
    const auto dimension = makeBetween(m_startPoint, extendedBasePoint(), nullptr);
    dimension->setFlag(Dimension::kInvisible, isInactive());
    dimension->appendHostDimension(list);
}

void ZelGripDimensionsLengthDelta::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    // The three dimensions are created and deleted together. That is why update tests only
    // m_reference before it uses all of them.
    if (!m_reference) {
        const XoGePoint3d base = extendedBasePoint();
        m_reference = makeBetween(m_startPoint, base, nullptr);
        m_editableDimension = makeBetween(m_startPoint, base, m_valueSetter.get());
        m_change = makeBetween(base, base, m_changeSetter.get());
    }
    Dimension &total = *m_editableDimension, &change = *m_change;
    const bool turnsApart = deltaMode == kTurnApart;
    m_reference->setFlag(Dimension::kInvisible, true);  // until the grip moves it would repeat the total
    // When the total turns away, the reference stays behind and needs extension lines of its own.
    // In the other modes it would repeat those of the total.
    m_reference->setExtensionLineSuppression(!turnsApart, !turnsApart);
    total.setExtensionLineSuppression(false, false);
    change.setExtensionLineSuppression(turnsApart, !turnsApart);
    total.makeEditable(m_valueSetter.get(), !m_isChangeFocal);
    change.makeEditable(m_changeSetter.get(), m_isChangeFocal);
    // Each limit carries its own unit: the change is given 2 feet, which are 24 inches, up to 120
    // inches.
    change.setMinimum(kLeastChangeInFeet, Zel::kFoot);
    change.setMaximum(kMostChangeInInches, Zel::kInch);
    total.setMaximum(kMostTotalInInches, Zel::kInch);

    // The focal dimension is added ahead of the other editable one, whichever of the two it is.
    for (Dimension* const dimension :
         {m_reference.get(), m_isChangeFocal ? &change : &total, m_isChangeFocal ? &total : &change}) {
        dimension->setDimensionLineOffset(dimensionLineOffset());
        dimension->appendHostDimension(list);
    }
}

// --- Following the grip ---

void ZelGripDimensionsLengthDelta::update() {
    if (!wantsEditableDimensions() || !m_reference)
        return;
    // getEndPoint returns this member unless a derived class overrides it, so it has to be set
    // before any of the methods below run.
    m_endPoint = grip->currentPoint();
    m_reference->setFlag(Dimension::kInvisible, isInactive());
    switch (deltaMode) {
        case kStretch:
            updateStretch();
            break;
        case kTurnApart:
            updateTurnApart();
            break;
        case kTurnTogether:
            updateTurnTogether();
            break;
        case kShift:
        case kShiftOutermost:
            updateShift();
            break;
        default:
            break;
    }
    if (!m_startsAtGrip)
        return;
    // This block comes after the switch because it overrides the visibility, offsets and extension
    // lines that were set there. The reference is empty in such a set, so the total alone remains
    // at the normal distance.
    m_change->setFlag(Dimension::kInvisible, true);  // it would repeat the total
    m_reference->setDimensionLineOffset(dimensionLineOffset());
    m_reference->setExtensionLineSuppression(true, true);
    m_editableDimension->setDimensionLineOffset(dimensionLineOffset());
    m_editableDimension->setExtensionLineSuppression(false, false);
}

// Returns the angle about the start point from a direction to the grip, from 0 to a full turn.
double ZelGripDimensionsLengthDelta::turnFrom(const XoGeVector3d& direction) const {
    // The second axis is a quarter turn about the normal, so angles grow anticlockwise around it.
    // From a direction along x with the normal along z, a grip straight below the start is at 270
    // degrees. The direction must not be zero, which both callers check first.
    const XoGePlane plane(m_startPoint, direction, direction.rotateBy(ZelGe::quarterTurn, getNormal()));
    return (getEndPoint() - m_startPoint).angleOnPlane(plane);
}

XoGePoint3d ZelGripDimensionsLengthDelta::turnedAboutStart(const XoGePoint3d& point, double angle) const {
    return m_startPoint + (point - m_startPoint).rotateBy(angle, getNormal());
}

void ZelGripDimensionsLengthDelta::updateStretch() {
    m_editableDimension->setMovingPoint(getEndPoint());
    m_change->setMovingPoint(getEndPoint());
    // The change is longest once the grip has passed the start point. With a reference of 10 and a
    // grip at -4, the total is 4 and the change 14, so the change goes outside. With the grip at
    // 15 the change is only 5, and stack handles it.
    if (lengthOf(*m_change) <= std::max(lengthOf(*m_reference), lengthOf(*m_editableDimension)))
        return stack();
    stackAround(*m_change);
    // The outer change has extension lines at the base and the grip. The one at the start point is
    // still missing, and the reference supplies it.
    m_reference->setExtensionLineSuppression(false, true);
}

// Places the reference and the total on the sides that face away from each other.
void ZelGripDimensionsLengthDelta::updateTurnApart() {
    const XoGePoint3d base = getGripBasePoint(), end = getEndPoint();
    const XoGeVector3d toBase = base - m_startPoint, toEnd = end - m_startPoint;
    // A zero vector has no direction to measure an angle from, so the dimensions stay where they
    // were.
    if (toBase.isZeroLength() || toEnd.isZeroLength())
        return;
    const double turn = turnFrom(toBase);
    const bool isLonger = toEnd.length() > toBase.length();
    const bool standsLeft = getLineDirection().crossProduct(getOffsetDirection()).dotProduct(getNormal()) > 0;
    // Example: the line runs along x, the offset along y and the normal along z, so the offset
    // stands left. A turn of 60 degrees goes to that side, so the reference is flipped and the
    // total is not. At 300 degrees it is the other way round.
    const bool facesTheTurn = standsLeft == (turn < ZelGe::halfTurn);
    // Between a quarter and three quarters of a turn the total runs against the reference, which
    // reverses its flip. In the example above, the total is flipped at 120 degrees but not at 60.
    const bool pointsBack = turn > ZelGe::quarterTurn && turn < ZelGe::halfTurn + ZelGe::quarterTurn;
    const Side reference{.isFlipped = facesTheTurn, .usesChangeGap = facesTheTurn};
    const Side total{.isFlipped = facesTheTurn == pointsBack, .usesChangeGap = !facesTheTurn};

    if (m_measureDirection) {
        m_editableDimension->setMeasureDirection(toEnd);
        // The change is measured along the arm on which it is placed below. With a base at 10 it
        // is 4 for a grip at 14, and -3 for a grip at 7.
        m_change->setMeasureDirection(isLonger ? toBase : toEnd);
    }
    const auto place = [&](Dimension& dimension, const XoGePoint3d& from, const XoGePoint3d& to, const Side& side) {
        placeOnSide(dimension, from, to, side.usesChangeGap ? changeLineOffset : m_lineOffset, side.isFlipped);
    };
    place(*m_reference, m_startPoint, base, reference);
    place(*m_editableDimension, m_startPoint, end, total);
    // A longer total is turned back onto the reference's arm, where the change continues from the
    // base point. Otherwise the base point is turned onto the total's arm, and the change runs
    // from there back to the grip.
    if (isLonger)
        place(*m_change, base, turnedAboutStart(end, -turn), reference);
    else
        place(*m_change, turnedAboutStart(base, turn), end, total);
    // Only the free end gets an extension line; the other end touches a dimension that already has
    // one there.
    m_change->setExtensionLineSuppression(isLonger, !isLonger);
}

void ZelGripDimensionsLengthDelta::updateTurnTogether() {
    const XoGePoint3d end = getEndPoint();
    if (getLineDirection().isZeroLength() || (end - m_startPoint).isZeroLength())
        return;
    // The base point is swung onto the ray through the grip, at its old distance from the start.
    // All three dimensions then lie on one line and can be stacked.
    const XoGePoint3d turnedBase = turnedAboutStart(getGripBasePoint(), turnFrom(getLineDirection()));
    if (m_measureDirection)
        for (Dimension* const dimension : {m_reference.get(), m_editableDimension.get(), m_change.get()})
            dimension->setMeasureDirection(end - m_startPoint);
    m_reference->setMovingPoint(turnedBase);
    m_editableDimension->setMovingPoint(end);
    m_change->runBetween(turnedBase, end);
    stack();
    if (lengthOf(*m_editableDimension) <= lengthOf(*m_reference))
        m_change->flipOffsetDirection();  // it runs backwards, which would put it on the other side
}

void ZelGripDimensionsLengthDelta::updateShift() {
    const XoGeVector3d direction = getOffsetDirection();
    const double across = (getEndPoint() - getGripBasePoint()).dotProduct(direction);
    // With the grip 3 further in, kShiftOutermost leaves the start and the base in place and moves
    // the end out by 3. kShift moves the start and the base in by 3 and leaves the end at the
    // grip. With the grip further out, both modes move the start and the base to its level.
    const double shift = deltaMode == kShiftOutermost ? std::max(across, 0.0) : across;
    const XoGePoint3d start = m_startPoint + direction * shift, base = getGripBasePoint() + direction * shift;
    const XoGePoint3d end = getEndPoint() + direction * (shift - across);
    m_reference->runBetween(start, base);
    m_editableDimension->runBetween(start, end);
    m_change->runBetween(base, end);
    stack();
}

// Puts the longer of the total and the reference outermost.
void ZelGripDimensionsLengthDelta::stack() {
    const double total = lengthOf(*m_editableDimension);
    const bool grows = total > lengthOf(*m_reference);
    stackAround(grows ? *m_editableDimension : *m_reference);
    // The outer dimension already marks the start and one more point, so the change marks the
    // third: the base if the total has grown, otherwise the grip. At a total of about zero the
    // grip is at the start, which has its line already.
    m_change->setExtensionLineSuppression(!grows, grows || total <= XoGeContext::gTol.equalPoint);
}

// Only the outermost dimension keeps its extension lines; the caller adds the one that is still missing.
void ZelGripDimensionsLengthDelta::stackAround(Dimension& outermost) {
    for (Dimension* const dimension : {m_reference.get(), m_editableDimension.get(), m_change.get()}) {
        const bool isInner = dimension != &outermost;
        // The two inner dimensions can share one distance because they only meet at a point. For a
        // reference of 10 and a total of 15, they cover 0 to 10 and 10 to 15.
        dimension->setDimensionLineOffset(dimensionLineOffset() * (isInner ? 1 : 2));
        dimension->setExtensionLineSuppression(isInner, isInner);
    }
}

// --- In a plane ---

ZelGripDimensionsLengthDeltaProjected::ZelGripDimensionsLengthDeltaProjected(
    ZelGrip* grip, ZelRefPtr<ZelGripDimSetValue> valueSetter, ZelRefPtr<ZelGripDimSetValue> changeSetter,
    const XoGePoint3d& base, const XoGeVector3d& offsetDirection, const XoGeVector3d& normal,
    const XoGeVector3d& viewDirection, const XoGeVector3d& planeNormal, double lineOffset, bool isChangeFocal)
    : ZelGripDimensionsLengthDelta(grip, valueSetter, changeSetter, base, offsetDirection, normal, viewDirection,
                                   lineOffset, isChangeFocal),
      m_plane(base, facing(planeNormal, viewDirection)),
      m_givenOffsetDirection(offsetDirection),
      m_givenNormal(facing(normal, viewDirection)) {}

Volo::ErrorStatus ZelGripDimensionsLengthDeltaProjected::drawFeedback(ZelStreamVolo* stream) {
    stream->pushColor(XoCmColor::kWhite);
    // The triangle connects the start point, the grip and the grip's projection, which shows how
    // far the grip is from the plane.
    stream->drawLineSegment(m_plane.origin(), grip->currentPoint());
    stream->drawLineSegment(grip->currentPoint(), getEndPoint());
    stream->drawLineSegment(getEndPoint(), m_plane.origin());
    stream->popColor();
    return Volo::ErrorStatus::Ok;
}

XoGeVector3d ZelGripDimensionsLengthDeltaProjected::getOffsetDirection() const {
    // The part along the plane normal is dropped: with a normal along z, (1, 0, 1) becomes (1, 0,
    // 0). A direction that is perpendicular to the plane leaves nothing, so the given normal is
    // used instead.
    const XoGeVector3d projected = m_givenOffsetDirection.orthoProject(m_plane.normal());
    return projected.isZeroLength() ? m_givenNormal : projected.normal();
}

XoGePoint3d ZelGripDimensionsLengthDeltaProjected::getEndPoint() const {
    // Computed from the grip on each call, so the end point that update stores is not used for
    // this class.
    return m_plane.closestPoint(grip->currentPoint());
}

XoGePoint3d ZelGripDimensionsLengthDeltaProjected::getGripBasePoint() const {
    // The base point is projected like the end point, so the reference and the change are measured
    // in the same plane as the total.
    return m_plane.closestPoint(grip->basePoint());
}
