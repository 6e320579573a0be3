// The lock file beside an open drawing ("plan.dwl" for "plan.dwg") shows other hosts who has opened it. It contains the
// names of the user and of the machine in UTF-16, each followed by a line feed. It locks nothing itself: whoever calls
// these functions holds the drawing open. Other files have no lock file.
#pragma once

#include <string>

// Leaves any other file with that name as it is.
void xoapWriteLockFile(const std::wstring& drawing);
void xoapRemoveLockFile(const std::wstring& drawing);
bool xoapHasLockFile(const std::wstring& drawing);
