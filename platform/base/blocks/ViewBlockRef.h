// What one multi-view block reference keeps for one block of its definition. It is held by value, so the clone of a
// reference shares nothing with the original.
#pragma once

#include <memory>
#include <vector>

#include "host/db/entities/Attribute.h"

// The value of a non-constant attribute definition, in the coordinates of the block.
struct ZelMvBlockAttribute {
    // Where the definition stood when the attribute was last updated. An update moves the attribute only if this
    // changed.
    struct DefinitionPlace {
        XoGePoint3d position, alignmentPoint;
        double rotation = 0;
    };

    std::unique_ptr<XoDbAttribute> text = std::make_unique<XoDbAttribute>();
    ZelRmCString prompt;
    DefinitionPlace definitionPlace;
};

// Which changes to an attribute an update takes back. Its text is always kept.
struct ZelAttributeUpdate {
    bool resetsStyleAndEffects = false;  // text style, height, width factor, slant, mirroring, colour and layer
    bool resetsWidth = false;            // of multi-line text
};

struct ZelViewBlockRef {
    // Rebuilds the attributes from the block's definitions. Those that have the tag of a present one keep its text.
    void updateAttributes(const ZelAttributeUpdate& update);
    void scaleSizes(double factor);

    void fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);

    XoDbObjectId blockId{};
    XoGeVector3d localOffset{};  // in the unscaled axes of the reference, so that it turns with the reference
    std::vector<ZelMvBlockAttribute> attributes{};
};
