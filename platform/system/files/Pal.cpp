/*
 * Answers modules' queries about files, the display and the process by passing them on to the
 * standard library, XoFile and the host's settings; nothing is kept between calls.
 */
#include "system/files/Pal.h"

#include <filesystem>

#include "system/files/File.h"
#include "system/process/Random.h"
#include "system/process/Settings.h"

namespace Brennix::Morvane::PAL {

ZelRmCString FileSystem::temp_directory_path() {
    return xoFromUtf8(std::filesystem::temp_directory_path().string());
}

ZelRmCString FileSystem::unique_path(std::wstring_view model) {
    ZelRmCString path;
    // Each "%" draws its own digits, so "a%b%" gets two different groups of 16.
    for (const wchar_t c : model)
        path += c == L'%' ? xoRandomHex(16) : std::wstring(1, c);
    return path;
}

bool FileSystem::exists(std::wstring_view path) {
    return XoFile::exists(path);
}

bool DeviceCaps::initDeviceCaps() {
    return true;
}
double DeviceCaps::getDpiScalingValue() {
    return xoSettings().dpiScale;
}

bool Process::isWuvik() {
    return xoSettings().isWuvik;
}

}  // namespace Brennix::Morvane::PAL
