// What the application needs of layer standards and layer keys. The subsystem defines these functions.
#pragma once

#include <memory>

#include "system/text/Arrays.h"
#include "system/text/Text.h"

class XoDbDatabase;
class XoZelUkLayerStandardsList;

// Reads the standards that the drawing holds.
std::shared_ptr<XoZelUkLayerStandardsList> newLayerStandards(XoDbDatabase* db);

void reloadLayerStandardsList(XoZelUkLayerStandardsList& standards);

// Appends, in order, the fields of the style's layer names that can be overridden. There are none without a layer
// standard.
void layerNameFields(XoDbDatabase* db, const ZelRmCString& layerKeyStyle, ZelRmCStringArray& fields);

void setLayerKeyCallbacks();
void clearLayerKeyCallbacks();
