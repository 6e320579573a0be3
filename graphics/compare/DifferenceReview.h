// Called only by other modules.
// Lets the user walk through the result of ZelVisualFile::compare entity by entity and build a merged snapshot.
#pragma once

#include "graphics/compare/VisualFile.h"

namespace ZelVisualCompare {

// Starts `merged` as a copy of the baseline and asks about each entity that differs. If the user cancels, it returns
// false and leaves `merged` without records.
bool reviewDifferences(const ZelVisualFile& baseline, const ZelVisualFile& result, ZelVisualFile& merged);

// A null handle means that the entity has no difference on that side. Returns false if the user cancels.
bool reviewDifference(ZelVisualFile& merged, const ZelVisualFile& result, XoDbHandle inBaseline, XoDbHandle inValidate);
// Zooms to the difference and draws it until the next redraw: the baseline's curves cyan, the others yellow.
void showDifference(const ZelVisualFile& result, XoDbHandle inBaseline, XoDbHandle inValidate);

// Shows the box enlarged by `factor`: immediately, or with `sendAsText` after the running command. Ignores an empty
// box.
void zoomToExtents(const XoDbExtents& box, double factor, bool sendAsText);

}  // namespace ZelVisualCompare
