// The creation jigs of masks.
#pragma once

#include "base/blocks/MaskBlockRef.h"
#include "blocks/create/PromptGenericBlockCreate.h"

class ZelUiPromptMaskCreate : public ZelUiPromptGenericBlockCreateEx<ZelDbMaskBlockRef, IZelMaskBlockRef> {
public:
    ZelUiPromptMaskCreate();
};

// First asks for a node host. Each mask is then anchored to the node at which it is placed.
class ZelUiPromptGenericBlockAnchorCreateEx : public ZelUiPromptMaskCreate {
private:
    void doDrag() override;
    void onCommitted(XoDbObjectId copy) override;

    bool askForHost();  // false after a cancel
    void anchor(ZelDbBlockRef& mask, const XoGePoint3d& point) const;

    XoDbObjectId m_nodeHostId;  // null if the user pressed Enter: the masks then get no anchors
};
