// Layers of the product's objects by layer key. Tools keep such a key as one text, together with what the name of the
// layer shall say otherwise: "WALL:A,,New".
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Arrays.h"
#include "system/text/Text.h"

class XoDbEntity;

namespace Zelu {

// Overrides are appended, empty ones too. Without ":" there are none; an empty text changes nothing.
void parseLayerKeySpec(const ZelRmCString& spec, ZelRmCString& key, ZelRmCStringArray& overrides);

// Puts the entity, open for write, on the layer of the key. Overrides are values for the fields of the layer's name, in
// their order. They only count when the named style is the drawing's and has as many fields, and a field that the style
// overrides itself stays so. Without a key, but with overrides, a product entity gets the layer of its own key.
void setEntityLayer(XoDbEntity* entity, const ZelRmCString& layerKeyStyle, const ZelRmCString& key,
                    const ZelRmCStringArray& overrides);
void setEntityLayer(XoDbObjectId entity, const ZelRmCString& layerKeyStyle, const ZelRmCString& key,
                    const ZelRmCStringArray& overrides);

}  // namespace Zelu
