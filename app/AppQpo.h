// The application of an editor library: command groups, their help and the default context menu on top of what every
// application of the product family has. Sibling libraries derive theirs from it too.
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
    ~ZelAppQpo() override;  // leaves the command groups alone: unregisterCommands deletes them

    void commandPrefix(ZelRmCString& prefix, int32_t& length) override;
    ZelRmCString hostProductQuery(bool machineKey) override;
    Volo::ErrorStatus registerCommands() override;
    Volo::ErrorStatus unregisterCommands() override;
    Volo::ErrorStatus bindCommandHelp() override;

    // --- What a derived application fills ---
    virtual void helpTopicPrefix(ZelRmCString& prefix);
    virtual CMenu* getAppMenu();  // a new menu for the caller; null: no default context menu
    virtual void prepareAppMenu();
    virtual void createCommandGroups();  // calls addCommandGroup
    virtual void addDefinitionRegistrations();
    virtual void removeDefinitionRegistrations();
    virtual void afterRegisterCommands();
    virtual void beforeUnregisterCommands();
    virtual void getHelpFiles(ZelRmCString& file, ZelRmCString& secondary);

    void addCommandGroup(ZelUiCmd* group);  // owned until the commands are unregistered
    const XoArray<ZelUiCmd*>& commandGroups() const { return m_groups; }
    // InvalidInput without a command stack or a command-group manager, as for the two below.
    Volo::ErrorStatus registerCommandGroups();
    Volo::ErrorStatus removeCommandGroupFromHost();
    // Commands that need host dialogs come when all of these are available, and go when one of them went.
    Volo::ErrorStatus registerPendingCommands();
    Volo::ErrorStatus unregisterUnavailableCommands();
    bool onMenuCommand(int32_t item);  // true when a group took it
    // With a list of allowed names in the application's registry key only those exist, compared with case.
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
    bool findHelpFile(HelpFile& help, const ZelRmCString& file) const;  // false when nothing else is wanted than before

    XoArray<ZelUiCmd*> m_groups;
    HelpFile m_help, m_secondaryHelp;
    std::unique_ptr<ZelEdUiContextApp> m_menu;
    std::set<std::wstring> m_allowedCommands;
};
