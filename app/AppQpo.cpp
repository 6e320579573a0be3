/*
 * Carries an application's commands from creation to removal, together with their help and default
 * context menu. registerCommands reads the list of allowed names, lets the derived class create
 * its groups and then passes the groups to the host's command stack and the command-group manager.
 * Each group keeps a record per command, and registerPendingCommands and
 * unregisterUnavailableCommands use these records to follow the dialogs that come and go.
 * setHelpFiles resolves the help files that bindCommandHelp later ties to the commands. Both the
 * stack and the manager can be missing, so they are fetched and checked again in each method.
 */
#include "app/AppQpo.h"

#include "app/Components.h"
#include "app/CoreServices.h"
#include "host/ap/HostServices.h"
#include "host/ed/CommandHelp.h"
#include "host/ed/CommandStack.h"
#include "host/rx/ResultBuffer.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/ContextMenus.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelAppQpo, ZelAppVrk, nullptr)

namespace {

ZelRmCString withoutCase(std::wstring_view text) {
    return xoLower(text);
}

}  // namespace

ZelAppQpo::ZelAppQpo(void* appId, const wchar_t* name, void* const* instance, const wchar_t* moduleName)
    : ZelAppVrk(appId, name, instance, moduleName) {}
ZelAppQpo::~ZelAppQpo() = default;

void ZelAppQpo::commandPrefix(ZelRmCString& prefix, int32_t& length) {
    prefix = L"ZEL";
    length = 12;
}

ZelRmCString ZelAppQpo::hostProductQuery(bool machineKey) {
    const XoDbHostApplicationServices* host = xodbHostApplicationServices();
    return machineKey ? host->machineProductKey() : host->productText(false);
}

void ZelAppQpo::helpTopicPrefix(ZelRmCString& prefix) {
    prefix = L"ZELID_";
}
CMenu* ZelAppQpo::getAppMenu() {
    return nullptr;
}
void ZelAppQpo::prepareAppMenu() {}
void ZelAppQpo::createCommandGroups() {}
void ZelAppQpo::addDefinitionRegistrations() {}
void ZelAppQpo::removeDefinitionRegistrations() {}
void ZelAppQpo::afterRegisterCommands() {}
void ZelAppQpo::beforeUnregisterCommands() {}
// Hands out the paths that setHelpFiles resolved; they are empty until it has been called.
void ZelAppQpo::getHelpFiles(ZelRmCString& file, ZelRmCString& secondary) {
    file = m_help.found;
    secondary = m_secondaryHelp.found;
}

// --- Commands ---

ErrorStatus ZelAppQpo::registerCommands() {
    // Has to come before the groups are registered: while the set is still empty, isCommandAllowed
    // lets each command through.
    readAllowedCommands();
    createCommandGroups();
    registerCommandGroups();  // a failure doesn't keep the rest from being registered
    addDefinitionRegistrations();
    afterRegisterCommands();
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppQpo::unregisterCommands() {
    beforeUnregisterCommands();
    removeDefinitionRegistrations();
    // The host drops its commands while the group objects still exist; the loop below deletes
    // them.
    removeCommandGroupFromHost();
    ZelUiCmdMgr* manager = zelCommandGroupManager();
    // The manager gets a raw pointer, so it must let go of a group before pop_back deletes it.
    // Without a manager the groups are deleted all the same.
    for (; !m_groups.empty(); m_groups.pop_back())
        if (manager)
            manager->removeCommandGroup(m_groups.back().get());
    return ErrorStatus::Ok;
}

void ZelAppQpo::readAllowedCommands() {
    // The cast gives null if there is no registry info or it is of another kind. The set then
    // stays as it is, and an empty set means no restriction.
    const auto* info = dynamic_cast<ZelRegistryInfoDesktop*>(registryInfo());
    if (!info)
        return;
    const XoRegKey commands = info->getAppRegistryKey(XoRegKey::kRead).subkey(L"Commands");
    // Only the names of the values count, not their data. The loop ends at the first index that
    // has no value.
    for (size_t i = 0; const auto name = commands.valueName(i); ++i)
        m_allowedCommands.insert(*name);
}

void ZelAppQpo::addCommandGroup(ZelUiCmd* group) {
    m_groups.emplace_back(group);
    group->m_application = this;
}

ErrorStatus ZelAppQpo::registerCommandGroups() {
    XoEdCommandStack* stack = xoedCommandStack();
    ZelUiCmdMgr* manager = zelCommandGroupManager();
    if (!stack || !manager)
        return ErrorStatus::InvalidInput;
    for (const auto& group : m_groups) {
        group->m_records.clear();  // otherwise a second pass would list each pending command twice
        // Each group registers under the application's name, so the host sees a single group. That
        // is why one removeGroup call in removeCommandGroupFromHost covers them all.
        group->registerCommands(stack, name().c_str());
        manager->addCommandGroup(group.get());
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppQpo::removeCommandGroupFromHost() {
    XoEdCommandStack* stack = xoedCommandStack();
    return stack ? stack->removeGroup(name().c_str()) : ErrorStatus::InvalidInput;
}

// Goes through the records that registerCommands left unregistered and adds those whose dialogs
// have become available. Calling it again is harmless, since records already marked are skipped.
ErrorStatus ZelAppQpo::registerPendingCommands() {
    if (!xoedCommandStack() || !zelCommandGroupManager())
        return ErrorStatus::InvalidInput;
    for (const auto& group : m_groups)
        for (ZelUiCmd::CommandRecord& record : group->m_records)
            if (!record.isRegistered && record.dialogs.areAvailable()) {
                group->addCommand(record.globalName, record.localName, record.handler, record.flags);
                // The mark follows the call, not its outcome, so a marked record doesn't prove
                // that the host has the command.
                record.isRegistered = true;
            }
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppQpo::unregisterUnavailableCommands() {
    XoEdCommandStack* stack = xoedCommandStack();
    if (!stack || !zelCommandGroupManager())
        return ErrorStatus::InvalidInput;
    for (const auto& group : m_groups)
        for (ZelUiCmd::CommandRecord& record : group->m_records) {
            if (!record.isRegistered || record.dialogs.areAvailable())
                continue;
            const ErrorStatus status = stack->removeCommand(name().c_str(), record.globalName);
            if (status == ErrorStatus::Ok || status == ErrorStatus::KeyNotFound) {  // isCommandAllowed kept it out
                record.isRegistered = false;
            } else {
                // The record stays marked as registered, so the next call tries to remove the
                // command again.
                zelPrint(ZelSharedText::kCommandRefused, record.globalName);
                zelBaseReportStatus(status);
            }
        }
    return ErrorStatus::Ok;
}

bool ZelAppQpo::onMenuCommand(int32_t item) {
    // Stops at the first group that returns a nonzero value; later groups don't see the item.
    return std::any_of(m_groups.begin(), m_groups.end(),
                       [&](const auto& group) { return group->onMenuCommand(item) != 0; });
}

bool ZelAppQpo::isCommandAllowed(const wchar_t* globalName) const {
    return m_allowedCommands.empty() || m_allowedCommands.contains(globalName);
}

// --- Help ---

ErrorStatus ZelAppQpo::bindCommandHelp() {
    ZelRmCString file, secondary, prefix;
    getHelpFiles(file, secondary);
    const ZelRegistryInfo* baseSettings = zelBaseAppSettings();
    // With this setting on, the help bindings stay as they are. Missing base settings count as the
    // setting being off.
    if (baseSettings && baseSettings->getBool(L"Preferences", L"NoContextHelp", false))
        return ErrorStatus::Ok;
    helpTopicPrefix(prefix);

    XoEdCommandStack* stack = xoedCommandStack();
    if (!stack)
        return ErrorStatus::Ok;
    // The loop below stops at the first command of another group, so this application's commands
    // must be at the front of the stack.
    stack->groupToTop(name().c_str());
    // The lower-case copy serves only the test of the extension, so "Core.CHM" passes too. The
    // file must also be found, or the commands get their topic without a file.
    const bool hasFile = withoutCase(file).ends_with(L".chm") && !findHelpFile(file.c_str()).isEmpty();
    const wchar_t* usedFile = hasFile ? file.c_str() : nullptr;
    for (const XoEdCommand* command : stack->commands()) {
        if (name() != command->groupName())
            break;
        // With the default prefix, a command with the global name "POLYGON" gets the topic
        // "ZELID_POLYGON". The local name is bound to the same topic.
        const ZelRmCString topic = prefix + command->globalName();
        xoedSetFunHelp(command->globalName(), usedFile, topic.c_str(), 0);
        xoedSetFunHelp(command->localName(), usedFile, topic.c_str(), 0);
    }
    return ErrorStatus::Ok;
}

ZelRmCString ZelAppQpo::findHelpFile(const wchar_t* file) const {
    return ZelRmCString(xoapFindFile(file));
}

bool ZelAppQpo::findHelpFile(HelpFile& help, const ZelRmCString& file) const {
    // Compares with the name asked for, not with the path found. Passing "Core.chm" twice is
    // therefore no change, even if the first call resolved it to a full path.
    if (help.wanted == file)
        return false;
    help.wanted = help.found = file;
    if (file.isEmpty())
        return true;
    // The folder is joined as it stands and has to end in a backslash: "C:\App\" and "Core.chm"
    // give "C:\App\Help\Core.chm". If that isn't found, the plain name is searched for, and if
    // that fails too, `found` keeps the name as given.
    const ZelRmCString inHelpFolder = findHelpFile(xoFormat(L"%sHelp\\%s", folder(), file).c_str());
    const ZelRmCString found = inHelpFolder.isEmpty() ? findHelpFile(file.c_str()) : inHelpFolder;
    if (!found.isEmpty())
        help.found = found;
    return true;
}

void ZelAppQpo::setHelpFiles(const wchar_t* file, const wchar_t* secondary) {
    // A new main help file makes the host's group be removed and registered afresh. If the removal
    // fails, nothing is registered again. A new secondary file only updates its path.
    if (findHelpFile(m_help, file) && removeCommandGroupFromHost() == ErrorStatus::Ok)
        registerCommandGroups();
    findHelpFile(m_secondaryHelp, secondary);
}

// --- Default context menu ---

void ZelAppQpo::registerAppMenu() {
    if (!std::unique_ptr<CMenu>(getAppMenu()))  // only checks that the application has a menu
        return;
    m_menu = std::make_unique<ZelEdUiContextApp>(this);
    // The host is given a raw pointer, so m_menu has to live until unRegisterAppMenu has removed
    // it. If the host refuses the menu, it is dropped at once and there is nothing to remove
    // later.
    if (!xoedAddDefaultContextMenu(m_menu.get(), appId(), displayName().c_str()))
        m_menu.reset();
}

void ZelAppQpo::unRegisterAppMenu() {
    if (m_menu)
        xoedRemoveDefaultContextMenu(m_menu.get());
    m_menu.reset();
}

// --- Commands refused by applications ---

bool dispatchInplaceEditRequest(bool isEditing, const wchar_t* command) {
    // The first application that refuses ends the search, so later ones aren't asked. Applications
    // not derived from ZelAppQpo are passed over.
    return std::ranges::any_of(Zel::loadedApplications(), [&](ZelAppVrk* app) {
        return app->isKindOf(ZelAppQpo::desc()) && app->inplaceEditRequest(command, isEditing);
    });
}
