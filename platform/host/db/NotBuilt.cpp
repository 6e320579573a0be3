// What the headers promise and later steps build. Every call answers NotBuiltYet and changes nothing.
#include "host/db/Database.h"

using Volo::ErrorStatus;
constexpr ErrorStatus kNotBuilt = ErrorStatus::NotBuiltYet;

ErrorStatus XoDbDatabase::dxfIn(const wchar_t*, int*) {
    return kNotBuilt;
}
ErrorStatus XoDbDatabase::dxfOut(const wchar_t*, int, int, bool) {
    return kNotBuilt;
}

