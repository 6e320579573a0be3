// The settings of the visual compare. They hold for the whole process, not for one document.
#pragma once

#include "host/ge/Tolerance.h"
#include "host/gi/Color.h"

namespace ZelVisualCompare {

// From the variables "ZELVCOMPAREOLDCOLOR" and so on, as "red,green,blue". Missing components keep their defaults.
XoCmColor oldColor();
XoCmColor newColor();
XoCmColor unchangedColor();

bool ignoreText();   // "ZELVCOMPAREIGNORETEXT"
bool ignoreHatch();  // "ZELVCOMPAREIGNOREHATCH"

// "ZELVCOMPARETOLERANCE", from a cache that the editor reactor keeps up to date.
double tolerance(bool refresh = false);
// Whether trees match curves within that tolerance. Off at first.
bool useCompareTolerance();
void setUseCompareTolerance(bool on);
XoGeTol matchTolerance(bool withCompareTolerance);  // Never finer than the global tolerance.

// Whether snapshots keep their curves in a tree instead of their map. On at first.
bool treeMode();
void setTreeMode(bool on);

// Whether the other drawing is opened as a document instead of being read into memory. Off at first.
bool openDocumentsMode();
void setOpenDocumentsMode(bool on);
int askOpenDocumentsMode();  // Returns a PromptResult.

// Returns the user's preference for merging colinear lines, and stores it in bit 0 of a snapshot's options.
bool readMergeOption(uint8_t& options);

}  // namespace ZelVisualCompare
