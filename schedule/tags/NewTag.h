// The data of a new tag, and the two steps of making one: `build` it, place it, and then `append` it to the drawing.
#pragma once

#include <memory>

#include "base/properties/TagSettings.h"

class XoDbEntity;
class ZelDbMvBlockRef;

// How new tags and leaders get their layer.
struct ZelTagLayer {
    ZelRmCString key = {};
    // The rest counts only in runs from a tool or from an existing tag.
    bool runByTool = false;
    ZelRmCString standard = {};
    ZelRmCStringArray overrides = {};
    XoDbObjectId id = {};  // takes precedence over the key

    void applyTo(XoDbEntity& entity) const;  // an entity that names its drawing; a layer that fails is not reported
};

struct ZelNewTag {
    XoDbObjectId definition = {};
    ZelTagSettings settings = {};  // their scale is that of the tag
    double unitFactor = 1;
    ZelTagLayer layer = {};
    XoDbObjectId source = {};  // an existing tag, which the new one resembles in its annotation scales and texts

    // Builds the tag at the origin of the UCS and along its axes. Returns null without a usable definition.
    std::unique_ptr<ZelDbMvBlockRef> build() const;
    // Appends it to the current space. Returns null on failure.
    XoDbObjectId append(std::unique_ptr<ZelDbMvBlockRef> tag) const;
};

void copyAnnotationScales(XoDbObjectId source, XoDbEntity& entity);
