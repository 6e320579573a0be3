#pragma once

#include "base/display/StreamXoGi.h"

inline constexpr const wchar_t* kZelConstructionLayerKey = L"XLINE";

// Draws a monitor's preview in the working drawing.
class ZelPreviewStream : public ZelStreamXoGi {
public:
    explicit ZelPreviewStream(XoGiCommonDraw* context);

    // Draws on the layer of construction lines from now on. Returns false if the drawing does not have that layer yet:
    // a preview never creates it.
    bool useConstructionLayer();
};
