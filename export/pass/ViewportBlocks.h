// A plain drawing cannot show one object differently in each viewport. So each viewport gets a block for what it shows
// and a layer of the same name, which is frozen in all other viewports. BlockReferences.cpp adds more blocks on that
// layer if other entities lie between the objects in the draw order.
#pragma once

#include "export/pass/Pass.h"

namespace ZelExport {

// The options that only the older exporter uses. The present one numbers a name that is taken, except for blocks of an
// earlier export to which it has nothing to add.
struct ViewportBlockRules {
    bool modelSpaceToo = false;    // The Model tab gets a block as well.
    bool namesAsFormatted = true;  // Otherwise a name that a layer or a block has already is numbered.
};

// Fills the two lists of the pass. A layer that cannot be made is replaced by layer "0"; a block that cannot be made
// is a failure.
Volo::ErrorStatus prepareViewportBlocks(Pass& pass, const ViewportBlockRules& rules = {});

XoDbObjectIdArray collectLayoutBlocks(const XoDbDatabase& database, bool withModelSpace);
// Appends the first viewport of each paper layout to `overall` and the others to `floating`.
Volo::ErrorStatus collectLayoutViewports(XoDbObjectIdArray& overall, XoDbObjectIdArray& floating,
                                         const XoDbDatabase& database);

// Returns the viewports for which a space is exploded. A space that the pass has none for is exploded in place, as the
// current view shows it.
std::vector<ViewportBlock> viewportsOfSpace(const Pass& pass, XoDbObjectId space);
// Shows the viewport's block in `owner`, unless an earlier export did so already or the viewport has no block. The new
// reference gets the place of the first original in the draw order.
Volo::ErrorStatus insertViewportBlock(Pass& pass, const ViewportBlock& viewport, XoDbObjectId owner,
                                      const XoDbObjectIdArray& originals = {});

Volo::ErrorStatus createExportBlock(const std::wstring& name, XoDbObjectId& id, XoDbDatabase& database);
Volo::ErrorStatus getOrCreateBlock(const std::wstring& name, XoDbObjectId& id, XoDbDatabase& database);

}  // namespace ZelExport
