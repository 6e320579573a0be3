#pragma once

#include "export/pass/Pass.h"

namespace ZelExport {

// Replaces each proxy entity by a reference to its picture, or to a box of its extents if the picture cannot be
// exploded. A proxy stays if it may not be erased or its replacement fails.
void explodeProxies(Pass& pass);
Volo::ErrorStatus explodeProxyEntity(XoDbObjectId proxy, XoDbObjectId& reference);

}  // namespace ZelExport
