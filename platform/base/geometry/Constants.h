// Numbers that the whole product family agrees on.
#pragma once

#include <numbers>

namespace ZelGe {

// Below these a length, an area or a volume counts as nothing; in drawing units.
inline constexpr double smallLength = 1e-8;
inline constexpr double smallArea = 1e-8;
inline constexpr double smallVolume = 1e-8;

inline constexpr double noDistance = 1e20;  // further than anything; also the largest value that a user may enter

inline constexpr double quarterTurn = std::numbers::pi / 2;
inline constexpr double halfTurn = std::numbers::pi;
inline constexpr double fullTurn = 2 * std::numbers::pi;

}  // namespace ZelGe
