// Dialogs and services that other modules implement for this one. Each takes a record with its input and output:
//
//   ZelUiDlgSymbolNameParams record;
//   record.prompt = ...;
//   if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&record) == Volo::ErrorStatus::Ok)
//       use(record.newName);
//
// The records are declared in the other headers of this folder, by topic.
// The implementation sets the fields marked "out". Pointers are not owned.
#pragma once

#include "host/ap/HostDialog.h"
#include "system/text/Text.h"

// --- Dialogs. An instance is created on first use and destroyed with this library. ---
#define ZEL_HOST_DIALOG(Name)                                  \
    class XoApHostDialog##Name final : public XoApHostDialog { \
    public:                                                    \
        static XoApHostDialog##Name* instance();               \
    };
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
ZEL_HOST_DIALOGS(ZEL_HOST_DIALOG)

// --- Records whose fields are defined by other modules, in derived classes ---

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
#define ZEL_FOREIGN_RECORD(Class)               \
    class Class : public XoApHostDialogParams { \
        XO_CLASS(Class)                         \
    };
ZEL_FOREIGN_RECORDS(ZEL_FOREIGN_RECORD)

void registerHostDialogRecords();  // as runtime classes, parents first
