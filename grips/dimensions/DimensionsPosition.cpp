/*
 * Shows where a grip lies relative to an origin as a path of legs along the axes, with one
 * dimension for each leg. The leg order decides the corners of the path, and from them the sides
 * on which the dimensions stand. Creation lays the path out to the base point, while updating and
 * feedback lay it out again to the current point. Editable dimensions are kept and reused until
 * deleted, and updating does nothing before they exist.
 */
#include "grips/dimensions/DimensionsPosition.h"

#include "base/display/StreamVolo.h"
#include "base/grip/Grip.h"
#include "grips/constraints/ConstraintGeometry.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;
using namespace ZelGripGeometry;

ZEL_CORE_CLASS_BODY(ZelGripDimensionsPosition, ZelGripDimensions, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripDimensionsVertex, ZelGripDimensions, nullptr)

namespace {

enum LegOrder : int32_t { kXyz, kYxz, kXzy, kZxy, kYzx, kZyx };
// Each row lists the axes in the order of travel. The enum value is the row index, so the two
// lists must keep the same order.
constexpr size_t kOrders[6][3] = {{0, 1, 2}, {1, 0, 2}, {0, 2, 1}, {2, 0, 1}, {1, 2, 0}, {2, 1, 0}};

// Zero counts as positive, so an offset direction multiplied by this never vanishes.
double side(double distance) {
    return distance < 0 ? -1 : 1;
}

}  // namespace

// The planar form has no third axis and no setter for it, and its leg is left out of the feedback.
// Only the order of X and Y can be chosen.
ZelGripDimensionsPosition::ZelGripDimensionsPosition(ZelGrip* grip, Setter xSetter, Setter ySetter,
                                                     const XoGePoint3d& origin, const XoGeVector3d& xAxis,
                                                     const XoGeVector3d& yAxis, const XoGeVector3d& reference,
                                                     double gap, bool isYFirst)
    : ZelGripDimensions(grip, kDrawsFeedback),
      m_origin(origin),
      m_axes{xAxis.normal(), yAxis.normal(), {}},
      m_plane(origin, xAxis, yAxis),
      m_reference(reference),
      m_gap(gap),
      m_setters{xSetter, ySetter, Setter()},
      m_legOrder(isYFirst ? kYxz : kXyz),
      m_isPlanar(true),
      m_showsLegs{true, true, false} {
    begin(xAxis.crossProduct(yAxis).normal());
}

// An order outside the enum falls back to X, Y, Z, because the value is used as an index into
// kOrders.
ZelGripDimensionsPosition::ZelGripDimensionsPosition(ZelGrip* grip, Setter xSetter, Setter ySetter, Setter zSetter,
                                                     const XoGePoint3d& origin, const XoGeVector3d& xAxis,
                                                     const XoGeVector3d& yAxis, const XoGeVector3d& zAxis,
                                                     const XoGeVector3d& reference, double gap, int32_t legOrder)
    : ZelGripDimensions(grip, kDrawsFeedback),
      m_origin(origin),
      m_axes{xAxis.normal(), yAxis.normal(), zAxis.normal()},
      m_plane(origin, xAxis, yAxis),
      m_reference(reference),
      m_gap(gap),
      m_setters{xSetter, ySetter, zSetter},
      m_legOrder(legOrder >= kXyz && legOrder <= kZyx ? legOrder : static_cast<int32_t>(kXyz)),
      m_isPlanar(false),
      m_showsLegs{true, true, true} {
    begin(m_axes[kZ]);
}

// Turns the normal to the side of the reference direction. A normal perpendicular to the reference
// stays as given.
void ZelGripDimensionsPosition::begin(const XoGeVector3d& normal) {
    m_normal = normal.dotProduct(m_reference) < 0 ? -normal : normal;
    initViewDirection();
}

ZelGripDimensionsPosition::~ZelGripDimensionsPosition() = default;

// ---- the legs and the placement of their dimensions ----

bool ZelGripDimensionsPosition::isYBeforeX() const {
    return m_legOrder == kYxz || m_legOrder == kYzx || m_legOrder == kZyx;
}

// Walks from the origin in leg order but stores each leg under its axis, so callers can look it up
// without knowing the order. With the order Z, X, Y and the point (4, 2, 3), Z ends at (0, 0, 3),
// X at (4, 0, 3) and Y at (4, 2, 3).
ZelGripDimensionsPosition::Legs ZelGripDimensionsPosition::legsTo(const XoGePoint3d& point) const {
    const XoGePoint3d target = m_isPlanar ? m_plane.closestPoint(point) : point;
    Legs legs;
    XoGePoint3d corner = m_origin;
    for (size_t i = 0; i < axisCount(); ++i) {
        const size_t axis = kOrders[m_legOrder][i];
        const XoGeVector3d way = m_axes[axis] * (target - m_origin).dotProduct(m_axes[axis]);
        // The last leg goes straight to the target, so the path reaches it even if the axes are
        // not perpendicular.
        const XoGePoint3d next = i + 1 == axisCount() ? target : corner + way;
        legs[axis] = {corner, next};
        corner = next;
    }
    return legs;
}

// The two legs in the plane form a corner, and their dimensions are placed outside it. The dimension of the Z leg is
// placed beside that of the adjacent leg.
ZelGripDimensionsPositionLayout ZelGripDimensionsPosition::layoutLegs() const {
    const XoGeVector3d way = m_plane.closestPoint(grip->basePoint()) - m_origin;
    const double outside = isYBeforeX() ? -1 : 1;
    // With X before Y and a base point at (4, 2) from the origin, the X leg lies on the axis and
    // its dimension goes to negative Y. The Y leg lies at x = 4 and its dimension goes to positive
    // X. With Y first, both signs are reversed.
    const XoGeVector3d forX = m_axes[kY] * (-outside * side(way.dotProduct(m_axes[kY])));
    const XoGeVector3d forY = m_axes[kX] * (outside * side(way.dotProduct(m_axes[kX])));
    const bool isZLast = m_legOrder == kXyz || m_legOrder == kYxz;
    // The extension line is suppressed at the end that Z shares with its neighbour: the second if
    // Z comes first, otherwise the first.
    const bool isZFirst = m_legOrder == kZxy || m_legOrder == kZyx;
    // Z takes the side of the leg before it, or of the leg after it if Z is first. For X, Z, Y
    // that is the side of X; for Z, Y, X it is the side of Y. The other direction serves as the
    // normal.
    const XoGeVector3d forZ = isZLast == isYBeforeX() ? forX : forY, zNormal = forZ.isEqualTo(forX) ? forY : forX;
    const Legs legs = legsTo(grip->basePoint());
    return {.xStart = legs[kX].start,
            .xEnd = legs[kX].end,
            .yStart = legs[kY].start,
            .yEnd = legs[kY].end,
            .zStart = legs[kZ].start,
            .zEnd = legs[kZ].end,
            .xOffset = forX,
            .yOffset = forY,
            .zOffset = forZ,
            .zNormal = zNormal.dotProduct(m_reference) < 0 ? -zNormal : zNormal,
            .suppressFirstExtension = !isZFirst,
            .suppressSecondExtension = isZFirst};
}

std::unique_ptr<ZelEditDimensionLength> ZelGripDimensionsPosition::makeDimension(
    size_t axis, const ZelGripDimensionsPositionLayout& layout, bool standsOff, ZelGripDimSetValue* handler) const {
    const Leg leg =
        Legs{{{layout.xStart, layout.xEnd}, {layout.yStart, layout.yEnd}, {layout.zStart, layout.zEnd}}}[axis];
    const XoGeVector3d offset = Vectors{layout.xOffset, layout.yOffset, layout.zOffset}[axis];
    // Both points move outwards by the same vector, so the measured length doesn't change.
    const XoGeVector3d away = standsOff ? offset * m_gap : XoGeVector3d();
    auto dimension = std::make_unique<ZelEditDimensionLength>(leg.start + away, leg.end + away, offset,
                                                              axis == kZ ? layout.zNormal : m_normal, m_gap, handler,
                                                              grip->objectId(), false);
    dimension->setMeasureDirection(m_axes[axis]);
    dimension->setDimensionLineOffset(dimensionLineOffset());
    if (axis == kZ)
        dimension->setExtensionLineSuppression(layout.suppressFirstExtension, layout.suppressSecondExtension);
    return dimension;
}

// ---- as a set of dimensions ----

void ZelGripDimensionsPosition::deleteDimensions() {
    m_dimensions = {};
}

// Fixed dimensions don't follow the grip, so the objects themselves are not kept.
void ZelGripDimensionsPosition::createFixedDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsFixedDimensions())
        return;
    // An offset of zero or less keeps the one that was set before.
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    const ZelGripDimensionsPositionLayout layout = layoutLegs();
    for (size_t axis = 0; axis < axisCount(); ++axis) {
        const auto dimension = makeDimension(axis, layout, m_isPlanar, nullptr);
        dimension->setFlag(ZelEditDimension::kInvisible, m_isPlanar && isInactive());
        dimension->appendHostDimension(list);
    }
}

void ZelGripDimensionsPosition::createEditableDimension(XoDbObjectId, double lineOffset, XoEdDimDataArray& list) {
    if (!wantsEditableDimensions())
        return;
    if (lineOffset > 0)
        setDimensionLineOffset(lineOffset);
    const ZelGripDimensionsPositionLayout layout = layoutLegs();
    for (size_t axis = 0; axis < axisCount(); ++axis) {
        ZelGripDimSetValue* const handler = m_setters[axis].get();
        auto& dimension = m_dimensions[axis];
        // The layout is used only for a missing dimension. A reused one keeps its points until the
        // next update, but the offset and flags below are set again.
        if (!dimension)
            dimension = makeDimension(axis, layout, false, handler);
        dimension->setDimensionLineOffset(dimensionLineOffset());
        dimension->setFlag(ZelEditDimension::kEditable, true);
        // A leg without length stays visible, so that a value can be typed for it too.
        dimension->setFlag(ZelEditDimension::kHiddenWhileZero, false);
        dimension->setFlag(ZelEditDimension::kFocal, axis == kX);
        dimension->appendHostDimension(list);
        // The handler gets a plain pointer; m_dimensions remains the owner.
        if (handler)
            handler->dimension = dimension.get();
    }
}

// Moves each dimension to the outside of the corner between its leg and another one. If the other leg has no length, or
// isn't perpendicular, the dimension stays on its side.
void ZelGripDimensionsPosition::update() {
    // Creation fills the slots of all axes in one pass, so the X slot stands for the rest.
    if (!wantsEditableDimensions() || !m_dimensions[kX])
        return;
    struct Outside {
        size_t leg;
        double sign;
    };
    // Each entry names the other leg and the sign of its direction, in the columns X, Y, Z. A leg
    // travelled earlier counts with +1 and a later one with -1, as both then point out of the
    // corner. For X before Y and a grip at (4, 2), X is offset along (0, -1) and Y along (1, 0).
    static constexpr Outside kOutsides[3][3] = {
        {{kY, -1}, {kX, 1}, {kX, 1}},  // X before Y
        {{kY, 1}, {kX, -1}, {kY, 1}},  // Y before X
        {{kZ, 1}, {kZ, 1}, {kX, -1}},  // Z first
    };
    const bool isZFirst = m_legOrder == kZxy || m_legOrder == kZyx;
    const auto& outsides = kOutsides[isZFirst ? 2 : isYBeforeX() ? 1 : 0];
    const Legs legs = legsTo(grip->currentPoint());
    for (size_t axis = 0; axis < axisCount(); ++axis) {
        ZelEditDimensionLength& dimension = *m_dimensions[axis];
        const Leg& other = legs[outsides[axis].leg];
        dimension.setPoints(legs[axis].start, legs[axis].end, false);
        dimension.updateOffsetDirection();
        // A leg without length has no direction to normalise.
        if (!other.end.isEqualTo(other.start))
            dimension.setOffsetDirection((other.end - other.start).normal() * outsides[axis].sign);
        // The host dimension is brought up to date last, once the points and the offset direction
        // are both final.
        dimension.updateHostDimension();
    }
}

void ZelGripDimensionsPosition::setInactive(bool isInactive) {
    m_isInactive = isInactive;
    for (const auto& dimension : m_dimensions) {
        if (dimension)
            dimension->setFlag(ZelEditDimension::kInvisible, isInactive);
    }
}

ErrorStatus ZelGripDimensionsPosition::drawFeedback(ZelStreamVolo* stream) {
    if (!hasFlag(kDrawsFeedback) || (!m_showsLegs[kX] && !m_showsLegs[kZ]))
        return ErrorStatus::Ok;
    const XoGePoint3d& point = grip->currentPoint();
    const Legs legs = legsTo(point);
    beginFeedback(stream, false);
    // In the planar form the legs end at the projection of the grip, so this line joins that end
    // to the grip itself.
    if (m_isPlanar)
        drawUnlessEqual(stream, point, m_plane.closestPoint(point));
    for (size_t axis = 0; axis < axisCount(); ++axis) {
        if (m_showsLegs[axis])
            drawUnlessEqual(stream, legs[axis].start, legs[axis].end);
    }
    return endFeedback(stream);
}
