// The lock file beside an open drawing ("plan.dwl") shows other hosts who has opened it. It contains the names of the
// user and of the machine in UTF-16, each followed by a line feed.
#pragma once

#include <string>

void xoapWriteLockFile(const std::wstring& drawing);
void xoapRemoveLockFile(const std::wstring& drawing);
bool xoapHasLockFile(const std::wstring& drawing);
