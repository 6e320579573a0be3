// The kinds of styles that the style browser can place, add and sort, and the commands that add objects with them.
#pragma once

#include <cstdint>
#include <string_view>

struct ZelDiAddTableRow {
    enum Flags : int32_t {
        kDoorOrWindow = 2,  // no effect
        kNeverApplied = 4   // the command never gives the style to the object that is being made
    };

    const wchar_t* application;  // whose prompt defaults the command uses
    // The key of a style dictionary; with ":" and a member or an index behind it for a part of the dictionary; with
    // "SYSDEF:" before it and ":" and a class behind it for systems.
    const wchar_t* contextKey;
    const wchar_t* addCommand;   // null where nothing can be added
    const wchar_t* promptKey;    // of the command's prompt defaults; also the key in content libraries
    const wchar_t* styleOption;  // which of these defaults holds the style's name; null without one
    // 0 architectural objects, 1 dimensions, zones, themes and schedules, 2 polygons and masks, 3 to 8 building systems
    int32_t order;
    int32_t flags;
};

class ZelDiAddTable {
public:
    static const ZelDiAddTableRow* find(std::wstring_view contextKey);  // with case; null without one
};
