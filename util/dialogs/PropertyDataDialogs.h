// The records of the dialogs that show and edit property data.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "util/dialogs/HostDialogs.h"

class ZelObjectContainer;
class ZelStrObjIdList;
class ZelUiPromptScheduleTagCreate;
class ZelXrefWriteLockSet;

// Carries no objects itself. The derived records add them, either as a shared container or as an
// array of ids, and pass the mode up unchanged.
class ZelUiWshtEditScheduleDataParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiWshtEditScheduleDataParams)
public:
    enum Mode : int32_t { kPicked = 0, kReferenced = 6 };
    explicit ZelUiWshtEditScheduleDataParams(int32_t mode) : mode(mode) {}
    // A plain int32_t rather than Mode, so other values than the two named ones are accepted here
    // without a check.
    int32_t mode;
    bool isForTags = false;
};
class ZelUiWshtEditScheduleDataContainerParams : public ZelUiWshtEditScheduleDataParams {
    XO_CLASS(ZelUiWshtEditScheduleDataContainerParams)
public:
    explicit ZelUiWshtEditScheduleDataContainerParams(int32_t mode);
    // Shared ownership keeps the container alive as long as this record or another holder refers
    // to it.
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
    ZelXrefWriteLockSet* xrefLocks = nullptr;  // belongs to the running command, which saves the references
};
class ZelUiDlgScheduleRenumberParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgScheduleRenumberParams)
public:
    explicit ZelUiDlgScheduleRenumberParams(const ZelStrObjIdList* candidates) : candidates(candidates) {}
    // Only the pointer is stored, so the list must outlive the record and its showDialog call.
    const ZelStrObjIdList* candidates;
    XoDbObjectId definition;                                                    // out
    // All four start at 0, including the increment, so read them only after showDialog has
    // returned Ok.
    int32_t propertyId = 0, startNumber = 0, increment = 0, attachMissing = 0;  // out
};
class ZelUiDlgPropertyDataExtParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgPropertyDataExtParams)
public:
    ZelUiDlgPropertyDataExtParams(XoDbObjectId object, const XoDbObjectIdArray& path) : object(object), path(path) {}
    XoDbObjectId object;
    // A copy, unlike the candidates of the renumbering record, so the caller's array may change or
    // go away after construction.
    XoDbObjectIdArray path;  // the references through which the object was picked
};
class ZelUiWshtTagWizardParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiWshtTagWizardParams)
public:
    explicit ZelUiWshtTagWizardParams(const ZelRmCString& proposedName) : proposedName(proposedName) {}
    // Input only. The chosen name comes back in a separate field, so the caller can still compare
    // it with the proposal.
    ZelRmCString proposedName;
    ZelRmCString name;     // out
    XoDbObjectId block;    // out; null if no tag is to be created
    XoGePoint3d point;     // out
    int32_t tagValue = 0;  // out; stored in the settings of the new tag
};
class ZelToolScheduleTagGetValueParams : public XoApHostDialogParams {
    XO_CLASS(ZelToolScheduleTagGetValueParams)
public:
    explicit ZelToolScheduleTagGetValueParams(ZelUiPromptScheduleTagCreate* prompt) : prompt(prompt) {}
    // Not copied either: the prompt must stay alive until showDialog returns.
    ZelUiPromptScheduleTagCreate* prompt;
};
