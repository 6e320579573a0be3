// Called only by other modules.
#pragma once

#include <cstdint>

namespace Zelu {

// Converts codes for modules that use 0 and 1 the other way round; 2 is unchanged.
constexpr int32_t swapFirstTwoCodes(int32_t code) {  // any other code becomes 1
    return code == 2 ? 2 : code == 1 ? 0 : 1;
}
constexpr int32_t swapFirstTwoCodesOrThree(int32_t code) {  // any other becomes 3
    return code < 0 || code > 2 ? 3 : swapFirstTwoCodes(code);
}

}  // namespace Zelu
