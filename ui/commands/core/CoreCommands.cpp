/*
 * Registers the general drawing tools from a constant table that ties command names to handlers.
 * Larger tools are functions of the ZelCoreCommands namespace, while the small ones here mostly
 * pass a command string on to the host. The crash command stays outside the table because its
 * registration depends on the user's domain.
 */
#include "ui/commands/core/CoreCommands.h"

#include "app/subsystems/Commands.h"
#include "host/ap/DocumentManager.h"
#include "system/process/Output.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "util/commands/ForceCrash.h"
#include "util/dialogs/GraphicsDialogs.h"

using namespace ZelCoreCommands;
namespace Text = ZelCoreCommandText;
namespace Flag = XoEdCommandFlag;

namespace {

// Does nothing when no document is open.
void sendToCurrentDocument(const wchar_t* text) {
    if (XoApDocument* document = xoapCurrentDocument())
        xoapDocManager()->executeString(document, text);
}

void compareDrawings() {
    // The newline ends the input like the Enter key, so the command starts without further action
    // by the user.
    sendToCurrentDocument(L"_Compare\n");
}

void compareDrawingsOnCommandLine() {
    sendToCurrentDocument(L"_-Compare\n");
}

// Lets the manufacturer's staff test crash reports.
void forceCrash() {
    xoutPrint(L"Product crashed because of FORCECRASH command.");
    // abort() need not flush the C streams, so buffered output could be lost. A null argument
    // flushes all open output streams.
    std::fflush(nullptr);
    std::abort();
}

// A row gives the global name, the number of the local name and the handler, then optional flags
// and an optional dialog. Rows that stop after the handler take the defaults of CommandRow.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelNapkin", Text::kNapkin, &sketchByHand, Flag::UsePickfirst, &zelDialog<XoApHostDialogZelUiDlgNapkinSketch>},
    {L"ZelDescript", Text::kDescript, &editDescription},
    {L"ZelCreateHLR", Text::kCreateHlr, &createHiddenLineBlock},
    {L"ZelDisplayDxfName", Text::kDisplayDxfName, &switchDxfNames},
    {L"ZelQuickSlice", Text::kQuickSlice, &quickSlice},
    {L"ZelVisualAudit", Text::kVisualAudit, &visualAudit},
    {L"ZelConvertTo3dSolids", Text::kConvertTo3dSolids, &convertTo3dSolids, Flag::UsePickfirst},
    {L"ZelSelectSimilar", Text::kSelectSimilar, &selectSimilar, Flag::UsePickfirst | Flag::Redraw},
    {L"ZelAlignUcsToFace", Text::kAlignUcsToFace, &alignUcsToFace, Flag::UsePickfirst},
    {L"ZelVCompare", Text::kVCompare, &compareDrawings},
    {L"-ZelVCompare", Text::kVCompareOnCommandLine, &compareDrawingsOnCommandLine},
    {L"ZelEntityCount", Text::kEntityCount, &countEntities},
};

}  // namespace

void ZelUiCmdZelCore::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
    // Checked at registration, so for other users the command doesn't exist at all instead of
    // refusing to run.
    if (ZelForceCrashUtils::isUserInBrennixDomain())
        addCommandByResourceId(L"ZelForceCrash", Text::kForceCrash, &forceCrash, Flag::Modal);
}

std::unique_ptr<ZelUiCmd> newZelCoreCommands() {
    return std::make_unique<ZelUiCmdZelCore>();
}
