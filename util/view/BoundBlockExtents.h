#pragma once

#include "host/ge/Extents.h"

// Grows the box by the eight corners of the block, and returns the box.
inline XoDbExtents& addBoundBlockToExtents(XoDbExtents& box, const XoGeBoundBlock3d& block) {
    box.addExt(block.extents());
    return box;
}
