// Angles of arcs that start at one angle and end at a greater one, at most a full turn on.
#pragma once

#include <cmath>
#include <numbers>

inline constexpr double kFullTurn = 2 * std::numbers::pi;
inline constexpr double kSameAngle = 1e-12;
inline constexpr double kEvenness = 1e-9;  // how unequal the axes of a matrix may be that still keeps circles round

// The angle brought to the turn that begins at `start`.
inline double angleFrom(double start, double angle) {
    const double rest = std::fmod(angle - start, kFullTurn);
    return start + (rest < 0 ? rest + kFullTurn : rest);
}

inline bool isFullTurn(double start, double end) {
    return end - start >= kFullTurn - kSameAngle;
}

inline double arcEndAngle(double start, double end) {
    const double turned = angleFrom(start, end);
    return turned - start <= kSameAngle || start + kFullTurn - turned <= kSameAngle ? start + kFullTurn : turned;
}

// An angle from the turn at `start`, outside the arc moved to its nearer end.
inline double nearestInArc(double start, double end, double angle) {
    if (isFullTurn(start, end))
        return start + kFullTurn - angle <= kSameAngle ? start : angle;
    if (angle <= end)
        return angle;
    return angle - end <= start + kFullTurn - angle ? end : start;
}
