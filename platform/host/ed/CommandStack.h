// The registered commands, in groups. The command stack is in the system registry as "VOLO_REGISTERED_COMMANDS".
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/ed/EditorReactors.h"

class XoResourceModule;
class XoRxLibraryRange;

namespace XoEdCommandFlag {
enum : int {
    Modal = 0,
    Transparent = 0x1,
    UsePickfirst = 0x2,        // The pickfirst set is not cleared before the command starts.
    Redraw = 0x4,              // The pickfirst set and the grip set are not cleared at all.
    CreatesObject = 0x400000,  // The properties palette can change the new object while the command runs.
    NotRepeated = 0x800000,    // Enter on an empty line does not repeat it.
    NotInBlockEditor = 0x2000000,
};
}

class XoEdCommand : public XoRxObject {
    XO_CLASS(XoEdCommand)
public:
    const wchar_t* globalName() const { return m_globalName.c_str(); }
    const wchar_t* localName() const { return m_localName.c_str(); }
    const wchar_t* groupName() const { return m_groupName.c_str(); }
    int flags() const { return m_flags; }
    void* context() const { return m_context; }
    int code() const { return m_code; }

    void addReactor(XoEdCommandReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoEdCommandReactor* reactor) { m_reactors.remove(reactor); }
    template <class Call>
    void notify(Call call) {
        m_reactors.notify(call);
    }

private:
    friend class XoEdCommandStack;
    friend class XoEdCommandRunner;
    std::wstring m_globalName, m_localName, m_groupName;
    int m_flags = 0;
    std::function<void()> m_handler;
    void* m_context = nullptr;
    int m_code = -1;
    XoResourceModule* m_resources = nullptr;
    XoReactorList<XoEdCommandReactor> m_reactors;
};

class XoEdCommandStack : public XoRxObject {
    XO_CLASS(XoEdCommandStack)
public:
    XoEdCommandStack();
    ~XoEdCommandStack() override;

    // Returns DuplicateKey if a command in any group has the global or the local name. Names are compared without case.
    Volo::ErrorStatus addCommand(const wchar_t* group, const wchar_t* globalName, const wchar_t* localName, int flags,
                                 std::function<void()> handler, void* context = nullptr, int code = -1,
                                 XoResourceModule* resources = nullptr, XoEdCommand** made = nullptr);
    // Returns KeyNotFound if there is no such command. A running command can be removed; it still ends normally.
    Volo::ErrorStatus removeCommand(const wchar_t* group, const wchar_t* globalName);
    Volo::ErrorStatus removeGroup(const wchar_t* group);
    Volo::ErrorStatus groupToTop(const wchar_t* group);
    std::vector<XoEdCommand*> commands() const;  // group by group, top group first, in order of adding

    XoEdCommand* lookupGlobal(const wchar_t* name) const;
    XoEdCommand* lookupLocal(const wchar_t* name) const;

    // Refuses typed commands with these global names and prints a message instead. The refusal ends when `untilCommand`
    // has completed, or when the command that is running now is cancelled or fails.
    void setRefused(std::vector<std::wstring> globalNames, const wchar_t* untilCommand);
    bool isRefused(const XoEdCommand& command) const;
    // Called by the runner; can end the refusal.
    void commandFinished(const std::wstring& globalName, bool wasPlainEnd);

    // Removes the commands whose handlers are in a library that is being closed, and returns a line of text for each.
    std::vector<std::wstring> removeThoseOf(const XoRxLibraryRange& library);

    void addReactor(XoEdCommandStackReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(XoEdCommandStackReactor* reactor) { m_reactors.remove(reactor); }
    template <class Call>
    void notify(Call call) {
        m_reactors.notify(call);
    }

private:
    friend class XoEdCommandRunner;
    struct Group {
        std::wstring name;
        std::vector<std::shared_ptr<XoEdCommand>> commands;  // shared with the runner while they run
    };
    Group* group(const wchar_t* name);
    std::shared_ptr<XoEdCommand> share(const XoEdCommand* command) const;

    std::vector<Group> m_groups;  // top group first
    std::vector<std::wstring> m_refused;
    std::wstring m_refusedUntil, m_refusedBy;
    XoReactorList<XoEdCommandStackReactor> m_reactors;
};

XoEdCommandStack* xoedCommandStack();  // Returns null if it has been removed from the system registry.
