// The host's platform layer: the few functions through which modules query the operating system.
#pragma once

#include <string>

#include "system/text/Text.h"

namespace Brennix::Morvane::PAL {

struct FileSystem {
    static ZelRmCString temp_directory_path();
    // Replaces every "%" in the model by 16 random hexadecimal digits. Does not create a file.
    static ZelRmCString unique_path(std::wstring_view model);
    static bool exists(std::wstring_view path);
};

struct DeviceCaps {
    static bool initDeviceCaps();  // false without a display
    static double getDpiScalingValue();
};

struct Process {
    static bool isWuvik();
};

}  // namespace Brennix::Morvane::PAL
