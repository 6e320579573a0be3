// The records of the dialogs that set up sections, materials and sketches, and show progress.
#pragma once

#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "util/dialogs/HostDialogs.h"

class XoDbObject;
class ZelDbSurfaceHatchOverride;
class ZelStrObjIdList;

// A progress display, supplied by the module that implements the dialog.
class ZelUiProgressWindow {
public:
    virtual ~ZelUiProgressWindow() = default;
    virtual void setTitle(const wchar_t* text) = 0;
    virtual void setMessage(const wchar_t* text) = 0;
    virtual void setPosition(int position, int = 0) = 0;
    virtual void setRange(int upper) = 0;
    virtual int cancelRequested() = 0;
    virtual void finish(bool afterCancel) = 0;
    virtual bool wasCancelled() = 0;
    virtual void close() = 0;
    virtual void begin(int = 0) = 0;
};
class ZelUiDlgProgressCancelParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgProgressCancelParams)
public:
    ZelUiDlgProgressCancelParams() = default;
    ZelUiDlgProgressCancelParams(const ZelUiDlgProgressCancelParams&) = delete;
    ZelUiDlgProgressCancelParams& operator=(const ZelUiDlgProgressCancelParams&) = delete;
    ~ZelUiDlgProgressCancelParams() override;
    ZelUiProgressWindow* progress = nullptr;  // out; null if there is no display
    bool ownsProgress = false;                // deletes the display with the record
};
class ZelUiDlgGenerateSectionParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgGenerateSectionParams)
public:
    ZelUiDlgGenerateSectionParams(bool dialog, bool commandLine) : dialog(dialog), commandLine(commandLine) {}
    bool dialog, commandLine;
    bool filled = false;
    int32_t mode = 1;  // 0 creates a new result, 1 replaces resultId
    XoDbObjectId resultId;
    int32_t kind = 1;  // 1 two-dimensional, 0 three-dimensional
    XoGePoint3d insertionPoint;
    XoDbObjectId styleId;
    bool resultHasEdits = false;
    XoDbObjectIdArray includedObjects;
    XoDbObjectId displaySetId;
    XoDbObjectIdArray sourceObjects;
    XoDbObjectId copyStyleId;
    XoDbObjectIdArray excludedObjects;
};
class ZelUiDlgHatchOverrideEditParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgHatchOverrideEditParams)
public:
    ZelDbSurfaceHatchOverride* hatchOverride = nullptr;  // edited in place
};
class ZelDbMassElemParams : public XoApHostDialogParams {
    XO_CLASS(ZelDbMassElemParams)
public:
    XoRxClass* massElementClass = nullptr;  // out; null if there is none
};
class ZelUiDlgNapkinSketchParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgNapkinSketchParams)
public:
    const ZelStrObjIdList* blocks = nullptr;
    double scale = 0;         // out
    int32_t strokeCount = 0;  // out
    int32_t flag = 0;         // out
    ZelRmCString blockName;   // out
};
class ZelDisplayTabNotificationManagerParams : public XoApHostDialogParams {
    XO_CLASS(ZelDisplayTabNotificationManagerParams)
public:
    XoDbObject* object = nullptr;
    ZelRmCString text;  // out: names the first level of the object's display control
};
