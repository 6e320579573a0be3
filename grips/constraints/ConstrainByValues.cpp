/*
 * Limits a grip on a ray or a segment to fixed distances from the start, and draws these stops.
 * The constraint template lets the line piece place the point first and then passes it to snap;
 * feedback keeps the same order. Snapping and ticks read one list, so a shift moves both.
 */
#include "grips/constraints/ConstrainByValues.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/Constants.h"
#include "base/grip/Grip.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripConstrainToLineRayByValues, ZelGripConstrainToLineRay, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripConstrainToLineSegmentByValues, ZelGripConstrainToLineSegment, nullptr)

namespace {
constexpr int kTickColor = 253, kNegativeTickColor = 1;
}

ZelGripStops::ZelGripStops(const XoArray<double>& distances) {
    for (const double distance : distances)
        m_stops.push_back({std::abs(distance), distance < 0});
}

XoGeVector3d ZelGripStops::across(const ZelGripConstrainToLinePiece& way) {
    // With a plane, the result stays within it; otherwise any perpendicular serves.
    const XoGeVector3d& direction = way.direction();
    return way.planeNormal() ? direction.rotateBy(ZelGe::quarterTurn, *way.planeNormal()) : direction.perpVector();
}

void ZelGripStops::shift(double distance) {
    // Holds the last shift, not the sum: after shifts of 2 and 3, a stop at 10 is at 15 and
    // lastShift is 3.
    lastShift = distance;
    for (Stop& stop : m_stops)
        stop.distance += distance;
}

void ZelGripStops::setTicks(double first, double second, const XoGeVector3d& direction) {
    m_firstOffset = first;
    m_secondOffset = second;
    m_tickDirection = direction;
}

ErrorStatus ZelGripStops::snap(const ZelGripConstrainToLinePiece& way, XoGePoint3d& point) const {
    if (m_stops.empty())
        return ErrorStatus::InvalidInput;
    const double distance = way.start().distanceTo(point);
    // With stops at 10 and 20, a point 14 from the start differs by 4 and 6, and goes to 10. The
    // list needs no order.
    const auto nearest = std::min_element(m_stops.begin(), m_stops.end(), [&](const Stop& a, const Stop& b) {
        return std::abs(distance - a.distance) < std::abs(distance - b.distance);
    });
    // The direction must have unit length, or the stop would land at a scaled distance.
    point = way.start() + way.direction() * nearest->distance;
    return ErrorStatus::Ok;
}

void ZelGripStops::draw(ZelGripConstrainToLinePiece& way, ZelStreamVolo* stream) const {
    if (drawsGuide) {
        way.beginFeedback(stream, false);
        const XoGePoint3d& current = way.grip->currentPoint();
        // The corner makes a right angle: it is level with the grip along the line, and as far
        // aside as the cursor.
        const XoGePoint3d corner = XoGeLine3d(current, across(way)).closestPoint(way.projectedCursor());
        stream->drawLineSegment(corner, way.projectedCursor());
        stream->drawLineSegment(corner, current);
        way.endFeedback(stream);
    }
    if (!drawsTicks)
        return;
    for (const Stop& stop : m_stops) {
        const XoGePoint3d place = way.start() + way.direction() * stop.distance;
        // With a unit tick direction, offsets of 2 and a length of 6, ticks run from 2 to 8 on
        // both sides, or from 2 to 5 for a negative stop.
        const XoGeVector3d tick = m_tickDirection * (stop.wasNegative ? tickLength / 2 : tickLength);
        const XoGePoint3d first = place + m_tickDirection * m_firstOffset,
                          second = place - m_tickDirection * m_secondOffset;
        stream->pushColor(stop.wasNegative ? kNegativeTickColor : kTickColor);
        stream->drawLineSegment(first, first + tick);
        stream->drawLineSegment(second, second - tick);
        stream->popColor();
    }
}
