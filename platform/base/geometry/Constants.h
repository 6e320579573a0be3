// Constants that all modules of the product share.
#pragma once

#include <numbers>

namespace ZelGe {

// Lengths, areas and volumes below these limits count as zero. They are in drawing units.
inline constexpr double smallLength = 1e-8;
inline constexpr double smallArea = 1e-8;
inline constexpr double smallVolume = 1e-8;

inline constexpr double noDistance = 1e20;  // larger than any distance; also the largest value that a user can enter

inline constexpr double quarterTurn = std::numbers::pi / 2;
inline constexpr double halfTurn = std::numbers::pi;
inline constexpr double fullTurn = 2 * std::numbers::pi;

}  // namespace ZelGe
