// Commands that open learning material: web pages, files of the help folder, and topics of help files.
#include "app/subsystems/Commands.h"
#include "base/app/SystemTools.h"
#include "host/ed/Variables.h"
#include "host/ed/WinMsg.h"
#include "system/files/Path.h"
#include "ui/cmd/CommandGroup.h"
#include "util/commands/Commands.h"
#include "util/text/CoreTexts.h"

namespace {

constexpr int kOtherEdition = 7;  // code of the edition that has its own learning material
constexpr int kNormalWindow = 1;

ZelRmCString target(int32_t number, int32_t numberInOtherEdition) {
    const bool isOther = ZelSystemTools::productCode() == kOtherEdition;
    return zelText(isOther ? numberInOtherEdition : number);
}

std::wstring inHelpFolder(const std::wstring& name) {
    const std::wstring prefix = XoRxVariablesDictionary::theDictionary()->getText(L"HELPPREFIX");
    return XoPath::joined(XoPath::folder(prefix), name);
}

void openAddress(const ZelRmCString& address) {
    Zelu::shellOpen(address.c_str(), kNormalWindow);
}

void openHelpFile(const ZelRmCString& name) {
    Zelu::shellOpen(inHelpFolder(name).c_str(), kNormalWindow);
}

// Opens a topic given as "file::/topic". Ignores any other text.
void openTopic(const ZelRmCString& text) {
    constexpr std::wstring_view kSeparator = L"::/";
    constexpr int kNamedTopic = 0, kPage = 1;
    const size_t at = text.find(kSeparator);
    if (at == std::wstring::npos)
        return;
    const std::wstring topic = text.substr(at + kSeparator.size());
    const bool isPage = topic.find(L".htm") != std::wstring::npos;
    xoedHelp(inHelpFolder(text.substr(0, at)).c_str(), topic.c_str(), isPage ? kPage : kNamedTopic);
}

constexpr ZelUiCmd::CommandRow kHelpCommands[] = {
    {L"ZelSkillBuilders", 24353, [] { openAddress(target(24354, 24355)); }},
    {L"ZelInterfaceOverview", 24356, [] { openHelpFile(target(24357, 24358)); }},
    {L"ZelWhereIsMyCommand", 24359, [] { openTopic(target(24360, 24361)); }},
    {L"ZelHelpActiveX", 24365, [] { openTopic(target(24366, 24367)); }},
    {L"ZelNewFeaturesWorkshop", 24375, [] { openHelpFile(target(24376, 24377)); }},
    {L"ZelRibbonCommandLocator", 24378, [] { openAddress(target(24379, 24380)); }},
};

}  // namespace

class ZelUiCmdHelpLinks : public ZelUiCmd {
public:
    void registerCommands(XoEdCommandStack*, const wchar_t*) override { addCommands(kHelpCommands); }
};

ZelUiCmd* newHelpLinkCommands() {
    return new ZelUiCmdHelpLinks;
}
