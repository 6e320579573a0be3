// The numbers of the texts of isolation, which are stored in resources/strings/ZelCore80/isolation.txt.
#pragma once

#include <cstdint>

namespace ZelIsolationText {
enum : int32_t {
    kIsolateCommand = 11266,
    kHideCommand = 11267,
    kUnisolateCommand = 11268,
    kNothingToRestore = 23914,
};
}
