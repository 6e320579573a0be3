// Commands that open learning material: web pages, files of the help folder, and topics of help files.
#include "app/subsystems/Commands.h"
#include "base/app/SystemTools.h"
#include "host/ed/Variables.h"
#include "host/ed/WinMsg.h"
#include "system/files/Path.h"
#include "system/process/Shell.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/commands/GeneralCommandTexts.h"
#include "util/commands/Commands.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

namespace Text = ZelGeneralCommandText;

namespace {

constexpr int kOtherEdition = 7;  // code of the edition that has its own learning material

// Returns the address, file or topic that a command opens.
ZelRmCString targetOf(int32_t command) {
    // The number of the local name is also the base for the target: for kSkillBuilders, 24353,
    // this edition reads text 24354 and the other one 24355. The three texts must therefore keep
    // consecutive numbers.
    const bool isOther = ZelSystemTools::productCode() == kOtherEdition;
    return zelText(command + (isOther ? 2 : 1));
}

// Takes only the folder part of HELPPREFIX and joins the name to it. The variable is read on each
// call, so a changed value applies from the next command on.
std::wstring inHelpFolder(const std::wstring& name) {
    const std::wstring prefix = XoRxVariablesDictionary::theDictionary()->getText(L"HELPPREFIX");
    return XoPath::joined(XoPath::folder(prefix), name);
}

void openAddress(const std::wstring& address) {
    constexpr int kNormalWindow = 1;
    // Results below XoShell::Done count as failures, and the message then contains the address.
    // Help files come through here too, so for them it shows the full path.
    if (Zelu::shellOpen(address.c_str(), kNormalWindow) < XoShell::Done)
        xoutPrint(L"\n" + xoFormat(zelText(ZelSharedText::kCannotOpen), address));
}

void openHelpFile(const ZelRmCString& name) {
    openAddress(inHelpFolder(name));
}

// Opens a topic given as "file::/topic". Ignores any other text.
void openTopic(const ZelRmCString& text) {
    constexpr std::wstring_view kSeparator = L"::/";
    constexpr int kNamedTopic = 0, kPage = 1;
    const size_t at = text.find(kSeparator);
    if (at == std::wstring::npos)
        return;
    // For instance, "a.chm::/b.htm" gives the file "a.chm" and the page "b.htm", while "a.chm::/b"
    // gives the named topic "b". Names ending in ".html" count as pages as well, because they
    // contain ".htm".
    const std::wstring topic = text.substr(at + kSeparator.size());
    const bool isPage = topic.find(L".htm") != std::wstring::npos;
    xoedHelp(inHelpFolder(text.substr(0, at)).c_str(), topic.c_str(), isPage ? kPage : kNamedTopic);
}

// Each row fixes how its target text is read: as an address, as a file name in the help folder, or
// as a file with a topic. Both editions' texts for a command must have the form that its row
// expects.
constexpr ZelUiCmd::CommandRow kHelpCommands[] = {
    {L"ZelSkillBuilders", Text::kSkillBuilders, [] { openAddress(targetOf(Text::kSkillBuilders)); }},
    {L"ZelInterfaceOverview", Text::kInterfaceOverview, [] { openHelpFile(targetOf(Text::kInterfaceOverview)); }},
    {L"ZelWhereIsMyCommand", Text::kWhereIsMyCommand, [] { openTopic(targetOf(Text::kWhereIsMyCommand)); }},
    {L"ZelHelpActiveX", Text::kHelpActiveX, [] { openTopic(targetOf(Text::kHelpActiveX)); }},
    {L"ZelNewFeaturesWorkshop", Text::kNewFeaturesWorkshop, [] { openHelpFile(targetOf(Text::kNewFeaturesWorkshop)); }},
    {L"ZelRibbonCommandLocator", Text::kRibbonCommandLocator,
     [] { openAddress(targetOf(Text::kRibbonCommandLocator)); }},
};

}  // namespace

class ZelUiCmdHelpLinks : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kHelpCommands); }
};

std::unique_ptr<ZelUiCmd> newHelpLinkCommands() {
    return std::make_unique<ZelUiCmdHelpLinks>();
}
