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
// Reloads only if the drawing's record has changed since, for example by an undo.
void reloadLayerStandardsListIfStale(XoZelUkLayerStandardsList& standards);

// Lists, in order, the fields of the style's layer names that can be overridden. There are none without a layer
// standard.
void layerNameFields(XoDbDatabase* db, const ZelRmCString& layerKeyStyle, ZelRmCStringArray& fields);

// Returns the value as it appears in that field of a layer name, that is, with its delimiter.
ZelRmCString layerNameFieldValue(XoDbDatabase* db, const ZelRmCString& layerKeyStyle, ZelRmCString field,
                                 ZelRmCString value);

// Registers the two layer key callbacks with the base library, or with `clear` removes them.
void setLayerKeyCallbacks(bool clear);
