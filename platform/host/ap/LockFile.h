// The file beside an open drawing ("plan.dwl") that tells hosts elsewhere who has it: user, line feed, machine, line
// feed in UTF-16.
#pragma once

#include <string>

void xoapWriteLockFile(const std::wstring& drawing);
void xoapRemoveLockFile(const std::wstring& drawing);
bool xoapHasLockFile(const std::wstring& drawing);
