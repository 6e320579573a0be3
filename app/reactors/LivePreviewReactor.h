// Refuses live previews that involve the product's objects: these can't be drawn with values that are not set yet.
#pragma once

#include "host/ed/LivePreview.h"

class ZelLivePreviewReactor : public XoEdLivePreviewReactor {
public:
    Volo::ErrorStatus previewRequest(XoEdLivePreviewContext* context, void* argument) override;
};
