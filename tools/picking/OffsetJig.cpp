/*
 * Drags a signed offset: positive along the direction or outside a circle, negative the other way.
 * While a drag runs, sampler computes the offset, and update adopts it and rebuilds the copy; a
 * typed value arrives through setDimValue instead. Single-step mode ends after one drag.
 * Three-step mode reuses the same fields for the present offset, so run saves the first result in
 * between, and offsetDistance combines the two.
 */
#include "tools/picking/OffsetJig.h"

#include "base/geometry/Constants.h"
#include "host/db/entities/Arcs.h"
#include "tools/drafting/DraftingTexts.h"
#include "util/text/CoreTexts.h"

using namespace ZelDrafting;

namespace {

bool isSameOffset(double a, double b) {
    return std::abs(a - b) <= XoGeContext::gTol.equalPoint;
}

// Returns the value on the side on which `offset` lies, or 0 if it lies on neither.
double onSideOf(double offset, double value) {
    // With an offset of -3, a value of 5 becomes -5.
    if (isSameOffset(offset, 0))
        return 0;
    return offset < 0 ? -value : value;
}

}  // namespace

ZelOffsetJig::ZelOffsetJig(const XoDbEntity& source, const XoGePoint3d& basePoint, const XoGeVector3d& direction,
                           Mode mode)
    : ZelDimensionJig(source, basePoint, basePoint + direction),
      m_source(source),
      m_basePoint(basePoint),
      m_direction(direction),
      m_mode(mode),
      m_cursor(basePoint) {
    placeDimension(basePoint, basePoint, direction);
}

ZelOffsetJig::Result ZelOffsetJig::run() {
    if (m_mode == Mode::SingleStep) {
        letUserTypeDimension();
        return dragWithPrompt(zelText(DragOffset)) == kCancel ? Result::Cancelled : Result::Done;
    }
    if (dragWithPrompt(zelText(NewOffset)) == kCancel)
        return Result::Cancelled;
    // Saved now, since the next drag overwrites `m_lastOffset`.
    m_firstDistance = m_lastOffset;

    m_step = Step::FirstPoint;
    letUserTypeDimension();
    if (dragWithPrompt(zelText(PresentOffsetStart)) == kCancel)
        return Result::Cancelled;
    if (m_isValueTyped)
        return Result::Done;

    m_step = Step::Distance;
    return dragWithPrompt(zelText(PresentOffsetEnd)) == kCancel ? Result::Cancelled : Result::Done;
}

double ZelOffsetJig::offsetDistance() const {
    if (m_step == Step::Offset)
        return m_lastOffset;
    if (m_isValueTyped)
        return m_firstDistance - m_lastOffset;
    // The acquired distance is a length without a sign, so it takes the sign of the first
    // distance: -8 and 3 give -8 + 3 = -5.
    return m_firstDistance - (m_firstDistance < 0 ? -m_acquiredDistance : m_acquiredDistance);
}

double ZelOffsetJig::offsetAt(const XoGePoint3d& cursor) const {
    // Measured in the circle's own plane: for a radius of 5, a cursor 8 from the centre gives 3,
    // and one 2 from it gives -3.
    if (const auto* circle = xoCast<XoDbCircle>(&m_source))
        return (cursor - circle->center()).orthoProject(circle->normal()).length() - circle->radius();
    return (cursor - m_basePoint).dotProduct(m_direction);
}

int32_t ZelOffsetJig::sampler() {
    // At this point `m_cursor` still holds the point from the previous step, and the distance is
    // measured from it.
    if (m_step == Step::Distance)
        return acquireDist(m_acquiredDistance, m_cursor);
    const int32_t status = m_step == Step::Offset ? acquirePoint(m_cursor, m_basePoint) : acquirePoint(m_cursor);
    if (status != kNormal)
        return status;
    m_sampledOffset = offsetAt(m_cursor);
    if (isSameOffset(m_sampledOffset, m_lastOffset))
        return kNoChange;
    if (m_step == Step::Offset && m_sampledOffset > 0)
        placeDimension(m_basePoint, pointAt(m_sampledOffset), m_direction);
    else if (m_step == Step::Offset)
        placeDimension(pointAt(m_sampledOffset), m_basePoint, -m_direction);
    return kNormal;
}

bool ZelOffsetJig::update() {
    const bool hasMoved = !isSameOffset(std::exchange(m_lastOffset, m_sampledOffset), m_sampledOffset);
    if (m_step != Step::Offset)
        return true;
    if (!hasMoved)
        return false;
    if (const auto* circle = xoCast<XoDbCircle>(&m_source)) {
        // The circle cannot shrink to a point: with radius 5 and offset -5 the copy keeps its
        // previous size.
        if (const double radius = circle->radius() + m_lastOffset; radius > ZelGe::smallLength)
            xoCast<XoDbCircle>(entity())->setRadius(radius);
    } else {
        // Starting from the source each time keeps the moves from adding up: offsets of 2 and then
        // 3 leave the copy 3 away, not 5.
        entity()->copyFrom(&m_source);
        entity()->transformBy(XoGeMatrix3d::translation(m_direction * m_lastOffset));
    }
    return true;
}

Volo::ErrorStatus ZelOffsetJig::setDimValue(const XoEdDimData*, double value) {
    // Before the cursor has moved to a side, the value counts along the jig's direction.
    const bool hasNoSide = m_step == Step::Offset && isSameOffset(m_lastOffset, 0);
    m_lastOffset = hasNoSide ? value : onSideOf(m_lastOffset, value);
    m_isValueTyped = true;
    return Volo::ErrorStatus::Ok;
}
