// The options that both exporters share.
#pragma once

#include "host/db/Database.h"
#include "system/text/Text.h"

namespace ZelExport {

// The values of activeExplodeType.
enum ExplodeType : uint32_t { kIdle = 0, kExportingCopy = 2, kExplodingInPlace = 3 };
enum Space : int32_t { kNoDatabase = -1, kModelWithTiles = 0, kPaperSpace = 1, kModelThroughViewport = 2 };
enum BindType : int32_t { kBind = 0, kInsert = 1 };
enum class FileKind { Dxf, Dwg };

struct Options {
    int32_t floatingViewports = 0;  // 1 if each viewport of every layout gets a separate block
    bool bindXrefs = true;
    int32_t bindType = kBind;
    bool notMaintain = true;  // each object becomes one block reference
    bool maintain = false;
    bool shortNames = false;
    int32_t nameLength = 31;  // of short names
    bool verbose = true;
    bool hasResolvedXrefs = false;
    int32_t space = kModelWithTiles;
    bool commandLine = false;  // no dialogs
    // Set by prepareViewportBlocks: the kinds of viewports for which it has made blocks.
    bool modelSpace = false, allLayouts = false, paperSpace = false, currentViewportOnly = false;
    ZelRmCString prefix{}, suffix{};
};

constexpr int kFileVersions[] = {21, 23, 25, 27, 29, 31, 33};  // that the user can choose, from the oldest

int32_t spaceMode(const XoDbDatabase* database);
// Derives the options that depend on the drawing, the target version and the saved choice of Maintain.
void setUpOptions(Options& options, XoDbDatabase& database, int version);

}  // namespace ZelExport
