#pragma once

// Whether the command that ends the program on purpose may be there: only for the maker's own staff, and only when the
// runtime variable "ZELENABLEFORCECRASH" is on. The staff's domain names are a setting of the product, "StaffDomains"
// of the section "Preferences", parted by ";"; without it nobody is staff.
class ZelForceCrashUtils {
public:
    static bool isForceCrashAllowed();
    static bool isUserInBrennixDomain();
};
