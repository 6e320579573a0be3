// The home folder of a run without --home. Drives such as C: are folders in it, so it can hold files that the user has
// saved.
#pragma once

#include <filesystem>
#include <string>

class TemporaryHome {
public:
    TemporaryHome();
    // Deletes the folder and prints which saved files are gone with it. Keeps them if the user has worked at a
    // terminal, since no script can make them again. Call this after the session has ended.
    ~TemporaryHome();
    TemporaryHome(const TemporaryHome&) = delete;
    TemporaryHome& operator=(const TemporaryHome&) = delete;

    std::wstring path() const;

private:
    std::filesystem::path m_folder;
};
