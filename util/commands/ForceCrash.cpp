#include "util/commands/ForceCrash.h"

#include "base/app/Application.h"
#include "host/ed/Variables.h"
#include "system/process/Environment.h"

bool ZelForceCrashUtils::isForceCrashAllowed() {
    return XoRxVariablesDictionary::theDictionary()->getInt16(L"ZELENABLEFORCECRASH") >= 1 && isUserInBrennixDomain();
}

bool ZelForceCrashUtils::isUserInBrennixDomain() {
    const std::wstring domain = xoUpper(xoEnvironment("USERDNSDOMAIN").value_or(L""));
    const ZelRegistryInfo* const settings = zelBaseAppSettings();
    if (domain.empty() || !settings)
        return false;
    const std::wstring staff = L";" + xoUpper(settings->getText(L"Preferences", L"StaffDomains", L"")) + L";";
    return domain.find(L';') == std::wstring::npos && staff.find(L";" + domain + L";") != std::wstring::npos;
}
