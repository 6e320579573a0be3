/*
 * Registers the drafting commands from one table that ties each global name to its local name, its
 * function and its flags. registerCommands hands the table to the base class and then marks the
 * extend command as a trimming one. The factory at the end gives the caller ownership of the
 * command group.
 */
#include "tools/drafting/DraftingTools.h"

#include "app/subsystems/Tools.h"
#include "base/session/ActiveEdits.h"
#include "tools/drafting/DraftingTexts.h"
#include "util/dialogs/HostDialogs.h"

using namespace ZelDrafting;

namespace {

using Tools = ZelUiCmdDraftingTools;
constexpr int32_t kUsesSelection = XoEdCommandFlag::UsePickfirst;
// Used by the shrinkwrap and the hatch boundary commands, which leave new objects behind. The
// others only read the selection made before them.
constexpr int32_t kSelectsResult = XoEdCommandFlag::UsePickfirst | XoEdCommandFlag::Redraw;

// The functions are static, so a command keeps no state in the group between two runs. Only
// ZelCopyBlockDefAndAssign has a fifth entry, for its name dialog.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelLineworkExtend", Command::kExtend, &Tools::lineworkExtend, kUsesSelection},
    {L"ZelLineworkSubtract", Command::kSubtract, &Tools::lineworkSubtract, kUsesSelection},
    {L"ZelLineworkCrop", Command::kCrop, &Tools::lineworkCrop, kUsesSelection},
    {L"ZelLineworkTrim", Command::kTrim, &Tools::lineworkTrim, kUsesSelection},
    {L"ZelLineworkDivide", Command::kDivide, &Tools::lineworkDivide, kUsesSelection},
    {L"ZelLineworkObscure", Command::kObscure, &Tools::lineworkObscure, kUsesSelection},
    {L"ZelLineworkMerge", Command::kMerge, &Tools::lineworkMerge, kUsesSelection},
    {L"ZelLineworkShrinkwrap", Command::kShrinkwrap, &Tools::lineworkShrinkwrap, kSelectsResult},
    {L"ZelHatchSetOrigin", Command::kHatchSetOrigin, &Tools::hatchSetOrigin, kUsesSelection},
    {L"ZelHatchSetBoundary", Command::kHatchSetBoundary, &Tools::hatchSetBoundary, kUsesSelection},
    {L"ZelHatchGenerateBoundary", Command::kHatchGenerateBoundary, &Tools::hatchGenerateBoundary, kSelectsResult},
    {L"ZelConstructionLine", Command::kConstructionLine, &Tools::constructionLine, kUsesSelection},
    {L"ZelSetNestedObjectsByBlock", Command::kSetNestedObjectsByBlock, &Tools::setNestedObjectsByBlock, kUsesSelection},
    {L"ZelCopyBlockDefAndAssign", Command::kCopyBlockDefAndAssign, &Tools::copyBlockDefAndAssign, kUsesSelection,
     &zelDialog<XoApHostDialogZelUiDlgSymbolName>},
    {L"ZelRepositionFrom", Command::kRepositionFrom, &Tools::repositionFrom, kUsesSelection},
    {L"ZelLineworkArray", Command::kArray, &Tools::lineworkArray, kUsesSelection},
    {L"ZelLineworkCenter", Command::kCenter, &Tools::lineworkCenter, kUsesSelection},
    {L"ZelLineworkSpaceEvenly", Command::kSpaceEvenly, &Tools::lineworkSpaceEvenly, kUsesSelection},
};

}  // namespace

// The name given to zelBaseAddTrimCommand has to match the global name in the table, so a renamed
// command must be changed in both places.
void ZelUiCmdDraftingTools::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
    zelBaseAddTrimCommand(L"ZelLineworkExtend");  // What is anchored to a curve stays in place while this extends it.
}

std::unique_ptr<ZelUiCmd> newDraftingToolCommands() {
    return std::make_unique<ZelUiCmdDraftingTools>();
}
