// The dialogs and services that other modules carry out for this one, each with the record that is handed over:
//
//   ZelUiDlgSymbolNameParams record;
//   record.prompt = ...;
//   if (XoApHostDialogZelUiDlgSymbolName::instance()->showDialog(&record) == Volo::ErrorStatus::Ok)
//       use(record.newName);
//
// The records are declared in the other headers of this folder, by topic.
// Fields marked "out" are the implementation's to fill. Pointers are not owned.
#pragma once

#include "host/ap/HostDialog.h"
#include "system/text/Text.h"

// --- Dialogs; the instance is made on first use and lives as long as the process uses this library ---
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
#define ZEL_FOREIGN_RECORD(Class)               \
    class Class : public XoApHostDialogParams { \
        XO_CLASS(Class)                         \
    };
ZEL_FOREIGN_RECORDS(ZEL_FOREIGN_RECORD)

void registerHostDialogRecords();  // with the host's class tree, parents first
