// The numbers of the tooltips and mode names of these grips, which are stored in
// resources/strings/ZelCore80/block-grips.txt.
#pragma once

#include <cstdint>

namespace ZelBlockGrips {

// Prompts and messages.
namespace Text {
enum : int32_t {
    kViewBlockOffset = 11172,
    kAttributeLocation = 11173,
    kOffsetModeXY = 11174,
    kOffsetModeYZ = 11175,
    kOffsetModeZX = 11176,
    kDetach = 11291,
    kAttributeRotation = 11643,
    kTopLeft = 12115,
    kTopCenter = 12116,
    kTopRight = 12117,
    kMiddleLeft = 12118,
    kMiddleCenter = 12119,
    kMiddleRight = 12120,
    kBottomLeft = 12121,
    kBottomCenter = 12122,
    kBottomRight = 12123,
    kJustification = 12124,
    kAttributeWidth = 24396,
    kEditJustification = 24397,
    kExitEditJustification = 24398,
    kEditAttributes = 24400,
    kExitEditAttributes = 24401,
    kScaleLocation = 24402,
    kOffsetDescriptionXY = 24458,
    kOffsetDescriptionYZ = 24459,
    kOffsetDescriptionZX = 24460,
};
}  // namespace Text

}  // namespace ZelBlockGrips
