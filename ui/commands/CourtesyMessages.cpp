/*
 * Lets the user choose by command whether notices about opening, copying and saving appear, and
 * shows the notice about saving in an older format. The table of commands ties each question to a
 * function that stores the answer, and askWhetherShown runs between the two. The notice takes a
 * separate path: it first rules out the cases that need none, then prints a line or shows a
 * dialog.
 */
#include "ui/commands/CourtesyMessages.h"

#include "app/Packaging.h"
#include "app/subsystems/Commands.h"
#include "host/ap/HostServices.h"
#include "siblings/packaging/PackagingObjects.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/cmd/dialogs/Warning.h"
#include "ui/commands/GeneralCommandTexts.h"
#include "ui/prompts/PromptImp.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/commands/Commands.h"
#include "util/commands/RememberedAnswers.h"
#include "util/text/CoreTexts.h"

namespace Text = ZelGeneralCommandText;

namespace {

enum CourtesyMessage : int32_t {
    kShowWhenCopying = 11717,
    kShowWhenOpening = 11718,
    kShowWhenSaving = 11928,
    kSavingLine = 11929,
    kSavingLink = 12090,
    kSavingTitle = 12092,
    kSavingText = 12093,
    kSavingExplanation = 12094,
};

// The remembered number is the reverse of the parameter: true stores 0 and false stores 1.
void setShowMixedVersion(bool isShown) {
    Zelu::rememberAnswer(Zelu::kMixedVersion, isShown ? 0 : 1);
}

// Calls setShown only if the prompt ends with a value, so a cancelled question leaves the stored
// choice as it was.
void askWhetherShown(int32_t question, void (*setShown)(bool)) {
    bool isShown = true;
    if (Zelu::getYesNo(zelText(question).c_str(), isShown, true) == PromptResult::Value)
        setShown(isShown);
}

// The messages for opening and saving share one setting through setShowVersionDialogs, so the
// latest answer to either question holds for both.
constexpr ZelUiCmd::CommandRow kCourtesyCommands[] = {
    {L"ZelFileOpenMessage", Text::kFileOpenMessage,
     [] { askWhetherShown(kShowWhenOpening, &Zelu::setShowVersionDialogs); }},
    {L"ZelObjectCopyMessage", Text::kObjectCopyMessage,
     [] { askWhetherShown(kShowWhenCopying, &setShowMixedVersion); }},
    {L"ZelFileSaveMessage", Text::kFileSaveMessage,
     [] { askWhetherShown(kShowWhenSaving, &Zelu::setShowVersionDialogs); }},
};

// Only S_OK counts as a package being made; any other result, S_FALSE included, means no.
bool isPackageBeingMade() {
    XoComPtr<IPackagingSetup> setup;
    return ZelBundlorManager::getCurrentSetup(reinterpret_cast<IPackagingSetup**>(setup.receive())) == S_OK;
}

}  // namespace

void displaySavingToPreviousVersionMsg(int format) {
    if (format >= XoDb::kCurrentVersion || isPackageBeingMade())
        return;
    // This test comes before the dialog is built, so a running script isn't held up by a window.
    if (Zelu::isScriptRunning())
        return xoutPrint(zelText(kSavingLine) + L"\n");
    CWnd* const owner = xodbHostApplicationServices()->mainWindow();
    ZelUiDlgWarning warning(Zelu::kSavingToPrevious.key, zelText(kSavingTitle), zelText(kSavingExplanation),
                            zelText(kSavingText), zelText(Zelu::kDoNotShowAgain), {}, ZelUiDlgWarning::kClose, owner);
    warning.setHelpLink(zelText(kSavingLink));
    warning.setTitle(zelText(Zelu::kVersionWindowTitle));
    warning.showNotice(owner);
}

class ZelUiCmdCourtesyMessages : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kCourtesyCommands); }
};

std::unique_ptr<ZelUiCmd> newCourtesyMessageCommands() {
    return std::make_unique<ZelUiCmdCourtesyMessages>();
}
