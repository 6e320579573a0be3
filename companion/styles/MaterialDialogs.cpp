// The dialogs of material definitions and surface hatch overrides.
#include "base/materials/MaterialOverrides.h"
#include "companion/dialogs/StandardDialogs.h"
#include "host/ed/input/UnitText.h"
#include "util/dialogs/DefinitionDialogs.h"
#include "util/dialogs/GraphicsDialogs.h"

using Volo::ErrorStatus;

namespace {

// The row and the function share these keys: an answer is found only under the key that the row
// declares.
constexpr const wchar_t *kShown = L"shown", *kRotation = L"rotation";

ErrorStatus editMaterials(ZelUiDlgMaterialDefDictParams& record, ZelDialogForm& form) {
    return zelShowDefinitionDialog(record.definitions, form);
}
const ZelDialogRow kMaterials(L"ZelUiDlgMaterialDefDict", zelDefinitionFields(), &editMaterials);

ErrorStatus editHatchOverride(ZelUiDlgHatchOverrideEditParams& record, ZelDialogForm& form) {
    // The record can come without an override, and then there is nothing to show or change.
    if (!record.hatchOverride)
        return ErrorStatus::InvalidInput;
    // The present values become the defaults, so the user starts from what the override holds now.
    form.setDefault(kShown, record.hatchOverride->isShown ? L"yes" : L"no");
    form.setDefault(kRotation, xodbAngToS(record.hatchOverride->rotation));
    // Nothing has been written to the override up to here, so a refusal leaves it as it was.
    if (!form.ask())
        return ErrorStatus::RefusedByUser;
    // Each value is written back only if the form has it; otherwise the override keeps its own.
    if (form.has(kShown))
        record.hatchOverride->isShown = form.flag(kShown);
    if (form.has(kRotation))
        record.hatchOverride->rotation = form.angle(kRotation);
    return ErrorStatus::Ok;
}
const ZelDialogRow kHatchOverride(L"ZelUiDlgHatchOverrideEdit",
                                  {{kShown, L"", L"yes or no: the face is hatched"},
                                   {kRotation, L"", L"the angle of the pattern"}},
                                  &editHatchOverride);

}  // namespace
