// The dialog that modifies multi-view blocks and masks. Its fields are the properties of their wrappers, such as
// DefinitionName and XScale.
#include "companion/dialogs/StandardDialogs.h"
#include "util/dialogs/ModifyDialogs.h"

namespace {

Volo::ErrorStatus modifyBlocks(ZelUiPromptGenericBlockModifyParams& record, ZelDialogForm& form) {
    return zelShowModifyDialog(record.ids, form);
}
const ZelDialogRow kModify(L"ZelUiPromptGenericBlockModify", zelModifyFields(), &modifyBlocks);

}  // namespace
