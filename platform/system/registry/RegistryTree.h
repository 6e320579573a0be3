// The tree of settings that all programs of this family share: keys that contain values and further keys. Names ignore
// case. Values and keys keep the order in which they were created.
//
// The settings are stored in "registry.txt" in the home folder; "resources/registry.txt" has their defaults. Every
// change is immediately written to the disk, and changes that another process has written are read first.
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

    XoRegKey() = default;  // not open: has no values and accepts none
    // The names in a path are separated by backslashes. Returns a key that is not open if there is no such key.
    static XoRegKey open(XoRegRoot root, std::wstring_view path, uint32_t access = kRead);
    static XoRegKey make(XoRegRoot root,
                         std::wstring_view path);  // creates the key if it is missing, and opens it for writing

    bool isOpen() const { return m_isOpen; }
    XoRegKey subkey(std::wstring_view path) const;  // with the same access as this key

    // The value whose name is empty is the key's default value. Reading returns nullopt if there is no such value or it
    // has another type.
    std::optional<std::wstring> valueName(size_t index) const;
    std::optional<std::wstring> readText(std::wstring_view name) const;
    std::optional<int32_t> readInt(std::wstring_view name) const;
    // Return false if the key is open only for reading or the file can't be written.
    bool writeText(std::wstring_view name, std::wstring_view text);
    bool writeInt(std::wstring_view name, int32_t number);

private:
    bool canWrite() const;

    XoRegRoot m_root = XoRegRoot::Machine;
    std::wstring m_path;
    uint32_t m_access = 0;
    bool m_isOpen = false;
};
