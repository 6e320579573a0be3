#include "util/commands/Commands.h"

#include "base/app/VariableNames.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/WinMsg.h"
#include "system/files/Path.h"
#include "system/process/Shell.h"
#include "system/registry/RegistryTree.h"
#include "system/resources/ResourceModule.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kCancel = L"\x03\x03";

// Makes a command load its own texts, not those of the module that starts it.
class HostResourceScope {
public:
    HostResourceScope() : m_previous(XoResourceModule::setCurrent(nullptr)) {}
    ~HostResourceScope() { XoResourceModule::setCurrent(m_previous); }
    HostResourceScope(const HostResourceScope&) = delete;
    HostResourceScope& operator=(const HostResourceScope&) = delete;

private:
    XoResourceModule* m_previous;
};

XoApDocument* orCurrent(XoApDocument* document) {
    return document || !xoapDocManager() ? document : xoapDocManager()->curDocument();
}

struct SendOptions {
    bool activate = false, wrapUp = false, echo = false;
};

void send(XoApDocument* document, const std::wstring& text, const SendOptions& options) {
    if (document)
        xoapDocManager()->executeString(document, text.c_str(), options.activate, options.wrapUp, options.echo);
}

// Cancels the running command and sets the focus, so that another command can start.
XoApDocument* prepareFor(XoApDocument* document) {
    document = orCurrent(document);
    Zelu::cancelActiveCommand(document);
    xodbHostApplicationServices()->mainWindow()->setFocus();
    return document;
}

std::wstring addressOf(const std::wstring& topic) {
    return topic.empty() ? std::wstring() : L"zelhelp:" + topic;
}

// Returns the topic that the shared resources give for a number, or the number itself if there is none.
std::wstring topicOf(uint32_t stringId) {
    const XoResourceModule* const texts = ZelRm::GetResourceHandle(L"ZelResUI");
    const std::wstring topic = texts ? texts->loadString(static_cast<int32_t>(stringId)) : ZelRmCString();
    return topic.empty() ? std::to_wstring(stringId) : topic;
}

// Returns the command registered for web pages, without its "%1" argument. Returns an empty text if there is none.
std::wstring webPageProgram() {
    const auto typeName = XoRegKey::open(XoRegRoot::Classes, L".htm").readText(L"");
    for (const std::wstring& key : {std::wstring(L".htm"), typeName.value_or(L"")}) {
        const auto command = XoRegKey::open(XoRegRoot::Classes, key + L"\\shell\\open\\command").readText(L"");
        if (!command || command->empty())
            continue;
        const size_t quoted = command->find(L"\"%1\"");
        return command->substr(0, quoted != std::wstring::npos ? quoted : command->find(L"%1"));
    }
    return {};
}

}  // namespace

bool Zelu::cancelActiveCommand(XoApDocument* document) {
    document = orCurrent(document);
    if (!document)
        return false;
    int activity = 0;
    const bool isActive = getSysVar(Zel::Variable::kCommandActivity, activity) == ErrorStatus::Ok && activity != 0;
    if (!isActive && document->isQuiescent() && !xoapDocManager()->inputPending(document))
        return false;
    const HostResourceScope hostResources;
    send(document, kCancel, {.activate = true});
    return true;
}

bool Zelu::executeCommand(const wchar_t* command, XoApDocument* document, bool echo) {
    document = prepareFor(document);
    send(document, std::wstring(command) + L"\n", {.echo = echo});
    return true;
}

bool Zelu::executeMenuCommand(const wchar_t* command, XoApDocument* document) {
    prepareFor(document);
    return xoedSendMenuStringToExecute((std::wstring(command) + L"\n").c_str(), true) == 0;
}

bool Zelu::postCancelCommand() {
    return postCommandString(L"CANCELCMD", false);
}

void Zelu::sendStringToCurrentDocument(const ZelRmCString& text, bool wrapUpInactiveDocument, bool echo) {
    if (!text.empty())
        send(orCurrent(nullptr), text + L"\n", {.wrapUp = wrapUpInactiveDocument, .echo = echo});
}

int Zelu::sendCommandWithAllArgs(const resbuf* list) {
    const HostResourceScope hostResources;
    return xoedCmdS(list, false, nullptr);
}

bool Zelu::isScriptRunning() {
    int activity = 0;
    getSysVar(Zel::Variable::kCommandActivity, activity);
    return (activity & XoEdActivity::Script) != 0;
}

bool Zelu::isRepeatedCommand(XoApDocument* document) {
    return GetCommandRepeated(document) != 0;
}

bool Zelu::getActiveCommandName(XoApDocument* document, XoString& name) {
    std::wstring active;
    if (!document || document->isQuiescent() || xoedGetCommandForDocument(document, active, false) != 0)
        return false;
    name = active;
    return true;
}
bool Zelu::getActiveCommandName(XoApDocument* document, ZelRmCString& name) {
    XoString active;
    const bool isActive = getActiveCommandName(document, active);
    if (isActive)
        name = active;
    return isActive;
}

int Zelu::showHelp(const wchar_t* file, uint32_t command, uint32_t data, const wchar_t* topic) {
    if (file && xoEqualNoCase(XoPath::extension(file), L".chm") && !xoapFindFile(file).empty()) {
        if (command != kHelpContext)
            return xoedHelp(file, topic, 0);
        XoShell::help(file, std::to_wstring(data), kHelpContext);
        return 1;
    }
    if (command == kHelpContext)
        return xoedHelp(nullptr, topicOf(data).c_str(), 0);
    const std::wstring page = topic ? topic : L"";
    return xoedHelp(nullptr, page.substr(0, page.find(L".htm")).c_str(), 0);
}

void Zelu::showHelpTopic(const wchar_t* link) {
    const std::wstring text = link ? link : L"";
    const size_t separator = text.find(L"::/");
    xoedHelp(nullptr, text.substr(separator == std::wstring::npos ? 0 : separator + 3).c_str(), 0);
}

ZelRmCString Zelu::composeToolTipUriString(uint32_t stringId, bool) {
    return addressOf(topicOf(stringId));
}
ZelRmCString Zelu::composeToolTipUriString(const wchar_t* topic, bool) {
    return addressOf(topic ? topic : L"");
}

int Zelu::shellOpen(const wchar_t* path, int show) {
    const int result = XoShell::open(path, L"open", show);
    const std::wstring program = result >= XoShell::Done ? std::wstring() : webPageProgram();
    return program.empty() ? result : XoShell::start(program, path, show);
}

std::unique_ptr<XoIcon> Zelu::getHandCursor(int flag) {
    return flag == 0 ? std::make_unique<XoIcon>(XoImage(32, 32, 0xFFFFFFFF)) : nullptr;
}
