// The numbers of the texts that dimension sets show, which are stored in resources/strings/ZelCore80/grips.txt.
#pragma once

#include <cstdint>

namespace ZelGripText {
enum : int32_t { kOtherDivision = 23511, kBaysOfSize = 23512, kBays = 23513, kScaleLabel = 23863 };
}
