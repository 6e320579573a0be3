// The kinds of styles that the style browser handles, how it sorts them, and the commands that add objects with them.
#pragma once

#include <cstdint>
#include <string_view>

struct ZelDiAddTableRow {
    enum Flags : int32_t {
        kDoorOrWindow = 2,  // for doors and windows
        kNeverApplied = 4   // the command never applies the style to the object being created
    };

    const wchar_t* application;  // the application that stores the command's prompt defaults
    // The key of a style dictionary. For a part of the dictionary, ":" and a member or an index follow. For systems, it
    // begins with "SYSDEF:" and ends with ":" and a class.
    const wchar_t* contextKey;
    const wchar_t* addCommand;   // null if nothing can be added
    const wchar_t* promptKey;    // the key of the command's prompt defaults, and in content libraries
    const wchar_t* styleOption;  // the default that holds the style's name; null if there is none
    // The place in sorted lists: 0 architectural objects, 1 dimensions, zones, themes and schedules, 2 polygons and
    // masks, 3 to 8 building systems.
    int32_t order;
    int32_t flags;
};

class ZelDiAddTable {
public:
    static const ZelDiAddTableRow* find(std::wstring_view contextKey);  // case-sensitive; null if there is none
};
