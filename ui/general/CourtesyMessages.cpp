/*
 * Lets users choose which version messages they see, and shows the notice about saving to an older
 * format. Each command asks a yes/no question and hands the answer to a setter named in the
 * command table. The notice takes one of three ways: it is skipped, printed as a line while a
 * script runs, or shown as a dialog with an option not to show it again.
 */
#include "ui/general/CourtesyMessages.h"

#include "app/Entry.h"
#include "app/Subsystems.h"
#include "base/app/Messages.h"
#include "host/ap/HostServices.h"
#include "siblings/packaging/PackagingUi.h"
#include "ui/dialogs/Warning.h"
#include "ui/groups/CommandGroup.h"
#include "ui/prompts/PromptImp.h"
#include "util/commands/Commands.h"
#include "util/commands/RememberedAnswers.h"
#include "util/prompts/PromptUtilities.h"

namespace {

constexpr const wchar_t* kMixedVersion = L"ZelUiBase.MixedVersion";
constexpr const wchar_t* kSavingToPrevious = L"ZelUiBase.SavingToPreviousVersion";

// Numbers of texts in the kZelCoreName resources, from which text() loads them.
enum Message : int32_t {
    kShowWhenCopying = 11717,
    kShowWhenOpening = 11718,
    kShowWhenSaving = 11928,
    kSavingLine = 11929,
    kWindowTitle = 12088,
    kSavingLink = 12090,
    kDoNotShowAgain = 12091,
    kSavingTitle = 12092,
    kSavingText = 12093,
    kSavingExplanation = 12094,
    kMixedCaption = 12107,
    kMixedGroup = 12108,
};

ZelRmCString text(int32_t number) {
    return Zel::loadText(kZelCoreName, number);
}

void setShowMixedVersion(bool isShown) {
    WqHideableDialogSettingsDictionary* const settings = WqTaskDialog::GetHideableDialogSettingsDictionary();
    if (!settings)
        return;
    // The entry is described with its group and caption before its result is set.
    settings->Describe({kMixedVersion, text(kMixedGroup), text(kMixedCaption)});
    // The stored value is the reverse of the flag: 0 shows the message, 1 suppresses it.
    settings->SetResult(kMixedVersion, isShown ? 0 : 1);
}

// The default is yes, whatever the present setting is. Without an answer the setter isn't called,
// so the setting stays.
void askWhetherShown(int32_t question, void (*setShown)(bool)) {
    bool isShown = true;
    if (Zelu::getYesNo(text(question).c_str(), isShown, true) == PromptResult::Value)
        setShown(isShown);
}

// The lambdas capture nothing, which lets them stand in a constexpr table. The commands for
// opening and saving use the same setter, so they differ only in their question.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelFileOpenMessage", 11522, [] { askWhetherShown(kShowWhenOpening, &Zelu::setShowVersionDialogs); }},
    {L"ZelObjectCopyMessage", 11523, [] { askWhetherShown(kShowWhenCopying, &setShowMixedVersion); }},
    {L"ZelFileSaveMessage", 11927, [] { askWhetherShown(kShowWhenSaving, &Zelu::setShowVersionDialogs); }},
};

// True only if the packaging object can be created and reports a current setup. Any result other
// than S_OK counts as no, so a missing component doesn't suppress the notice.
bool isPackageBeingMade() {
    constexpr uint32_t kAnyServer = 0x15;
    XoComPtr<IPackagingUi> packaging;
    XoComPtr<IUnknown> setup;
    return CoCreateInstance(XoIds::kPackagingUiClass, kAnyServer, IPackagingUi::kIid, packaging.receive()) == S_OK &&
           packaging->currentSetup(reinterpret_cast<IUnknown**>(setup.receive())) == S_OK;
}

}  // namespace

void displaySavingToPreviousVersionMsg(int format) {
    constexpr int kPresentFormat = 33;
    // The cheap comparison comes first, so the COM object is created only for older formats: 33
    // returns at once, 32 goes on to the check.
    if (format >= kPresentFormat || isPackageBeingMade())
        return;
    // A dialog would wait for an answer and hold up the script, so a line of text takes its place.
    if (Zelu::isScriptRunning())
        return xoutPrint(text(kSavingLine) + L"\n");
    CWnd* const owner = xodbHostApplicationServices()->mainWindow();
    ZelUiDlgWarning warning(kSavingToPrevious, text(kSavingTitle), text(kSavingExplanation), text(kSavingText),
                            text(kDoNotShowAgain), {}, ZelUiDlgWarning::kClose, owner);
    warning.setHelpLink(text(kSavingLink));
    warning.setTitle(text(kWindowTitle));
    warning.showNotice(owner);
}

class ZelUiCmdCourtesyMessages : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kCommands); }
};

// The caller receives a plain pointer to a new object; nothing here keeps or deletes it.
ZelUiCmd* newCourtesyMessageCommands() {
    return new ZelUiCmdCourtesyMessages;
}
