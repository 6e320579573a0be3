#include "base/data/Variant.h"

ZelVariant::Type ZelVariant::type() const {
    static constexpr Type kTypes[] = {kEmpty, kInt16, kInt32, kInt64, kReal, kBool, kText, kArray, kObject};
    return kTypes[m_value.index()];
}
