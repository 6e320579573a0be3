// The steps that turn collected section items into a 2D result: make the stream, draw the items into it, sort what is
// left into the style's components, store it, and release the stream.
#pragma once

#include "base/sections/Section2dResult.h"
#include "graphics/hiddenlines/Stream2dSection.h"
#include "host/ge/PlanarEdge.h"

class ZelDbSection2dStyle;
class ZelUiDlgGenerateSectionParams;

// Returns null if the source can't be opened or has no cutting plane. The stream's camera lies `offset` below the
// source's first vertex.
std::unique_ptr<ZelStream2dSection> createSectionStream(XoDbObjectId sourceId, XoGeVector3d& offset,
                                                        const ZelSectionItems& items,
                                                        const std::vector<XoCmColor>& hiddenLineColors,
                                                        bool showHidden);

// Consumes the items. The window and the surfaces may be null. Returns false if nothing shows or the user cancelled.
bool drawSectionItems(ZelStream2dSection& stream, ZelSectionItems items, ZelUiProgressWindow* window,
                      const ZelSectionSurfaces* surfaces, const XoGeMatrix3d& surfaceTransform,
                      XoDbObjectId displaySetId, bool keepObjectProperties);

// Sets the line's component and kind, and for a custom component its number. Returns false if the line is dropped.
bool classifySectionSegment(const ZelDbSection2dStyle& style, const ZelHlrAttributes& attributes, bool isHidden,
                            bool materialShowsHidden, ZelSectionLine& line);

struct ZelSection2dBuild {
    XoDbObjectId sourceId{};
    const wchar_t* layerKey = nullptr;  // of a new result
    double offsetLength = 0;
    ZelSectionSurfaces surfaces{};
    int zoneCount = 0;
    bool keepsLastPicture = false;  // leaves a result as it is if nothing is drawn
};

// Makes a new result or replaces one, as the request says. Edits that don't find their line again stay in a copy.
// `resultId` is only written for a new result; `extents` also cover the lines that the style drops.
Volo::ErrorStatus buildSection2dResult(const ZelStream2dSection& stream, const ZelUiDlgGenerateSectionParams& request,
                                       ZelSection2dBuild build, XoDbObjectId& resultId, XoGeBox2d& extents);

void releaseSectionStream(ZelStream2dSection& stream);
