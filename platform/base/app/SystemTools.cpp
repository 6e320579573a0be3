#include "base/app/SystemTools.h"

namespace {

constexpr int kArchitecture = 3, kConstraints = 1;
int code = kArchitecture, refreshes = 0;

}  // namespace

int ZelSystemTools::productCode() {
    return code;
}
void ZelSystemTools::setProductCode(int productCode) {
    code = productCode;
}
int ZelSystemTools::productModeFlags() {
    return kConstraints;
}
void ZelSystemTools::refreshProfile(bool, int) {
    ++refreshes;
}
int ZelSystemTools::profileRefreshes() {
    return refreshes;
}
