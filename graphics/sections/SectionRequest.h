// The request record that every step of generating a section reads and writes.
#pragma once

#include "util/dialogs/GraphicsDialogs.h"

namespace ZelSectionMode {
enum : int32_t { kNew = 0, kReplace = 1 };
}
namespace ZelSectionKind {
enum : int32_t { k3d = 0, k2d = 1 };
}

// Fills the record from the result to replace, or for a new one if `resultId` is null, and then from the source. The
// result's source replaces `sourceId`. If the result can't be opened the record stays unfilled.
void fillGenerateSectionParams(ZelUiDlgGenerateSectionParams& request, XoDbObjectId& sourceId, XoDbObjectId resultId);

// Returns the source followed by the results that were made from it.
XoDbObjectIdArray sectionSourceObjects(XoDbObjectId sourceId);
