// Base class for the applications of editor libraries. It adds command groups, their help and a default context menu to
// what every application of the product family has. Sibling libraries derive their applications from it too.
#pragma once

#include <set>

#include "base/app/Application.h"

class CMenu;
class XoEdCommandStack;
class ZelEdUiContextApp;
class ZelUiCmd;
class ZelUiCmdMgr;

class ZelAppQpo : public ZelAppVrk {
    XO_CLASS(ZelAppQpo)

public:
    ZelAppQpo(void* appId, const wchar_t* name, void* const* instance, const wchar_t* moduleName);
    ~ZelAppQpo() override;  // deletes the command groups, so call unregisterCommands first

    void commandPrefix(ZelRmCString& prefix, int32_t& length) override;
    ZelRmCString hostProductQuery(bool machineKey) override;
    Volo::ErrorStatus registerCommands() override;
    Volo::ErrorStatus unregisterCommands() override;
    Volo::ErrorStatus bindCommandHelp() override;

    // --- Overridden by derived applications ---
    virtual void helpTopicPrefix(ZelRmCString& prefix);
    virtual CMenu* getAppMenu();  // returns a new menu that the caller owns; null for no menu
    virtual void prepareAppMenu();
    virtual void createCommandGroups();  // passes each new group to addCommandGroup
    virtual void addDefinitionRegistrations();
    virtual void removeDefinitionRegistrations();
    virtual void afterRegisterCommands();
    virtual void beforeUnregisterCommands();
    virtual void getHelpFiles(ZelRmCString& file, ZelRmCString& secondary);

    void addCommandGroup(ZelUiCmd* group);  // takes ownership; unregisterCommands deletes it
    const std::vector<std::unique_ptr<ZelUiCmd>>& commandGroups() const { return m_groups; }
    // These four return InvalidInput if there is no command stack or, except for removeCommandGroupFromHost, no
    // command-group manager.
    Volo::ErrorStatus registerCommandGroups();
    Volo::ErrorStatus removeCommandGroupFromHost();
    // A command that needs dialogs of other modules is registered only while all of them are available. These two
    // update the registrations after a dialog was added or removed.
    Volo::ErrorStatus registerPendingCommands();
    Volo::ErrorStatus unregisterUnavailableCommands();
    bool onMenuCommand(int32_t item);  // returns true if a group handled the item
    // If the application's registry key lists allowed commands, only those are registered. Names are case-sensitive.
    bool isCommandAllowed(const wchar_t* globalName) const;
    void setHelpFiles(const wchar_t* file, const wchar_t* secondary);

protected:
    void registerAppMenu();
    void unRegisterAppMenu();

private:
    void readAllowedCommands();
    ZelRmCString findHelpFile(const wchar_t* file) const;
    struct HelpFile {
        ZelRmCString wanted, found;
    };
    bool findHelpFile(HelpFile& help, const ZelRmCString& file) const;  // returns false if `file` has not changed

    std::vector<std::unique_ptr<ZelUiCmd>> m_groups;
    HelpFile m_help, m_secondaryHelp;
    std::unique_ptr<ZelEdUiContextApp> m_menu;
    std::set<std::wstring> m_allowedCommands;
};
