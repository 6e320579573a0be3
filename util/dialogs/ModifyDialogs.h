// The records of the dialogs that change the selected objects.
#pragma once

#include "host/db/ObjectId.h"
#include "util/dialogs/HostDialogs.h"

class XoDbObject;

class ZelUiPromptPolygonModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptPolygonModifyParams)
public:
    XoDbObjectIdArray ids;
    uint64_t reserved = 0;
};
class ZelUiPromptLayoutGrid2dModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptLayoutGrid2dModifyParams)
public:
    XoDbObjectIdArray ids;
    uint64_t reserved = 0;
};
class ZelUiPromptLayoutGrid3dModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptLayoutGrid3dModifyParams)
public:
    XoDbObjectIdArray ids;
    uint64_t reserved = 0;
};
class ZelUiPromptElevationLabelModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptElevationLabelModifyParams)
public:
    XoDbObjectIdArray ids;
    bool useDialog = false;  // otherwise the values are asked for on the command line
};
class ZelUiPromptGenericBlockModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptGenericBlockModifyParams)
public:
    XoDbObjectIdArray ids;
    int32_t blockKind = 0;  // 1 multi-view blocks, 0 masks
    int32_t reserved = 0;
};
class ZelUiCmdLayoutCurveSetLayoutCurveParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiCmdLayoutCurveSetLayoutCurveParams)
public:
    XoDbObject* layoutCurve = nullptr;
    // In and out: only questions whose flag is set are asked.
    bool askLayoutMode = true, askSpacing = true, askStartOffset = true, askEndOffset = true, askNodeCount = true;
};
