#include "system/com/Guid.h"

#include "system/process/Random.h"
#include "system/text/Text.h"

XoGuid xoNewGuid() {
    std::string digits = xoToUtf8(xoRandomHex(32));
    digits[12] = '4';  // marks the identifier as a random one
    digits[16] = "89ab"[digits[16] & 3];
    for (const size_t at : {20, 16, 12, 8})
        digits.insert(at, "-");
    return XoGuid(digits);
}

std::wstring xoGuidText(const XoGuid& guid) {
    char text[40];
    const auto& d = guid.data4;
    std::snprintf(text, sizeof text, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.data1, guid.data2,
                  guid.data3, d[0], d[1], d[2], d[3], d[4], d[5], d[6], d[7]);
    return xoFromUtf8(text);
}
