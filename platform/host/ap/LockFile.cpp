#include "host/ap/LockFile.h"

#include <unistd.h>

#include "system/files/File.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

namespace {

// Returns an empty path if the drawing has no lock file.
std::wstring lockFileOf(const std::wstring& drawing) {
    return xoEqualNoCase(XoPath::extension(drawing), L".dwg") ? XoPath::withExtension(drawing, L".dwl") : L"";
}

// Returns whether a host has written the file: it consists of two short lines.
bool isLockFile(const std::wstring& path) {
    constexpr uint64_t kLongest = 1024;  // in bytes
    XoFile file;
    if (XoFile::linkTarget(path) != path || file.open(path, XoFileMode::Read) != XoFileStatus::Ok ||
        file.size() > kLongest || file.size() % sizeof(char16_t) != 0)
        return false;
    std::u16string text(static_cast<size_t>(file.size()) / sizeof(char16_t), u'\0');
    file.read(text.data(), text.size() * sizeof(char16_t));
    return text.ends_with(u'\n') && std::count(text.begin(), text.end(), u'\n') == 2;
}

}  // namespace

void xoapWriteLockFile(const std::wstring& drawing) {
    const std::wstring path = lockFileOf(drawing);
    if (path.empty())
        return;
    xoapRemoveLockFile(drawing);  // a host that was killed has left it behind
    char machine[256] = "";
    gethostname(machine, sizeof machine - 1);
    const char* user = std::getenv("USER");
    const std::u16string text = xoToUtf16(xoFromUtf8(user ? user : "user") + L"\n" + xoFromUtf8(machine) + L"\n");
    XoFile file;
    const size_t size = text.size() * sizeof(char16_t);
    if (file.open(path, XoFileMode::CreateNew) == XoFileStatus::Ok && file.write(text.data(), size) != size)
        XoFile::remove(path);  // The disk is full. Nobody would recognize a part of a lock file later.
}

void xoapRemoveLockFile(const std::wstring& drawing) {
    if (const std::wstring path = lockFileOf(drawing); !path.empty() && isLockFile(path))
        XoFile::remove(path);
}

bool xoapHasLockFile(const std::wstring& drawing) {
    const std::wstring path = lockFileOf(drawing);
    return !path.empty() && isLockFile(path);
}
