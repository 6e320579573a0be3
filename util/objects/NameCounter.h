#pragma once

#include "system/text/Format.h"
#include "system/text/Text.h"

namespace Zelu {

// Returns the first of "base", "base (2)", "base (3)" and so on that is not taken.
template <class IsTaken>
ZelRmCString firstFreeName(const ZelRmCString& base, const IsTaken& isTaken) {
    ZelRmCString name = base;
    for (int number = 2; isTaken(name); ++number)
        name = xoFormat(L"%s (%d)", base, number);
    return name;
}

}  // namespace Zelu
