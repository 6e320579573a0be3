#pragma once

#include "export/pass/Pass.h"

class XoDbBlockReference;

namespace ZelExport {

// Explodes every space once for each of its viewports. A reference to a block with product objects, at any depth, is
// replaced by one to a copy of the block that holds their pieces; the old block is purged if nothing else needs it.
// Blocks that remain are exploded in place. External references are left alone.
Volo::ErrorStatus explodeBlockReferences(Pass& pass);

// Returns "<name>_<number>" with a number that makes it free, or "*U" for unnamed blocks and if there is none.
std::wstring uniqueBlockName(Pass& pass, const std::wstring& name);
// Gives `to`, which is open for write, the clip of `from`. Ok if there is none.
Volo::ErrorStatus copyClip(const XoDbBlockReference* from, XoDbBlockReference* to);

}  // namespace ZelExport
