#include "host/ap/LockFile.h"

#include <unistd.h>

#include "system/files/File.h"
#include "system/files/Path.h"
#include "system/text/Text.h"

namespace {

std::wstring lockFileOf(const std::wstring& drawing) {
    return XoPath::withExtension(drawing, L".dwl");
}

}  // namespace

void xoapWriteLockFile(const std::wstring& drawing) {
    char machine[256] = "";
    gethostname(machine, sizeof machine - 1);
    const char* user = std::getenv("USER");
    const std::u16string text = xoToUtf16(xoFromUtf8(user ? user : "user") + L"\n" + xoFromUtf8(machine) + L"\n");
    XoFile file;
    if (file.open(lockFileOf(drawing), XoFileMode::Create) == XoFileStatus::Ok)
        file.write(text.data(), text.size() * sizeof(char16_t));
}

void xoapRemoveLockFile(const std::wstring& drawing) {
    XoFile::remove(lockFileOf(drawing));
}
bool xoapHasLockFile(const std::wstring& drawing) {
    return XoFile::exists(lockFileOf(drawing));
}
