/*
 * Keeps the registered commands in named groups and finds them by walking the groups from the top.
 * A group exists as long as it holds a command: addCommand() makes it on first use, and
 * removeCommand() erases it with its last one. The other ways of removing go through
 * removeCommand(), so reactors hear of each removal while the command still exists. A separate
 * list of refused names is filled by setRefused(), read by isRefused() and cleared by
 * commandFinished().
 */
#include "host/ed/CommandStack.h"

#include "host/ed/CommandRunner.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "system/text/Text.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoEdCommand, XoRxObject, nullptr, nullptr)
XO_HOST_CLASS_BODY(XoEdCommandStack, XoRxObject, nullptr, nullptr)

XoEdCommandStack::XoEdCommandStack() = default;
XoEdCommandStack::~XoEdCommandStack() = default;

// The result points into m_groups, so it is valid only until a group is added, erased or moved. A
// null name is compared as an empty one.
XoEdCommandStack::Group* XoEdCommandStack::group(const wchar_t* name) {
    for (Group& group : m_groups)
        if (xoEqualNoCase(group.name, name ? name : L""))
            return &group;
    return nullptr;
}

ErrorStatus XoEdCommandStack::addCommand(const wchar_t* groupName, const wchar_t* globalName, const wchar_t* localName,
                                         int flags, std::function<void()> handler, void* context, int code,
                                         XoResourceModule* resources, XoEdCommand** made) {
    if (!groupName || !*groupName || !globalName || !*globalName || !handler)
        return ErrorStatus::InvalidInput;
    // Done before the check for duplicates, so that the substituted name is checked among the
    // local names too.
    if (!localName || !*localName)
        localName = globalName;
    // Global names are compared with global names and local with local, so one command's global
    // name can equal another's local name.
    if (lookupGlobal(globalName) || lookupLocal(localName))
        return ErrorStatus::DuplicateKey;

    const auto command = std::make_shared<XoEdCommand>();
    command->m_globalName = globalName;
    command->m_localName = localName;
    command->m_groupName = groupName;
    command->m_flags = flags;
    command->m_handler = std::move(handler);
    command->m_context = context;
    command->m_code = code;
    command->m_resources = resources;
    Group* into = group(groupName);
    // A new group goes to the bottom. Adding it can move the others in memory, so pointers from
    // earlier group() calls are not used after it.
    if (!into)
        into = &m_groups.emplace_back(Group{groupName, {}});
    into->commands.push_back(command);
    if (made)
        *made = command.get();
    m_reactors.notify([&](XoEdCommandStackReactor& reactor) { reactor.commandAdded(command.get()); });
    return ErrorStatus::Ok;
}

ErrorStatus XoEdCommandStack::removeCommand(const wchar_t* groupName, const wchar_t* globalName) {
    XoEdCommand* command = lookupGlobal(globalName);
    if (!command || !xoEqualNoCase(command->m_groupName, groupName ? groupName : L""))
        return ErrorStatus::KeyNotFound;
    m_reactors.notify([&](XoEdCommandStackReactor& reactor) { reactor.commandToBeRemoved(command); });
    // Looked up only after the reactors have run, because one that adds a command can move the
    // groups.
    Group* from = group(groupName);
    std::erase_if(from->commands, [&](const auto& held) { return held.get() == command; });
    if (from->commands.empty())
        m_groups.erase(m_groups.begin() + (from - m_groups.data()));
    return ErrorStatus::Ok;
}

ErrorStatus XoEdCommandStack::removeGroup(const wchar_t* groupName) {
    if (!group(groupName))
        return ErrorStatus::KeyNotFound;
    // The group is looked up again on each pass, because removeCommand() erases it with its last
    // command, which ends the loop. The name is copied because the command that owns it can be
    // destroyed during the call.
    while (Group* from = group(groupName))
        removeCommand(groupName, std::wstring(from->commands.back()->m_globalName).c_str());
    return ErrorStatus::Ok;
}

ErrorStatus XoEdCommandStack::groupToTop(const wchar_t* groupName) {
    Group* wanted = group(groupName);
    if (!wanted)
        return ErrorStatus::KeyNotFound;
    const auto at = m_groups.begin() + (wanted - m_groups.data());
    // The other groups keep their order: with A, B, C and C wanted, the result is C, A, B.
    std::rotate(m_groups.begin(), at, at + 1);
    return ErrorStatus::Ok;
}

std::vector<XoEdCommand*> XoEdCommandStack::commands() const {
    std::vector<XoEdCommand*> all;
    for (const Group& group : m_groups)
        for (const auto& command : group.commands)
            all.push_back(command.get());
    return all;
}

XoEdCommand* XoEdCommandStack::lookupGlobal(const wchar_t* name) const {
    for (const Group& group : m_groups)
        for (const auto& command : group.commands)
            if (xoEqualNoCase(command->m_globalName, name ? name : L""))
                return command.get();
    return nullptr;
}

XoEdCommand* XoEdCommandStack::lookupLocal(const wchar_t* name) const {
    for (const Group& group : m_groups)
        for (const auto& command : group.commands)
            if (xoEqualNoCase(command->m_localName, name ? name : L""))
                return command.get();
    return nullptr;
}

// Turns a plain pointer into a shared one, so that the command can outlive its removal. Gives null
// if no group holds it.
std::shared_ptr<XoEdCommand> XoEdCommandStack::share(const XoEdCommand* wanted) const {
    for (const Group& group : m_groups)
        for (const auto& command : group.commands)
            if (command.get() == wanted)
                return command;
    return nullptr;
}

void XoEdCommandStack::setRefused(std::vector<std::wstring> globalNames, const wchar_t* untilCommand) {
    m_refused = std::move(globalNames);
    m_refusedUntil = untilCommand ? untilCommand : L"";
    XoApDocManager* documents = xoapDocManager();
    const auto* running = documents ? xoedCommandRunner().innermostCommand(documents->curDocument()) : nullptr;
    m_refusedBy = running ? running->name : L"";
}

bool XoEdCommandStack::isRefused(const XoEdCommand& command) const {
    return std::any_of(m_refused.begin(), m_refused.end(),
                       [&](const std::wstring& name) { return xoEqualNoCase(name, command.m_globalName); });
}

void XoEdCommandStack::commandFinished(const std::wstring& globalName, bool wasPlainEnd) {
    // If A is running when setRefused() gets B as `untilCommand`, a plain end of B clears the
    // list, and so does a cancelled or failed A. A plain end of A or a cancelled B leaves it.
    if (xoEqualNoCase(globalName, wasPlainEnd ? m_refusedUntil : m_refusedBy))
        m_refused.clear();
}

std::vector<std::wstring> XoEdCommandStack::removeThoseOf(const XoRxLibraryRange& library) {
    std::vector<std::wstring> removed;
    // commands() returns a separate list, so removeCommand() can change the groups during the
    // loop.
    for (XoEdCommand* command : commands())
        if (library.contains(command->m_handler)) {
            removed.push_back(L"command " + command->m_globalName);
            removeCommand(std::wstring(command->m_groupName).c_str(), std::wstring(command->m_globalName).c_str());
        }
    return removed;
}

XoEdCommandStack* xoedCommandStack() {
    return xorxRegistered<XoEdCommandStack>(L"VOLO_REGISTERED_COMMANDS");
}
