// Puts objects on layers by layer key. Tools store a key and the overrides for fields of the layer's name as one text,
// such as "WALL:A,,New".
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Arrays.h"
#include "system/text/Text.h"

class XoDbEntity;

namespace Zelu {

// Splits such a text and appends the overrides, including empty ones. An empty text changes nothing.
void parseLayerKeySpec(const ZelRmCString& spec, ZelRmCString& key, ZelRmCStringArray& overrides);

// Puts an entity that is open for write on the layer of the key. `overrides` are values for the fields of the layer's
// name, in order. They are ignored unless `layerKeyStyle` is the drawing's current style and has the same number of
// fields; fields that the style itself overrides keep the style's values. With overrides but an empty key, a product
// entity uses its own layer key.
void setEntityLayer(XoDbEntity* entity, const ZelRmCString& layerKeyStyle, const ZelRmCString& key,
                    const ZelRmCStringArray& overrides);
void setEntityLayer(XoDbObjectId entity, const ZelRmCString& layerKeyStyle, const ZelRmCString& key,
                    const ZelRmCStringArray& overrides);

}  // namespace Zelu
