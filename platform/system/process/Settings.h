// What the person who runs the program settles for the host itself: a few lines in "settings.txt" of the home folder.
//
//   drive C /srv/plans       real folder behind "C:\"; without a line it is "<home>/drives/c"
//   opener  xdg-open         program that opens documents and web pages for the user; none: nothing opens
//   dpi     1.5              scale of the display
//   wuvik   yes              what the host platform's process query of that name answers
//
// Folders here are real ones, with slashes.
#pragma once

#include <map>
#include <string>

struct XoSettings {
    std::string home;                       // a folder of its own in the temporary folder until somebody names one
    std::string resources;                  // the folder "resources" beside the program
    std::map<wchar_t, std::string> drives;  // by upper-case letter
    std::string opener;
    double dpiScale = 1.0;
    bool isWuvik = false;
};

XoSettings& xoSettings();

// Settles on a home folder, made when it is missing, and reads its settings. Answers what is wrong in them, a line for
// each, or that the folder can't be made; empty when all is well.
std::wstring xoUseHome(const std::string& folder);
