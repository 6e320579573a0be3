/*
 * Projects world points into window space along three perpendicular unit axes at the eye: right,
 * up and ahead. The project() overloads first cut off what lies behind a perspective eye or too
 * close to it, because toWindow() divides by the distance ahead. A segment keeps its clipped world
 * ends, so that worldPointAt() can go back from a place in the window to the world.
 */
#include "siblings/hiddenline/HiddenLineCamera.h"

namespace {

constexpr double kNearestShare = 1e-3;  // of the distance to the target
constexpr double kEdgeOnCosine = 1e-6;
constexpr double kRoundingShare = 1e-14;

double largestCoordinate(const XoGePoint3d& point) {
    return std::max({std::abs(point.x), std::abs(point.y), std::abs(point.z)});
}

}  // namespace

HiddenLineCamera::HiddenLineCamera(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& up,
                                   bool isPerspective)
    : m_position(position),
      m_ahead((target - position).normal()),
      m_targetDistance(position.distanceTo(target)),
      m_isPerspective(isPerspective) {
    // Without a direction to look in, the camera looks down the Z axis from a distance of 1, which
    // keeps the near limit above zero.
    if (m_ahead.isZeroLength()) {
        m_ahead = -XoGeVector3d::kZAxis;
        m_targetDistance = 1;
    }
    m_right = m_ahead.crossProduct(up).normal();
    if (m_right.isZeroLength())
        m_right = (-m_ahead).perpVector();
    m_up = m_right.crossProduct(m_ahead);
}

void HiddenLineCamera::setWindow(const XoGePoint2d& centre, const XoGeVector2d& pixelsPerUnit) {
    m_centre = centre;
    m_scale = pixelsPerUnit;
}

double HiddenLineCamera::distanceAhead(const XoGePoint3d& point) const {
    return (point - m_position).dotProduct(m_ahead);
}

bool HiddenLineCamera::isClipped(const XoGePoint3d& point) const {
    return m_isPerspective && distanceAhead(point) < kNearestShare * m_targetDistance;
}

XoGePoint3d HiddenLineCamera::clip(const XoGePoint3d& kept, const XoGePoint3d& clipped) const {
    const double from = distanceAhead(kept), to = distanceAhead(clipped);
    // With the target 1000 ahead, the near limit is 1. From a kept point 5 ahead to a clipped one
    // 3 behind, the share is (5 - 1) / (5 + 3) = 0.5. The divisor is above zero, since only the
    // kept point reaches the limit.
    return kept + (clipped - kept) * ((from - kNearestShare * m_targetDistance) / (from - to));
}

XoGePoint3d HiddenLineCamera::toWindow(const XoGePoint3d& point) const {
    const XoGeVector3d seen = point - m_position;
    const double distance = seen.dotProduct(m_ahead);
    const double shrink = m_isPerspective ? m_targetDistance / distance : 1;
    // A depth proportional to -1 / distance keeps planes flat in perspective. With the target 10
    // ahead, points 10 and 20 ahead get the depths -10 and -5 before scaling, so nearer is still
    // smaller.
    const double depth = m_isPerspective ? -m_targetDistance * shrink : distance;
    return {m_centre.x + seen.dotProduct(m_right) * shrink * m_scale.x,
            m_centre.y + seen.dotProduct(m_up) * shrink * m_scale.y, depth * m_scale.y};
}

std::optional<XoGePoint3d> HiddenLineCamera::project(const XoGePoint3d& point) const {
    return isClipped(point) ? std::nullopt : std::optional(toWindow(point));
}

std::optional<HiddenLineCamera::Segment> HiddenLineCamera::project(const XoGePoint3d& start,
                                                                   const XoGePoint3d& end) const {
    const bool isStartClipped = isClipped(start), isEndClipped = isClipped(end);
    if (isStartClipped && isEndClipped)
        return std::nullopt;
    const XoGePoint3d from = isStartClipped ? clip(end, start) : start, to = isEndClipped ? clip(start, end) : end;
    return Segment{toWindow(from), toWindow(to), from, to};
}

std::vector<XoGePoint3d> HiddenLineCamera::project(std::span<const XoGePoint3d> polygon) const {
    std::vector<XoGePoint3d> inWindow;
    inWindow.reserve(polygon.size());
    for (size_t i = 0; i < polygon.size(); ++i) {
        const XoGePoint3d &point = polygon[i], &next = polygon[(i + 1) % polygon.size()];
        const bool isKept = !isClipped(point);
        if (isKept)
            inWindow.push_back(toWindow(point));
        // True just when the edge passes the near limit, in either direction.
        if (isKept == isClipped(next))
            inWindow.push_back(toWindow(isKept ? clip(point, next) : clip(next, point)));
    }
    return inWindow;
}

XoGePoint3d HiddenLineCamera::worldPointAt(const Segment& segment, double fraction) const {
    if (fraction >= 1)
        return segment.worldEnd;
    if (m_isPerspective) {
        const double weighted = fraction * distanceAhead(segment.worldStart);
        // Equal steps in the window aren't equal steps in the world. With ends 10 and 30 ahead,
        // the middle in the window is 5 / (5 + 15) = 0.25 of the way in the world.
        fraction = weighted / (weighted + (1 - fraction) * distanceAhead(segment.worldEnd));
    }
    return segment.worldStart + (segment.worldEnd - segment.worldStart) * fraction;
}

bool HiddenLineCamera::isFacedBy(const XoGePoint3d& pointOfFace, const XoGeVector3d& normal) const {
    const XoGeVector3d toEye = m_isPerspective ? (m_position - pointOfFace).normal() : -m_ahead;
    return normal.dotProduct(toEye) >= kEdgeOnCosine;
}

double HiddenLineCamera::resolutionAt(const XoGePoint3d& point) const {
    return kRoundingShare * (largestCoordinate(point) + largestCoordinate(m_position)) * m_scale.y;
}
