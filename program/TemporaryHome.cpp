/*
 * Gives a run its own randomly named folder and decides at the end whether that folder survives.
 * The destructor lists the files saved there, reports them, and deletes the folder unless there
 * are such files and standard input is a terminal.
 */
#include "program/TemporaryHome.h"

#include <unistd.h>

#include <iostream>
#include <vector>

#include "system/process/Random.h"
#include "system/text/Text.h"

namespace fs = std::filesystem;

namespace {

constexpr size_t kMostNamed = 10;

// Returns the names of the saved files as the user knows them, such as "C:\plan.dwg". Leaves out backups.
std::vector<std::string> savedFiles(const fs::path& home) {
    std::vector<std::string> names;
    std::error_code error;
    // A folder that was never made sets `error`, which just skips its loop.
    for (const char* const folder : {"drives", "documents"})
        for (fs::recursive_directory_iterator entry(home / folder, error), end; !error && entry != end;
             entry.increment(error)) {
            std::error_code ignored;
            if (!entry->is_regular_file(ignored) || entry->path().extension() == ".bak")
                continue;
            std::string name = entry->path().lexically_relative(home / folder).string();
            // Files in "documents" usually lack such a one-letter first folder and keep their
            // relative path.
            if (name.size() > 1 && name[1] == '/') {  // "c/plan.dwg"
                name[0] = static_cast<char>(std::toupper(name[0]));
                name.insert(1, ":");
                std::replace(name.begin(), name.end(), '/', '\\');
            }
            names.push_back(std::move(name));
        }
    // Directory order is unspecified; sorting makes the message repeatable.
    std::sort(names.begin(), names.end());
    return names;
}

std::string listed(const std::vector<std::string>& names) {
    std::string text;
    for (size_t i = 0; i < std::min(names.size(), kMostNamed); ++i)
        text += (i > 0 ? ", " : "") + names[i];
    // With 12 names, ten are listed, followed by "and 2 more".
    return names.size() > kMostNamed ? text + " and " + std::to_string(names.size() - kMostNamed) + " more" : text;
}

}  // namespace

// This chooses a path but creates nothing.
TemporaryHome::TemporaryHome() : m_folder(fs::temp_directory_path() / ("morvane-" + xoToUtf8(xoRandomHex(16)))) {}

TemporaryHome::~TemporaryHome() {
    const std::vector<std::string> files = savedFiles(m_folder);
    // Backups are not counted, so a folder with nothing else is deleted even after work at a
    // terminal.
    const bool isKept = !files.empty() && isatty(STDIN_FILENO);
    if (isKept)
        std::cout << "Saved in " << m_folder.string() << ": " << listed(files);
    else if (!files.empty())
        std::cout << "Saved in a temporary folder, which is deleted now: " << listed(files);
    // Ends the sentence that either branch above has begun.
    if (!files.empty())
        std::cout << ". To choose the folder, start the program with --home DIR." << std::endl;
    std::error_code ignored;  // a folder that remains does no harm
    if (!isKept)
        fs::remove_all(m_folder, ignored);
}

std::wstring TemporaryHome::path() const {
    return xoFromUtf8(m_folder.string());
}
