// Information about the running edition of the product family.
#pragma once

#include <array>
#include <cstdint>

class ZelSystemTools {
public:
    static int productCode();
    static void setProductCode(int productCode);  // tests only: an installation has one edition
    static const std::array<uint16_t, 4>& productVersion();
    static int productModeFlags();  // bits 0 and 1: constraints can be picked

    // Called when the user's host profile has changed, and with false when the profile is no longer watched. Does
    // nothing, since this library keeps no copy of the profile.
    static void refreshProfile(bool /*isThere*/, int /*flags*/) {}
};
