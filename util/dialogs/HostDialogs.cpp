#include "util/dialogs/HostDialogs.h"

#include "base/data/ObjectContainer.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/GraphicsDialogs.h"
#include "util/dialogs/ModifyDialogs.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/dialogs/PaletteDialog.h"
#include "util/dialogs/PropertyDataDialogs.h"

#define ZEL_HOST_DIALOG_BODY(Name)                           \
    XoApHostDialog##Name* XoApHostDialog##Name::instance() { \
        static XoApHostDialog##Name dialog;                  \
        return &dialog;                                      \
    }
ZEL_HOST_DIALOGS(ZEL_HOST_DIALOG_BODY)

// In the order in which they are registered.
#define ZEL_DIALOG_RECORDS(RECORD)                                                              \
    RECORD(ZelUiDlgGenericDefIdParams, XoApHostDialogParams)                                    \
    RECORD(xodbMakeDrawingPreviewParams, XoApHostDialogParams)                                  \
    RECORD(xodbMakeXrefDrawingPreviewParams, xodbMakeDrawingPreviewParams)                      \
    RECORD(ZelUiDlgPropertySetDefDictParams, XoApHostDialogParams)                              \
    RECORD(ZelUiDlgScheduleDataFormatDictParams, XoApHostDialogParams)                          \
    RECORD(ZelUiWshtEditScheduleDataParams, XoApHostDialogParams)                               \
    RECORD(ZelUiWshtEditScheduleDataContainerParams, ZelUiWshtEditScheduleDataParams)           \
    RECORD(ZelUiWshtEditScheduleDataArrayParams, ZelUiWshtEditScheduleDataParams)               \
    RECORD(ZelUiWshtEditScheduleDataContainerParams2, ZelUiWshtEditScheduleDataContainerParams) \
    RECORD(ZelUiDlgScheduleRenumberParams, XoApHostDialogParams)                                \
    RECORD(ZelUiDlgPropertyDataExtParams, XoApHostDialogParams)                                 \
    RECORD(ZelUiWshtTagWizardParams, XoApHostDialogParams)                                      \
    RECORD(ZelToolScheduleTagGetValueParams, XoApHostDialogParams)                              \
    RECORD(ZelUiPromptPolygonModifyParams, XoApHostDialogParams)                                \
    RECORD(ZelUiDlgSymbolNameParams, XoApHostDialogParams)                                      \
    RECORD(ZelUiPropertiesPaletteParams, XoApHostDialogParams)                                  \
    RECORD(ZelUiDlgMvBlockDefDictParams, XoApHostDialogParams)                                  \
    RECORD(ZelUiDlgProfileDefDictParams, XoApHostDialogParams)                                  \
    RECORD(ZelUiPromptGenericBlockModifyParams, XoApHostDialogParams)                           \
    RECORD(ZelUiPromptElevationLabelModifyParams, XoApHostDialogParams)                         \
    RECORD(ZelUiDlgSelectViewParams, XoApHostDialogParams)                                      \
    RECORD(ZelUiDlgMaskBlockDefDictParams, XoApHostDialogParams)                                \
    RECORD(ZelUiPromptLayoutGrid2dModifyParams, XoApHostDialogParams)                           \
    RECORD(ZelUiPromptLayoutGrid3dModifyParams, XoApHostDialogParams)                           \
    RECORD(ZelUiCmdLayoutCurveSetLayoutCurveParams, XoApHostDialogParams)                       \
    RECORD(ZelUiDlgProgressCancelParams, XoApHostDialogParams)                                  \
    RECORD(ZelUiDlgGenerateSectionParams, XoApHostDialogParams)                                 \
    RECORD(ZelUiDlgMaterialDefDictParams, XoApHostDialogParams)                                 \
    RECORD(ZelUiDlgHatchOverrideEditParams, XoApHostDialogParams)                               \
    RECORD(ZelDbMassElemParams, XoApHostDialogParams)                                           \
    RECORD(ZelUiDlgNapkinSketchParams, XoApHostDialogParams)                                    \
    RECORD(ZelUiShowInforBalloonParams, XoApHostDialogParams)                                   \
    RECORD(ZelUiShowInforBalloonParams2, XoApHostDialogParams)                                  \
    RECORD(ZelUiShowInforBalloonParams2Ex, ZelUiShowInforBalloonParams2)                        \
    RECORD(ZelUiCmdRedirectObsoleteParams, XoApHostDialogParams)                                \
    RECORD(ZelToolUtilsIsToolActiveParams, XoApHostDialogParams)                                \
    RECORD(ZelToolBaseMethodsParams, XoApHostDialogParams)                                      \
    RECORD(ZelToolUtilsMacroReplaceParams, XoApHostDialogParams)                                \
    RECORD(ZelToolUtilsGetActiveToolSelectedScaleParams, XoApHostDialogParams)                  \
    RECORD(ZelToolUtilsGetActiveToolScaleListParams, XoApHostDialogParams)                      \
    RECORD(ZelIconBitmapLoadIconParams, XoApHostDialogParams)                                   \
    RECORD(ZelToolBaseApplyPropertyParams, XoApHostDialogParams)                                \
    RECORD(ZelUiDlgMaskBlockWSHTParams, XoApHostDialogParams)                                   \
    RECORD(ZelDisplayTabNotificationManagerParams, XoApHostDialogParams)                        \
    RECORD(ZelStreamBitmapFilledGetHandleParams, XoApHostDialogParams)

#define ZEL_RECORD_CACHE(Class, Parent) static XoRxClass* cached##Class = nullptr;
#define ZEL_RECORD_BODY(Class, Parent)                                                              \
    XoRxClass* Class::desc() {                                                                      \
        return xorxDescOf(cached##Class, L## #Class);                                               \
    }                                                                                               \
    XoRxClass* Class::isA() const {                                                                 \
        return Class::desc();                                                                       \
    }                                                                                               \
    XoRxClass* Class::rxInit() {                                                                    \
        return xorxInitClass(cached##Class, L## #Class, L## #Parent, nullptr, 0, nullptr, nullptr); \
    }
ZEL_DIALOG_RECORDS(ZEL_RECORD_CACHE)
ZEL_DIALOG_RECORDS(ZEL_RECORD_BODY)

void registerHostDialogRecords() {
#define ZEL_RECORD_INIT(Class, Parent) &Class::rxInit,
    static constexpr XoRxClass* (*kRecords[])() = {ZEL_DIALOG_RECORDS(ZEL_RECORD_INIT)};
    for (auto init : kRecords)
        init();
}

ZelUiDlgGenericDefIdParams::ZelUiDlgGenericDefIdParams(ZelDict* definitions, XoDbObjectId current, uint32_t flags)
    : definitions(definitions), flags(flags) {
    this->current.append(current);
}

ZelUiDlgGenericDefIdParams::ZelUiDlgGenericDefIdParams(ZelDict* definitions, const XoDbObjectIdArray& current,
                                                       uint32_t flags)
    : definitions(definitions), current(current), flags(flags) {}

ZelUiWshtEditScheduleDataContainerParams::ZelUiWshtEditScheduleDataContainerParams(int32_t mode)
    : ZelUiWshtEditScheduleDataParams(mode), objects(std::make_shared<ZelObjectContainer>()) {}

ZelUiDlgProgressCancelParams::~ZelUiDlgProgressCancelParams() {
    if (ownsProgress)
        delete progress;
}
