// The dialogs of layout curves, grids and grid volumes.
#include "base/layout/LayoutCurve.h"
#include "companion/dialogs/StandardDialogs.h"
#include "util/dialogs/ModifyDialogs.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t *kMode = L"mode", *kStartOffset = L"startOffset", *kEndOffset = L"endOffset",
                        *kSpacing = L"spacing", *kNodes = L"nodes";

// What is left empty is asked on the command line.
ErrorStatus setLayoutCurve(ZelUiCmdLayoutCurveSetLayoutCurveParams& record, ZelDialogForm& form) {
    // An object of another class is turned down before anything is asked.
    auto* const curve = xoCast<ZelDbLayoutCurve>(record.layoutCurve);
    if (!curve)
        return ErrorStatus::InvalidInput;
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    // Settles one field. An empty field changes neither the curve nor its flag, so the record's
    // own wish to ask stands. A filled field is set on the curve, its status is checked under the
    // name of the field, and only then is the flag cleared. With 5 for the spacing and no nodes,
    // the curve gets the spacing 5, askSpacing becomes false and askNodeCount stays as it was.
    const auto settle = [&](const wchar_t* field, bool& isAsked, const auto& set) {
        if (!form.has(field))
            return;
        form.require(set(), field);
        isAsked = false;
    };
    settle(kMode, record.askLayoutMode, [&] {
        // The choice is cast straight to the enumeration, so the words must stand in the order of
        // its values.
        return curve->setLayoutMode(static_cast<ZelLayoutMode>(form.choice(kMode, {L"manual", L"repeat", L"space"})));
    });
    settle(kStartOffset, record.askStartOffset, [&] { return curve->setStartOffset(form.real(kStartOffset)); });
    settle(kEndOffset, record.askEndOffset, [&] { return curve->setEndOffset(form.real(kEndOffset)); });
    settle(kSpacing, record.askSpacing, [&] { return curve->setSpacing(form.real(kSpacing)); });
    settle(kNodes, record.askNodeCount, [&] { return curve->setNodeCount(form.integer(kNodes)); });
    return ErrorStatus::Ok;
}
const ZelDialogRow kLayoutCurve(L"ZelUiCmdLayoutCurveSetLayoutCurve",
                                {{kMode, L"", L"manual, repeat or space"},
                                 {kStartOffset},
                                 {kEndOffset},
                                 {kSpacing, L"", L"for repeat"},
                                 {kNodes, L"", L"their number, for space"}},
                                &setLayoutCurve);

// These take the properties of the palette, such as Width, XMode, XBaySize and XBayCount.
template <class Record>
ErrorStatus modifyGrids(Record& record, ZelDialogForm& form) {
    // Only the ids of the record are used, so one template serves the records of grids and of
    // volumes alike.
    return zelShowModifyDialog(record.ids, form);
}
const ZelDialogRow kModifyGrids(L"ZelUiPromptLayoutGrid2dModify", zelModifyFields(),
                                &modifyGrids<ZelUiPromptLayoutGrid2dModifyParams>);
const ZelDialogRow kModifyVolumes(L"ZelUiPromptLayoutGrid3dModify", zelModifyFields(),
                                  &modifyGrids<ZelUiPromptLayoutGrid3dModifyParams>);

}  // namespace
