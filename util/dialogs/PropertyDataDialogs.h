// The records of the dialogs that show and edit property data.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "util/dialogs/HostDialogs.h"

class ZelObjectContainer;
class ZelStrObjIdList;
class ZelUiPromptScheduleTagCreate;

class ZelUiWshtEditScheduleDataParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiWshtEditScheduleDataParams)
public:
    explicit ZelUiWshtEditScheduleDataParams(int32_t mode) : mode(mode) {}
    int32_t mode;
};
class ZelUiWshtEditScheduleDataContainerParams : public ZelUiWshtEditScheduleDataParams {
    XO_CLASS(ZelUiWshtEditScheduleDataContainerParams)
public:
    explicit ZelUiWshtEditScheduleDataContainerParams(int32_t mode);
    std::shared_ptr<ZelObjectContainer> objects;
};
class ZelUiWshtEditScheduleDataArrayParams : public ZelUiWshtEditScheduleDataParams {
    XO_CLASS(ZelUiWshtEditScheduleDataArrayParams)
public:
    explicit ZelUiWshtEditScheduleDataArrayParams(int32_t mode) : ZelUiWshtEditScheduleDataParams(mode) {}
    XoDbObjectIdArray ids;
};
class ZelUiWshtEditScheduleDataContainerParams2 : public ZelUiWshtEditScheduleDataContainerParams {
    XO_CLASS(ZelUiWshtEditScheduleDataContainerParams2)
public:
    explicit ZelUiWshtEditScheduleDataContainerParams2(int32_t mode) : ZelUiWshtEditScheduleDataContainerParams(mode) {}
    bool firstFlag = false, secondFlag = false, thirdFlag = false;
    uint64_t tagValue = 0;
};
class ZelUiDlgScheduleRenumberParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgScheduleRenumberParams)
public:
    explicit ZelUiDlgScheduleRenumberParams(const ZelStrObjIdList* candidates) : candidates(candidates) {}
    const ZelStrObjIdList* candidates;
    XoDbObjectId definition;                                                    // out
    int32_t propertyId = 0, startNumber = 0, increment = 0, attachMissing = 0;  // out
};
class ZelUiDlgPropertyDataExtParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgPropertyDataExtParams)
public:
    ZelUiDlgPropertyDataExtParams(XoDbObjectId object, const XoDbObjectIdArray& path) : object(object), path(path) {}
    XoDbObjectId object;
    XoDbObjectIdArray path;  // of references through which it was picked
};
class ZelUiWshtTagWizardParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiWshtTagWizardParams)
public:
    explicit ZelUiWshtTagWizardParams(const ZelRmCString& caption) : caption(caption) {}
    ZelRmCString caption;
    ZelRmCString name;        // out
    XoDbObjectId definition;  // out; null: make no tag
    XoGePoint3d point;        // out
    uint64_t reserved = 0;
};
class ZelToolScheduleTagGetValueParams : public XoApHostDialogParams {
    XO_CLASS(ZelToolScheduleTagGetValueParams)
public:
    explicit ZelToolScheduleTagGetValueParams(ZelUiPromptScheduleTagCreate* prompt) : prompt(prompt) {}
    ZelUiPromptScheduleTagCreate* prompt;
};
