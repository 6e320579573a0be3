// Lets applications exclude their classes from two optional modules of the host: the one that counts objects in
// drawings, and the one that finds repeated geometry and offers to convert it to blocks.
#pragma once

#include <string>
#include <vector>

// A mode of an application in which counting is suspended. The user leaves the mode with the exit command.
struct XoDbCountingSuspendMode {
    std::wstring name, command, exitCommand;
    int value = 0;
    std::wstring displayText;
    bool (*isActive)() = nullptr;
};

using XoDbClassNames = std::vector<std::wstring>;

bool xodbIsCountingRegistered();  // whether the counting module is loaded
// Registering does nothing while the counting module is not loaded.
void xodbCountingRegisterUncountableClasses(const XoDbClassNames& classes);
void xodbCountingUnregisterUncountableClasses(const XoDbClassNames& classes);
void xodbCountingRegisterSuspendMode(const XoDbCountingSuspendMode& mode);  // replaces a mode of the same name
void xodbCountingUnregisterSuspendMode(const wchar_t* name);
const XoDbClassNames& xodbUncountableClasses();
const XoDbCountingSuspendMode* xodbActiveSuspendMode();  // null if none is active

void xodbBlockSpotRegisterUnsupportedClasses(const XoDbClassNames& classes);
void xodbBlockSpotUnregisterUnsupportedClasses(const XoDbClassNames& classes);
const XoDbClassNames& xodbBlockSpotUnsupportedClasses();
