// The records of the dialogs that show balloons and make previews.
#pragma once

#include "host/db/ObjectId.h"
#include "util/dialogs/HostDialogs.h"

class XoDbDatabase;

class ZelUiShowInforBalloonParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiShowInforBalloonParams)
public:
    ZelRmCString texts[3];
};
class ZelUiShowInforBalloonParams2 : public XoApHostDialogParams {
    XO_CLASS(ZelUiShowInforBalloonParams2)
public:
    ZelRmCString texts[5];
};
// Derived from ZelUiShowInforBalloonParams2, so it also converts to that record, and its class
// must be registered after that parent.
class ZelUiShowInforBalloonParams2Ex : public ZelUiShowInforBalloonParams2 {
    XO_CLASS(ZelUiShowInforBalloonParams2Ex)
public:
    uint64_t value = 0;
};
class xodbMakeDrawingPreviewParams : public XoApHostDialogParams {
    XO_CLASS(xodbMakeDrawingPreviewParams)
public:
    XoDbDatabase* database = nullptr;
    bool flag = false;
};
// Inherits database and flag and adds only the block of the reference. It converts to the plain
// preview record as well, although each preview has its own dialog class.
class xodbMakeXrefDrawingPreviewParams : public xodbMakeDrawingPreviewParams {
    XO_CLASS(xodbMakeXrefDrawingPreviewParams)
public:
    XoDbObjectId xrefBlock;
};
