// What applications tell two optional modules of the host: the one that counts objects in drawings, and the one that
// offers alike spots to turn into blocks.
#pragma once

#include <string>
#include <vector>

// While it holds, counting rests. The user leaves it by the exit command.
struct XoDbCountingSuspendMode {
    std::wstring name, command, exitCommand;
    int value = 0;
    std::wstring displayText;
    bool (*isActive)() = nullptr;
};

using XoDbClassNames = std::vector<std::wstring>;

bool xodbIsCountingRegistered();  // the module is there; without it the four below do nothing
void xodbCountingRegisterUncountableClasses(const XoDbClassNames& classes);
void xodbCountingUnregisterUncountableClasses(const XoDbClassNames& classes);
void xodbCountingRegisterSuspendMode(const XoDbCountingSuspendMode& mode);  // in place of an earlier one of that name
void xodbCountingUnregisterSuspendMode(const wchar_t* name);
const XoDbClassNames& xodbUncountableClasses();
const XoDbCountingSuspendMode* xodbActiveSuspendMode();  // the first that holds now; null without one

void xodbBlockSpotRegisterUnsupportedClasses(const XoDbClassNames& classes);
void xodbBlockSpotUnregisterUnsupportedClasses(const XoDbClassNames& classes);
const XoDbClassNames& xodbBlockSpotUnsupportedClasses();
