// The product's objects can't be shown with values that they don't have yet, so previews with them are refused.
#pragma once

#include "host/ed/LivePreview.h"

class ZelLivePreviewReactor : public XoEdLivePreviewReactor {
public:
    Volo::ErrorStatus previewRequest(XoEdLivePreviewContext* context, void* argument) override;
};
