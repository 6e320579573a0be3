// The dialogs and services that other modules carry out for this one, each with the record that is handed over:
//
//   ZelUiDlgSymbolNameParams record;
//   record.prompt = ...;
//   if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&record) == Volo::ErrorStatus::Ok)
//       use(record.newName);
//
// Fields marked "out" are the implementation's to fill. Pointers are not owned.
#pragma once

#include <memory>
#include <variant>

#include "host/ap/HostDialog.h"
#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "system/com/Com.h"
#include "system/text/Text.h"

// Forward declarations are enough here, as the records hold these types only through raw or shared
// pointers. Code that looks inside them has to include their own headers.
class XoDbDatabase;
class XoDbObject;
class ZelDbSurfaceHatchOverride;
class ZelDict;
class ZelObjectContainer;
class ZelStrObjIdList;
class ZelUiPromptScheduleTagCreate;

// --- Dialogs; the instance is made on first use and lives as long as the process uses this library ---
#define ZEL_HOST_DIALOG(Name)                                  \
    class XoApHostDialog##Name final : public XoApHostDialog { \
    public:                                                    \
        static XoApHostDialog##Name* instance();               \
    };
// The one list of dialogs. DIALOG is a macro parameter, so the caller decides what a row turns
// into, and the list can be expanded again for other code per dialog. The row ZelUiDlgSymbolName,
// for example, becomes the class XoApHostDialogZelUiDlgSymbolName below.
#define ZEL_HOST_DIALOGS(DIALOG)                   \
    DIALOG(ZelUiDlgGenericDefId)                   \
    DIALOG(ZelUiTaskDialog)                        \
    DIALOG(xodbMakeDrawingPreview)                 \
    DIALOG(xodbMakeXrefDrawingPreview)             \
    DIALOG(ZelUiDlgPropertySetDefDict)             \
    DIALOG(ZelUiDlgScheduleDataFormatDict)         \
    DIALOG(ZelUiWshtEditScheduleData)              \
    DIALOG(ZelUiDlgScheduleRenumber)               \
    DIALOG(ZelUiDlgPropertyDataExt)                \
    DIALOG(ZelUiWshtBrowsePropertyData)            \
    DIALOG(ZelUiWshtTagWizard)                     \
    DIALOG(ZelToolScheduleTagGetValue)             \
    DIALOG(ZelUiPromptPolygonModify)               \
    DIALOG(ZelUiDlgSymbolName)                     \
    DIALOG(ZelPolygonStyleEditor)                  \
    DIALOG(ZelUiPropertiesPalette)                 \
    DIALOG(ZelUiDlgMvBlockDefDict)                 \
    DIALOG(ZelUiPromptGenericBlockModify)          \
    DIALOG(ZelUiPromptElevationLabelModify)        \
    DIALOG(ZelUiDlgMaskBlockDefDict)               \
    DIALOG(ZelUiDlgSelectView)                     \
    DIALOG(ZelUiDlgProfileDefDict)                 \
    DIALOG(ZelUiPromptLayoutGrid2dModify)          \
    DIALOG(ZelUiPromptLayoutGrid3dModify)          \
    DIALOG(ZelUiCmdLayoutCurveSetLayoutCurve)      \
    DIALOG(ZelUiDlgProgressCancel)                 \
    DIALOG(ZelUiDlgGenerateSection)                \
    DIALOG(ZelUiDlgMaskBlockWSHT)                  \
    DIALOG(ZelUiDlgMaterialDefDict)                \
    DIALOG(ZelUiDlgHatchOverrideEdit)              \
    DIALOG(ZelDbMassElem)                          \
    DIALOG(ZelExtrudeLinework)                     \
    DIALOG(ZelUiDlgNapkinSketch)                   \
    DIALOG(ZelDisplayTabNotificationManager)       \
    DIALOG(ZelToolBaseApplyProperty)               \
    DIALOG(ZelUiCmdRedirectObsolete)               \
    DIALOG(ZelUiShowInforBalloon)                  \
    DIALOG(ZelToolUtilsIsToolActive)               \
    DIALOG(ZelToolBaseMethods)                     \
    DIALOG(ZelToolUtilsMacroReplace)               \
    DIALOG(ZelToolUtilsGetActiveToolSelectedScale) \
    DIALOG(ZelToolUtilsGetActiveToolScaleList)     \
    DIALOG(ZelIconBitmapLoadIcon)                  \
    DIALOG(ZelStreamBitmapFilledGetHandle)
// The classes inherit showDialog from a common base, so the compiler can't match a dialog with its
// record. The caller has to pass the record of the right name.
ZEL_HOST_DIALOGS(ZEL_HOST_DIALOG)

// --- Choosing and editing definitions ---

class ZelUiDlgGenericDefIdParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgGenericDefIdParams)
public:
    ZelUiDlgGenericDefIdParams(ZelDict* definitions, XoDbObjectId current, uint32_t flags);
    ZelUiDlgGenericDefIdParams(ZelDict* definitions, const XoDbObjectIdArray& current, uint32_t flags);
    XoDbObjectId& selectedId() { return m_selectedId; }  // out
    void setSelectedId(XoDbObjectId id) { m_selectedId = id; }
    void setCaption(const ZelRmCString& text) { caption = text; }
    void setPrompt(const ZelRmCString& text) { prompt = text; }

    ZelDict* definitions;
    XoDbObjectIdArray current;
    uint32_t flags;
    ZelRmCString caption, prompt;

private:
    XoDbObjectId m_selectedId;
};

// The dialog that lists and edits the definitions of one dictionary.
struct ZelUiDefDictFields {
    // Mixed into the dictionary records as a second base, so that they share the field while still
    // deriving directly from XoApHostDialogParams. It is an aggregate, which is why the
    // constructors below can fill it in braces.
    ZelDict* definitions = nullptr;
};
class ZelUiDlgPropertySetDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgPropertySetDefDictParams)
public:
    explicit ZelUiDlgPropertySetDefDictParams(ZelDict* definitions) : ZelUiDefDictFields{definitions} {}
};
class ZelUiDlgScheduleDataFormatDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgScheduleDataFormatDictParams)
public:
    explicit ZelUiDlgScheduleDataFormatDictParams(ZelDict* definitions) : ZelUiDefDictFields{definitions} {}
};
// No constructor takes the dictionary here or in the three records that follow. Their pointer
// starts out null, and the caller assigns it before showing the dialog.
class ZelUiDlgProfileDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgProfileDefDictParams)
};
class ZelUiDlgMaterialDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgMaterialDefDictParams)
};
class ZelUiDlgMvBlockDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgMvBlockDefDictParams)
public:
    XoDbObjectId startDefinition;  // null: none
};
class ZelUiDlgMaskBlockDefDictParams : public XoApHostDialogParams, public ZelUiDefDictFields {
    XO_CLASS(ZelUiDlgMaskBlockDefDictParams)
public:
    XoDbObjectId startDefinition;  // null: none
};

// The caller fills in the other fields and reads newName only if showDialog returned Ok.
// takenNames is lent, so the array must outlive the call.
class ZelUiDlgSymbolNameParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgSymbolNameParams)
public:
    const ZelRmCStringArray* takenNames = nullptr;
    ZelRmCString prompt;
    ZelRmCString newName;  // out
    ZelRmCString currentName;
    uint32_t flag = 0;
};
class ZelUiDlgMaskBlockWSHTParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgMaskBlockWSHTParams)
public:
    const ZelRmCStringArray* takenNames = nullptr;
    ZelRmCString proposedName;
    ZelRmCString name;                                          // out
    // Both count as declined if the implementation leaves them alone.
    bool eraseLinework = false, selectCrossingObjects = false;  // out
};
class ZelUiDlgSelectViewParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgSelectViewParams)
public:
    XoRxClass *objectClass = nullptr, *anchorClass = nullptr;
    XoDbObjectId selectedView;  // out
};

// --- Changing selected objects ---

class ZelUiPromptPolygonModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptPolygonModifyParams)
public:
    // The record has its own array of ids, so no object needs to be open while the dialog runs.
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
    uint64_t value = 0;
};
// One record serves two kinds of block. The default blockKind of 0 means masks, so a caller with
// multi-view blocks must set 1.
class ZelUiPromptGenericBlockModifyParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPromptGenericBlockModifyParams)
public:
    XoDbObjectIdArray ids;
    int32_t blockKind = 0;  // 1 multi-view blocks, 0 masks
    int32_t reserved = 0;
};
// By default all five questions are asked. The implementation may write the flags too, so a caller
// that uses the record a second time has to set them again.
class ZelUiCmdLayoutCurveSetLayoutCurveParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiCmdLayoutCurveSetLayoutCurveParams)
public:
    XoDbObject* layoutCurve = nullptr;
    // In and out: a question whose flag is cleared is not asked.
    bool askLayoutMode = true, askSpacing = true, askStartOffset = true, askEndOffset = true, askNodeCount = true;
};

// --- Property data ---

class ZelUiWshtEditScheduleDataParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiWshtEditScheduleDataParams)
public:
    // The mode is common to all forms of this record. Derived classes add the objects, either in a
    // container or as ids, so the caller picks the class that fits its selection.
    explicit ZelUiWshtEditScheduleDataParams(int32_t mode) : mode(mode) {}
    int32_t mode;
};
class ZelUiWshtEditScheduleDataContainerParams : public ZelUiWshtEditScheduleDataParams {
    XO_CLASS(ZelUiWshtEditScheduleDataContainerParams)
public:
    explicit ZelUiWshtEditScheduleDataContainerParams(int32_t mode);
    // Shared ownership, unlike the raw pointers in this header: the container stays alive for as
    // long as any holder keeps it, even after the record is gone.
    std::shared_ptr<ZelObjectContainer> objects;
};
class ZelUiWshtEditScheduleDataArrayParams : public ZelUiWshtEditScheduleDataParams {
    XO_CLASS(ZelUiWshtEditScheduleDataArrayParams)
public:
    explicit ZelUiWshtEditScheduleDataArrayParams(int32_t mode) : ZelUiWshtEditScheduleDataParams(mode) {}
    XoDbObjectIdArray ids;
};
// Can be passed wherever the plain container record is accepted, but code that knows only that
// class won't see the flags or tagValue.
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
    // All start at 0, which could also be a real answer, so the caller must go by the status of
    // showDialog and not by these values.
    int32_t propertyId = 0, startNumber = 0, increment = 0, attachMissing = 0;  // out
};
class ZelUiDlgPropertyDataExtParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgPropertyDataExtParams)
public:
    ZelUiDlgPropertyDataExtParams(XoDbObjectId object, const XoDbObjectIdArray& path) : object(object), path(path) {}
    XoDbObjectId object;
    XoDbObjectIdArray path;  // of references through which it was picked
};
// Success alone doesn't mean that a tag is wanted: after an Ok the caller must still test
// definition for null before it uses name and point.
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
// Has no out field. Apart from the status, an answer can reach the caller only through the prompt
// object that is lent here.
class ZelToolScheduleTagGetValueParams : public XoApHostDialogParams {
    XO_CLASS(ZelToolScheduleTagGetValueParams)
public:
    explicit ZelToolScheduleTagGetValueParams(ZelUiPromptScheduleTagCreate* prompt) : prompt(prompt) {}
    ZelUiPromptScheduleTagCreate* prompt;
};

// --- The properties palette ---

class ZelUiPropertiesPaletteParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiPropertiesPaletteParams)
public:
    // The request decides which of the fields below count. Other modules carry the requests out,
    // so the numbers are a contract: append new ones and don't renumber.
    enum Request : uint32_t {
        ShowObject = 0,        // object in, the one shown before in exchangedObject
        Open = 1,              // for the pickfirst set
        ExchangeObject = 2,    // exchangedObject in and out
        TwoArguments = 3,      // the implementation knows what for
        SetCreatedObject = 4,  // object: what is being created
        // Passed as a raw pointer, because an object that is in no drawing has no id to find it
        // by.
        EditObject = 5,        // firstArgument: an XoDbObject in no drawing
        QueryShown = 6,
        QueryAnchored = 7
    };
    uint32_t request = ShowObject;
    // These hold COM references, so the wrappers live at least as long as the record refers to
    // them. The raw pointers on the next line keep nothing alive.
    XoComPtr<IUnknown> object, exchangedObject;  // wrappers
    void *firstArgument = nullptr, *secondArgument = nullptr;
    // False until answered, so a query that nobody handles reads as not anchored and not shown.
    bool isAnchored = false, isShown = false;  // out
    // Starts as std::monostate, meaning no values. Test for the array before reading it, since
    // std::get throws std::bad_variant_access on the wrong alternative.
    std::variant<std::monostate, XoDbObjectIdArray> values;
    uint64_t reserved[2] = {};
};

// --- Sections, materials, sketches ---

// A progress display that an implementation makes.
class ZelUiProgressWindow {
public:
    // Has to be virtual, as the progress record may delete the implementation's object through
    // this type.
    virtual ~ZelUiProgressWindow() = default;
    // Callers and implementations can sit in different modules, so the order and signatures of
    // these functions must stay fixed. A function inserted in the middle would shift the later
    // ones in the virtual table.
    virtual void setTitle(const wchar_t* text) = 0;
    virtual void setMessage(const wchar_t* text) = 0;
    virtual void setPosition(int position, int = 0) = 0;
    virtual void setRange(int upper) = 0;
    // There is no callback, so the code that does the work has to poll this between its steps.
    virtual int cancelRequested() = 0;
    virtual void finish(bool afterCancel) = 0;
    virtual bool wasCancelled() = 0;
    virtual void close() = 0;
    virtual void begin(int = 0) = 0;
};
class ZelUiDlgProgressCancelParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgProgressCancelParams)
public:
    // Must be written out, because declaring the copy constructor suppresses the implicit default
    // constructor.
    ZelUiDlgProgressCancelParams() = default;
    // A copy would share the progress pointer, and with ownsProgress set both records would delete
    // it.
    ZelUiDlgProgressCancelParams(const ZelUiDlgProgressCancelParams&) = delete;
    ZelUiDlgProgressCancelParams& operator=(const ZelUiDlgProgressCancelParams&) = delete;
    ~ZelUiDlgProgressCancelParams() override;
    // Null is a normal answer, so the work must be able to run without a display.
    ZelUiProgressWindow* progress = nullptr;  // out; null: there is no display
    // While this is false, the record leaves the display alone and its deletion is up to others.
    bool ownsProgress = false;                // deletes it with the record
};
class ZelUiDlgGenerateSectionParams : public XoApHostDialogParams {
    XO_CLASS(ZelUiDlgGenerateSectionParams)
public:
    ZelUiDlgGenerateSectionParams(bool dialog, bool commandLine) : dialog(dialog), commandLine(commandLine) {}
    bool dialog, commandLine;
    bool filled = false;
    // With the default of 1, resultId has to name an existing result.
    int32_t mode = 1;  // 0 a new result, 1 in place of resultId
    XoDbObjectId resultId;
    // This is not the number of dimensions: a three-dimensional result is asked for with 0.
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
    // The edits land directly in the caller's object, so a caller that may need the former values
    // must keep a copy first.
    ZelDbSurfaceHatchOverride* hatchOverride = nullptr;  // edited in place
};
class ZelDbMassElemParams : public XoApHostDialogParams {
    XO_CLASS(ZelDbMassElemParams)
public:
    XoRxClass* massElementClass = nullptr;  // out; null: there are none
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

// --- Balloons and previews ---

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
// Inherits database and flag, so code for the plain preview can read this record as well.
class xodbMakeXrefDrawingPreviewParams : public xodbMakeDrawingPreviewParams {
    XO_CLASS(xodbMakeXrefDrawingPreviewParams)
public:
    XoDbObjectId xrefBlock;
};

// --- Records that only other modules fill: they derive from these to agree on the fields ---

#define ZEL_FOREIGN_RECORDS(RECORD)                      \
    RECORD(ZelUiCmdRedirectObsoleteParams)               \
    RECORD(ZelToolUtilsIsToolActiveParams)               \
    RECORD(ZelToolBaseMethodsParams)                     \
    RECORD(ZelToolUtilsMacroReplaceParams)               \
    RECORD(ZelToolUtilsGetActiveToolSelectedScaleParams) \
    RECORD(ZelToolUtilsGetActiveToolScaleListParams)     \
    RECORD(ZelIconBitmapLoadIconParams)                  \
    RECORD(ZelToolBaseApplyPropertyParams)               \
    RECORD(ZelStreamBitmapFilledGetHandleParams)
// The classes get no fields, so a pointer to one tells only the kind of record; the data is
// reached through the class derived from it.
#define ZEL_FOREIGN_RECORD(Class)               \
    class Class : public XoApHostDialogParams { \
        XO_CLASS(Class)                         \
    };
ZEL_FOREIGN_RECORDS(ZEL_FOREIGN_RECORD)

void registerHostDialogRecords();  // with the host's class tree, parents first
