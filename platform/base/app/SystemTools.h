// Which edition of the product family runs, as the family's system tools tell it.
#pragma once

#include <array>
#include <cstdint>

class ZelSystemTools {
public:
    static int productCode();
    static void setProductCode(int productCode);  // tests only: an installation has one edition
    static const std::array<uint16_t, 4>& productVersion();
    static int productModeFlags();  // bits 0 and 1: constraints can be picked

    // The user's host profile came or went: what shows settings reads them again.
    static void refreshProfile(bool isThere, int flags);
    static int profileRefreshes();
};
