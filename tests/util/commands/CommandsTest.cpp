// Commands, help pages and dialogs started by code.
#include "util/commands/Commands.h"

#include "base/app/Application.h"
#include "host/ap/HostDialog.h"
#include "host/ed/CommandStack.h"
#include "host/ed/Variables.h"
#include "system/process/Shell.h"
#include "system/registry/RegistryTree.h"
#include "system/windows/Window.h"
#include "tests/support/HostTest.h"
#include "util/commands/ForceCrash.h"
#include "util/commands/MailMessage.h"
#include "util/commands/RememberedAnswers.h"
#include "util/commands/TaskDialogs.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/windows/Controls.h"

namespace {

class Commands : public HostTest {};

}  // namespace

TEST_F(Commands, RunAfterTheCaller) {
    std::vector<std::wstring> ran;
    session().defineCommand(L"TestOne", XoEdCommandFlag::Modal, [&] {
        ZelRmCString name;
        EXPECT_TRUE(Zelu::getActiveCommandName(document(), name));
        Zelu::executeCommand(L"TestTwo");
        ran.push_back(name);
    });
    session().defineCommand(L"TestTwo", XoEdCommandFlag::Modal, [&] { ran.push_back(L"two"); });
    EXPECT_FALSE(Zelu::cancelActiveCommand());
    EXPECT_TRUE(Zelu::executeCommand(L"TestOne"));
    EXPECT_TRUE(ran.empty());
    run();
    EXPECT_EQ(ran, (std::vector<std::wstring>{L"TESTONE", L"two"}));
    XoString name;
    EXPECT_FALSE(Zelu::getActiveCommandName(document(), name));
    EXPECT_FALSE(Zelu::getActiveCommandName(nullptr, name));

    EXPECT_EQ(Zelu::sendCommandWithAllArgs(XoRb::Text, L"TestTwo", XoRb::None), XoResult::Normal);
    EXPECT_EQ(ran.size(), 3u);  // ran immediately
}

TEST_F(Commands, HelpAndFilesOpenInOtherPrograms) {
    Zelu::showHelp(nullptr, 1, 0, L"Walls.htm#top");
    EXPECT_NE(XoShell::log().back().find(L"\"Walls\""), std::wstring::npos);
    Zelu::showHelpTopic(L"zel.chm::/Doors");
    EXPECT_NE(XoShell::log().back().find(L"\"Doors\""), std::wstring::npos);

    EXPECT_EQ(Zelu::shellOpen(L"a b.htm", 1), XoShell::NoProgram);
    XoRegKey::make(XoRegRoot::Classes, L"htmlfile\\shell\\open\\command").writeText(L"", L"browse -new \"%1\" -x");
    XoShell::answerNext(XoShell::NoProgram);
    XoShell::answerNext(XoShell::Done);
    EXPECT_EQ(Zelu::shellOpen(L"a b.htm", 1), XoShell::Done);
    EXPECT_EQ(XoShell::log().back(), L"start browse -new  \"a b.htm\" 1");  // the path is one argument

    XoShell::answerNext(5);
    XoUiScript::instance().clear();
    EXPECT_FALSE(Zelu::openWithShell(L"100%s.doc"));
    EXPECT_NE(XoUiScript::instance().transcript().at(0).find(L"100%s.doc"), std::wstring::npos);
}

TEST_F(Commands, MessageBoxStylesChooseTheButtons) {
    const struct {
        uint32_t style;
        int byDefault;
    } cases[] = {{0, 1}, {1, 1}, {0x101, 2}, {2, 4}, {0x203, 2}, {4, 6}, {0x104, 7}, {0x204, 6}, {0x10F, 1}};
    for (const auto& c : cases)
        EXPECT_EQ(Zelu::taskDialog(L"Well?", c.style), c.byDefault) << c.style;  // dismissed
    EXPECT_EQ(Zelu::askYesNo(L"Well?", 7), 7);
    EXPECT_EQ(Zelu::askYesNoCancel(L"Well?", 0), 2);
    XoUiScript::instance().expect(XoUiScript::kTaskDialog, L"second", XoUiAnswer{7, {}, true});
    EXPECT_EQ(Zelu::askYesNoTaskDialog(L"first", L"second", L"third", true, 6), 7);
    EXPECT_EQ(Zelu::showInfoTaskDialog(L"first", L"", L"", false), 1);
}

TEST_F(Commands, BalloonsAreShownByTheModuleThatOffersThem) {
    Zelu::showInfoBalloon(L"a", L"b", L"c");  // no module does
    XoApHostDialogService& dialogs = XoApHostDialogService::instance();
    std::wstring shown;
    dialogs.remove(L"ZelUiShowInforBalloon");
    dialogs.add(L"ZelUiShowInforBalloon", [&](XoApHostDialogParams* record) {
        const auto* const balloon = xoCast<ZelUiShowInforBalloonParams2Ex>(record);
        shown = balloon ? balloon->texts[0] + balloon->texts[4] + std::to_wstring(balloon->value) : L"another record";
        return Volo::ErrorStatus::Ok;
    });
    Zelu::showInfoBalloon(L"a", L"b", L"c", L"d", L"e", 7);
    EXPECT_EQ(shown, L"ae7");
    dialogs.remove(L"ZelUiShowInforBalloon");
}

TEST_F(Commands, VersionDialogsRememberTheirAnswer) {
    Zelu::setShowVersionDialogs(false);
    EXPECT_EQ(Zelu::getShowMeAgainDialogResult(L"ZelUiBase.NewerVersionOpen"), 1);
    Zelu::setShowMeAgainDialog(L"zeluibase.newerversionopen", 5);  // keys are case-sensitive
    EXPECT_EQ(Zelu::getShowMeAgainDialogResult(L"ZelUiBase.NewerVersionOpen"), 1);
    Zelu::setShowVersionDialogs(true);
    EXPECT_EQ(Zelu::getShowMeAgainDialogResult(L"ZelUiBase.NewerVersionOpen"), 0);
}

TEST_F(Commands, MailHasAPlaceForEachAttachment) {
    static uint32_t answer;
    static std::vector<int32_t> positions;
    ZelMailMessage message;
    message.body = L"0123456789";
    message.attachments.resize(3);
    message.recipients = {{"Ann", "ann@example.org"}};
    message.sendMail = [](CWnd* owner, const ZelMailMessage& sent, uint32_t flags) {
        EXPECT_FALSE(owner->isEnabled);
        EXPECT_EQ(flags, 9u);
        EXPECT_EQ(sent.noteText.size(), 13u);
        for (const auto& attachment : sent.attachments)
            positions.push_back(attachment.position);
        return answer;
    };
    answer = ZelMailMessage::Cancelled;
    EXPECT_TRUE(message.send(8));
    EXPECT_EQ(positions, (std::vector<int32_t>{10, 11, 12}));
    EXPECT_EQ(message.recipients[0].name, "");
    EXPECT_TRUE(Zelu::getAppMainWindow()->isEnabled);

    message.attachments.clear();
    answer = 2;
    EXPECT_FALSE(message.send(8));
    EXPECT_FALSE(XoUiScript::instance().transcript().empty());
}

TEST_F(Commands, OnlyStaffCanCrashTheProgram) {
    const resbuf on = [] {
        resbuf value;
        value.type = XoRb::Short;
        value.int16 = 1;
        return value;
    }();
    setenv("USERDNSDOMAIN", "staff.example", 1);
    EXPECT_FALSE(ZelForceCrashUtils::isUserInBrennixDomain());
    zelBaseAppSettings()->setText(L"Preferences", L"StaffDomains", L"a.example;Staff.example");
    EXPECT_TRUE(ZelForceCrashUtils::isUserInBrennixDomain());
    EXPECT_FALSE(ZelForceCrashUtils::isForceCrashAllowed());
    XoRxVariablesDictionary::theDictionary()->find(L"ZELENABLEFORCECRASH")->setValue(&on);
    EXPECT_TRUE(ZelForceCrashUtils::isForceCrashAllowed());
    setenv("USERDNSDOMAIN", "x.staff.example", 1);
    EXPECT_FALSE(ZelForceCrashUtils::isUserInBrennixDomain());
    unsetenv("USERDNSDOMAIN");
}
