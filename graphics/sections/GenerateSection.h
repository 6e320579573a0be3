// Generates sections and elevations from a section source, for the modules that own the commands.
#pragma once

#include "base/sections/SectionItem.h"
#include "graphics/sections/SectionRequest.h"
#include "host/ge/PlanarEdge.h"

// Makes a new result, or regenerates `resultId` if that is not null; `sourceId` is then taken from it. The layer keys
// and the title may be null. With `commandLine` the user is asked first (see ZelGenerateSectionPrompter).
void generateSection(XoDbObjectId& sourceId, XoDbObjectId resultId, XoRxClass* class3d, const wchar_t* layerKey3d,
                     const wchar_t* layerKey2d, bool dialog, const wchar_t* progressTitle, bool commandLine);
// Regenerates a 2D result for an update that the user has not asked for. If the source shows nothing at the moment, the
// result stays as it is.
void refreshSection2dResult(XoDbObjectId resultId);

// Makes a new 2D result at the origin without asking anything. `resultId` and `extents`, which lie in the result's own
// plane, are only written if there is one.
void generateElevation(XoDbObjectId sourceId, const XoDbObjectIdArray& objects, XoDbObjectId displaySetId,
                       XoDbObjectId styleId, XoDbObjectId& resultId, XoGeBox2d& extents, bool& wasCancelled,
                       const wchar_t* progressTitle);

// --- The steps; a progress window may always be null ---

struct ZelSectionCollection {
    bool is2d = true;
    ZelSectionItems items{};
    int zoneCount = 0;
    ZelSectionSurfaces surfaces{};
    XoGeMatrix3d surfaceTransform{};
};

// Stores the request's objects and display set in the source and lets it collect. Returns whether there are items. If
// the source shows nothing, the 2D result that was to be replaced is erased; after a failure or a cancel it stays.
bool collectSectionItems(const ZelUiDlgGenerateSectionParams& request, XoDbObjectId sourceId,
                         ZelSectionCollection& collection, ZelUiProgressWindow* window);
void sectionProgressCallback(int position, bool* isCancelled, ZelUiProgressWindow* window);

// The new result is moved so that the source's location lands on the insertion point. A null class means
// ZelDbSection3dResult; any other must derive from it.
Volo::ErrorStatus createSection3dResult(ZelSectionItems items, XoDbObjectId sourceId, XoRxClass* resultClass,
                                        const wchar_t* layerKey, const XoGePoint3d& insertionPoint);
Volo::ErrorStatus replaceSection3dResult(ZelSectionItems items, XoDbObjectId sourceId,
                                         XoDbObjectId resultId);  // in its place
void deleteSectionItems(ZelSectionItems& items);
