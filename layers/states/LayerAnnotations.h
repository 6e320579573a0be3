// A layer can record the standard that its name follows, and a description that overrides the composed one. Both are
// kept as extended data of the application "XoZelLayerStandard".
//
// Without a list, every call loads the standards of the database, or of the working one for null. Pass a list when
// working on many layers.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

class XoDbDatabase;
class XoDbLayerTableRecord;
class XoZelUkLayerStandardsList;

// Returns KeyNotFound if the layer records no standard. The name is empty if the list no longer has that standard.
Volo::ErrorStatus getLayerStandardName(XoDbDatabase* database, const XoDbLayerTableRecord& layer,
                                       ZelRmCString& standardName, const XoZelUkLayerStandardsList* list);
// The description is empty if the layer has no override.
Volo::ErrorStatus getLayerDescriptionXData(const XoDbLayerTableRecord& layer, ZelRmCString& description);

// Finds the first standard that the layer name fits. The result is empty if there is none.
Volo::ErrorStatus findLayerStandardForName(XoDbDatabase* database, const ZelRmCString& layerName,
                                           ZelRmCString& standardName, const XoZelUkLayerStandardsList* list);
// A name that does not fit the standard is its own description.
Volo::ErrorStatus composeLayerDescription(XoDbDatabase* database, const ZelRmCString& layerName,
                                          const ZelRmCString& standardName, ZelRmCString& description,
                                          const XoZelUkLayerStandardsList* list);

// These two take a layer that is open in either mode. A null description removes the override, and so does the composed
// one unless the standard changes. Nothing is written if the layer already records the same.
Volo::ErrorStatus setLayerStandardXData(XoDbLayerTableRecord* layer, const ZelRmCString& standardName,
                                        const wchar_t* description, const XoZelUkLayerStandardsList* list);
Volo::ErrorStatus clearLayerStandardXData(XoDbLayerTableRecord* layer);
