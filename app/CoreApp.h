// The library's single application object. It installs the library's features in the host and removes them again.
#pragma once

#include "app/AppQpo.h"
#include "app/Packaging.h"

class XoDbDatabase;
class ZelCommonImages;
class ZelCoreProfileManagerReactor;
class ZelUiCmd;

class ZelEdUiContext;

class ZelCoreApp : public ZelAppQpo {
    XO_CLASS(ZelCoreApp)

public:
    explicit ZelCoreApp(void* appId);
    // Defined in CoreApp.cpp, where ZelEdUiContext and ZelUiCmd are complete types. The unique_ptr
    // members need that to delete what they hold, so the destructor can't be defaulted here.
    ~ZelCoreApp() override;

    Volo::ErrorStatus init() override;
    Volo::ErrorStatus unload() override;
    void requiredBaseModules(ZelRmCStringArray& names) override;
    void requiredHostModules(ZelRmCStringArray& names) override;
    void requiredModelerModules(ZelRmCStringArray& names) override;
    void appDescription(ZelRmCString& text) override;
    Volo::ErrorStatus addServiceDependencies() override;
    Volo::ErrorStatus removeServiceDependencies() override;
    // Fills the base class's list and m_heldGroups.
    void createCommandGroups() override;
    void addDefinitionRegistrations() override;
    void removeDefinitionRegistrations() override;
    Volo::ErrorStatus defineLispFunctions() override;
    Volo::ErrorStatus undefineLispFunctions() override;
    Volo::ErrorStatus invokeLispFunction() override;
    void applyDefaultAnnotationScale(XoDbDatabase* db) override;

    ZelRmCString defaultAnnotationScaleName(const XoDbDatabase* db) const;  // from the settings
    Volo::ErrorStatus registerHeldCommandGroups();                          // see ZelCoreServices

    uint32_t explodeType = 0;  // set while an export runs

private:
    void installContextMenu();
    void removeContextMenu();
    void installPackaging();
    void removePackaging();

    // The host holds a raw pointer to this menu from init to unload.
    std::unique_ptr<ZelEdUiContext> m_contextMenu;
    std::vector<std::unique_ptr<ZelUiCmd>> m_heldGroups;  // until they are registered
    std::shared_ptr<ZelCoreProfileManagerReactor> m_profileReactor;
    // Created in init and dropped in unload, so it is null outside that span.
    std::shared_ptr<ZelCommonImages> m_commonImages;
    // Held by value, and its address is registered with the bundlor manager. The application
    // object must therefore not be destroyed before removePackaging has run.
    ZelExportToMorvaneBundlorCreationNotificationHandler m_creationHandler;
};
