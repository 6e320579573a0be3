#include "base/app/SystemTools.h"

namespace {

constexpr int kArchitecture = 3, kConstraints = 1;
int code = kArchitecture;

}  // namespace

int ZelSystemTools::productCode() {
    return code;
}
void ZelSystemTools::setProductCode(int productCode) {
    code = productCode;
}
const std::array<uint16_t, 4>& ZelSystemTools::productVersion() {
    static constexpr std::array<uint16_t, 4> kVersion = {8, 0, 0, 0};
    return kVersion;
}
int ZelSystemTools::productModeFlags() {
    return kConstraints;
}
