// The few questions to the operating system that modules ask through the host's own platform layer.
#pragma once

#include <string>

#include "system/text/Text.h"

namespace Brennix::Morvane::PAL {

struct FileSystem {
    static ZelRmCString temp_directory_path();
    // 16 random hexadecimal digits take the place of every "%" in the model. No file is made.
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
