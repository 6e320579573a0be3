// Makes the ids of section items, which may have been cut from an external reference, valid in a target drawing.
#pragma once

#include "base/sections/SectionItem.h"

// Each rule takes a cache of two parallel arrays, to which it appends the pairs that it has mapped. A null id, or one
// that can't be mapped, becomes the default material, the current layer or the continuous linetype; such a plot style
// stays as it is.
void fixItemMaterial(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                     XoDbObjectIdArray& targetIds);
void fixItemLayer(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                  XoDbObjectIdArray& targetIds);
void fixItemLinetype(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                     XoDbObjectIdArray& targetIds);
void fixItemPlotStyle(XoDbDatabase* target, ZelSectionItem& item, XoDbObjectIdArray& sourceIds,
                      XoDbObjectIdArray& targetIds);
void fixItemsForDatabase(XoDbDatabase* target, ZelSectionItems& items);  // does nothing for a null drawing

// Finds the material of the same name in the target, and copies it there if it is missing.
bool mapMaterialToDatabase(XoDbDatabase* target, XoDbObjectId material, XoDbObjectId& mapped);
