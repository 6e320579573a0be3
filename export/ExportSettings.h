#pragma once

#include "host/db/OpenObject.h"
#include "system/text/Text.h"

// The user's last choices for the export to a plain drawing. They are stored in the profile section "Export".
struct ZelExportSettings {
    bool bindXrefs = true;
    bool bindsAsInsert = false;
    bool maintain = false;
    int version = XoDb::kCurrentVersion;
    ZelRmCString prefix = L"VOLO-";
    ZelRmCString suffix{};

    static ZelExportSettings load();  // the defaults while the base application is not running
    void save() const;
};

// The path name of the blocks that an export makes.
inline constexpr wchar_t kZelExportPathName[] = L"ZelExport";
