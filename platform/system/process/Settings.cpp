#include "system/process/Settings.h"

#include <unistd.h>

#include <filesystem>

#include "system/text/Format.h"

namespace {

bool readSetting(const std::string& name, std::istringstream& rest, XoSettings& settings) {
    std::string value;
    if (name == "drive") {
        std::string letter;
        if (!(rest >> letter) || letter.size() != 1 || !std::isalpha(static_cast<unsigned char>(letter[0])))
            return false;
        std::getline(rest >> std::ws, value);
        if (!value.starts_with('/'))
            return false;
        settings.drives[std::toupper(letter[0])] = value;
        return true;
    }
    std::getline(rest >> std::ws, value);
    if (name == "opener") {
        settings.opener = value;
        return true;
    }
    if (name == "dpi") {
        settings.dpiScale = std::atof(value.c_str());
        return settings.dpiScale > 0;
    }
    if (name == "wuvik") {
        settings.isWuvik = value == "yes";
        return value == "yes" || value == "no";
    }
    return false;
}

XoSettings initialSettings() {
    XoSettings settings;
    settings.home = std::filesystem::temp_directory_path() / ("morvane-" + std::to_string(getpid()));
    std::error_code error;
    settings.resources = std::filesystem::read_symlink("/proc/self/exe", error).parent_path() / "resources";
    return settings;
}

}  // namespace

XoSettings& xoSettings() {
    static XoSettings settings = initialSettings();
    return settings;
}

std::wstring xoUseHome(const std::string& folder) {
    XoSettings settings = initialSettings();
    std::error_code error;
    settings.home = std::filesystem::absolute(folder, error);
    std::filesystem::create_directories(settings.home, error);
    if (error)
        return xoFormat(L"%s: can't be made\n", settings.home);

    std::wstring problems;
    std::ifstream file(settings.home + "/settings.txt");
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line);
        std::string name;
        if (words >> name && name[0] != ';' && !readSetting(name, words, settings))
            problems += xoFormat(L"settings.txt: not understood: %s\n", line);
    }
    if (settings.dpiScale <= 0)
        settings.dpiScale = 1.0;
    xoSettings() = settings;
    return problems;
}
