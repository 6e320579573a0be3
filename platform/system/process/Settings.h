// The user's settings for the host itself. They are read from the file "settings.txt" in the home folder:
//
//   drive C /srv/plans       the real folder for "C:\"; by default "<home>/drives/c"
//   opener  xdg-open         the program that opens documents and web pages; without it, none are opened
//   dpi     1.5              the scale of the display
//   wuvik   yes              the value that PAL::Process::isWuvik returns
//
// Folders are real ones, with slashes.
#pragma once

#include <map>
#include <string>

struct XoSettings {
    std::string home;       // until xoUseHome is called, a folder for this process in the temporary folder
    std::string resources;  // by default the folder "resources" beside the program
    std::map<wchar_t, std::string> drives;  // by upper-case letter
    std::string opener;
    double dpiScale = 1.0;
    bool isWuvik = false;
};

XoSettings& xoSettings();

// Sets the home folder, creates it if it is missing, and reads its settings. Returns a line of text for each problem;
// empty if there is none.
std::wstring xoUseHome(const std::string& folder);
