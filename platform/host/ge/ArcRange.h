// Calculations with the angles of an arc. Its end angle is greater than its start angle, by at most a full turn.
#pragma once

#include <cmath>
#include <numbers>

inline constexpr double kFullTurn = 2 * std::numbers::pi;
inline constexpr double kSameAngle = 1e-12;
// The relative difference in length that the axes of a matrix can have if it still maps circles to circles.
inline constexpr double kEvenness = 1e-9;

// Returns the equivalent of `angle` in the full turn that begins at `start`.
inline double angleFrom(double start, double angle) {
    const double rest = std::fmod(angle - start, kFullTurn);
    return start + (rest < 0 ? rest + kFullTurn : rest);
}

inline bool isFullTurn(double start, double end) {
    return end - start >= kFullTurn - kSameAngle;
}

// Returns the equivalent of `end` that is greater than `start`. If both are the same angle, the arc is a full turn.
inline double arcEndAngle(double start, double end) {
    const double turned = angleFrom(start, end);
    return turned - start <= kSameAngle || start + kFullTurn - turned <= kSameAngle ? start + kFullTurn : turned;
}

// Returns the angle in the arc that is closest to `angle`, which must be in the full turn that begins at `start`.
inline double nearestInArc(double start, double end, double angle) {
    if (isFullTurn(start, end))
        return start + kFullTurn - angle <= kSameAngle ? start : angle;
    if (angle <= end)
        return angle;
    return angle - end <= start + kFullTurn - angle ? end : start;
}
