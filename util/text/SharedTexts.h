// The numbers of the texts that several folders use, which are stored in resources/strings/ZelCore80/util.txt.
#pragma once

#include <cstdint>

namespace ZelSharedText {
enum : int32_t {
    kSelectObjectToMask = 9017,
    kNothingSelected = 9069,
    kStylesInDrawing = 9102,
    kStyle = 10151,
    kNo = 11543,
    kYes = 11544,
    kCommandRefused = 11699,
    kCannotOpen = 11713,
    kListRequest = 11835,
};
}
