#include "system/process/Environment.h"

#include <filesystem>

#include "system/text/Text.h"

std::optional<std::wstring> xoEnvironment(const char* name) {
    const char* const value = std::getenv(name);
    if (!value)
        return std::nullopt;
    std::wstring text = xoFromUtf8(value);
    if (std::string_view(name) == "PATH")
        std::replace(text.begin(), text.end(), L':', L';');
    return text;
}

std::wstring xoProgramFile() {
    std::error_code error;
    return xoFromUtf8(std::filesystem::read_symlink("/proc/self/exe", error).string());
}
