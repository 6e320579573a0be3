#pragma once

// Decides whether the command that crashes the program on purpose is available. It is only available to the maker's
// staff, and only if the runtime variable "ZELENABLEFORCECRASH" is on. Staff are recognised by their network domain:
// the setting "StaffDomains" in the section "Preferences" lists the domains, separated by ";".
class ZelForceCrashUtils {
public:
    static bool isForceCrashAllowed();
    static bool isUserInBrennixDomain();
};
