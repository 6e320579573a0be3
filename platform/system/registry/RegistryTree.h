// The tree of settings that programs of this family share: keys that hold values and further keys. Names are compared
// without case; values and keys keep the order of their making.
//
// It lives in "registry.txt" of the home folder, over what "resources/registry.txt" gives everybody. Every write goes
// to the disk at once, and what another process wrote meanwhile is read first.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class XoRegRoot { Machine, User, Classes };

class XoRegKey {
public:
    static constexpr uint32_t kRead = 0x20019, kAll = 0xF003F;

    XoRegKey() = default;  // not open: answers nothing, takes nothing
    // Steps of the path are parted by backslashes. Not open when there is no such key.
    static XoRegKey open(XoRegRoot root, std::wstring_view path, uint32_t access = kRead);
    static XoRegKey make(XoRegRoot root, std::wstring_view path);  // opened for writing

    bool isOpen() const { return m_isOpen; }
    XoRegKey subkey(std::wstring_view path) const;  // with the access of this one
    std::vector<std::wstring> subkeys() const;

    // The value without a name is the key's default value.
    std::optional<std::wstring> valueName(size_t index) const;           // none behind the last one
    std::optional<std::wstring> readText(std::wstring_view name) const;  // none for a number too
    std::optional<int32_t> readInt(std::wstring_view name) const;
    // False when the key is open for reading only, or the disk takes no more.
    bool writeText(std::wstring_view name, std::wstring_view text);
    bool writeInt(std::wstring_view name, int32_t number);

private:
    bool canWrite() const;

    XoRegRoot m_root = XoRegRoot::Machine;
    std::wstring m_path;
    uint32_t m_access = 0;
    bool m_isOpen = false;
};
