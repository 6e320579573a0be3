// An application represents one library of the product family to the others. Each library creates one object of a class
// derived from ZelAppVrk and passes every message of the host to Zel::dispatch, which calls the operations of that
// object in a fixed order.
#pragma once

#include <memory>

#include "base/app/Settings.h"
#include "host/db/ObjectId.h"
#include "host/rx/Service.h"
#include "system/text/Text.h"

class XoDbObject;

class ZelAppVrk : public XoRxService {
    XO_CLASS(ZelAppVrk)

public:
    using Databases = XoArray<XoDbDatabase*>;

    // `instance` is the address of the variable that holds the library's handle; `moduleName` names its resources.
    ZelAppVrk(void* appId, const wchar_t* name, void* const* instance, const wchar_t* moduleName);
    ZelAppVrk(const ZelAppVrk&) = delete;
    ZelAppVrk& operator=(const ZelAppVrk&) = delete;
    ~ZelAppVrk() override;

    const ZelRmCString& name() const { return m_name; }
    const ZelRmCString& moduleName() const { return m_moduleName; }
    ZelRmCString folder() const;       // of the library's file, with a trailing separator
    ZelRmCString displayName() const;  // the description, else the name
    void* appId() const { return m_appId; }
    void* instance() const { return *m_instance; }

    ZelRegistryInfo* registryInfo() const { return m_userSettings.get(); }
    ZelRegistryInfo* defaultSettings() const { return m_defaultSettings.get(); }
    ZelRegistryInfo* userSettings() const { return m_userSettings.get(); }

    // --- Called by the dispatcher ---
    // These three append the names of applications and host modules that must be loaded before this one.
    virtual void requiredBaseModules(ZelRmCStringArray& names);
    virtual void requiredHostModules(ZelRmCStringArray& names);
    virtual void requiredModelerModules(ZelRmCStringArray& names);
    virtual Volo::ErrorStatus addServiceDependencies();
    virtual Volo::ErrorStatus removeServiceDependencies();
    virtual Volo::ErrorStatus init();
    virtual Volo::ErrorStatus unload();
    virtual Volo::ErrorStatus registerCommands();
    virtual Volo::ErrorStatus unregisterCommands();
    virtual Volo::ErrorStatus bindCommandHelp();
    virtual Volo::ErrorStatus defineLispFunctions();    // for the current document, after it was loaded
    virtual Volo::ErrorStatus undefineLispFunctions();  // before a document is unloaded
    virtual Volo::ErrorStatus invokeLispFunction();
    virtual void applyDefaultAnnotationScale(XoDbDatabase* db);

    // The next two are for other modules. The base library does not call them.
    virtual void commandPrefix(ZelRmCString& prefix, int32_t& length);
    virtual ZelRmCString hostProductQuery(bool machineKey);
    virtual void appDescription(ZelRmCString& text);
    virtual void printVersion();  // on the command line, with the name

    // --- Events that every loaded application receives. `activity` is the number that the host's event has. ---
    virtual void xrefBind(XoDbDatabase* host, int activity, XoDbObjectId item);
    virtual void xrefDetach(XoDbDatabase* host, int activity, XoDbObjectId item);
    virtual void xrefUnload(XoDbDatabase* host, int activity, XoDbObjectId item);
    virtual void xrefAttach(XoDbDatabase* host, int activity, const wchar_t* path, const Databases& sources);
    virtual void xrefOverlay(XoDbDatabase* host, int activity, const wchar_t* path, const Databases& sources);
    virtual void xrefReload(XoDbDatabase* host, int activity, XoDbObjectId item, const Databases& sources);
    virtual void xrefPath(int activity, XoDbObjectId item, const wchar_t* newPath, const Databases& sources);
    virtual void compareUndo(XoDbDatabase* db, int mode);
    virtual void checkOutBegins(XoDbDatabase* origin, XoDbDatabase* destination, XoDbObjectIdArray& ids);
    virtual void checkOutEnded(XoDbDatabase* origin, XoDbDatabase* destination);
    virtual void checkInBegins(XoDbDatabase* origin, XoDbDatabase* destination);
    virtual void checkInEnded(XoDbDatabase* origin, XoDbDatabase* destination, const XoDbObjectIdArray& ids);
    virtual void longTransactionAborted(XoDbDatabase* origin, XoDbDatabase* destination);
    // Returns true to refuse the command while an in-place edit or a reference edit is open.
    virtual bool inplaceEditRequest(const ZelRmCString& command, bool editing);

private:
    void* m_appId;
    ZelRmCString m_name, m_moduleName;
    void* const* m_instance;
    std::unique_ptr<ZelRegistryInfo> m_defaultSettings;
    std::unique_ptr<ZelRegistryInfoDesktop> m_userSettings;
};

namespace Zel {

// Calls the operations that belong to a message of the host (XoAppMessage). Returns 0, or the status of the operation
// that made the application fail to start.
int dispatch(ZelAppVrk* app, int message);

const XoArray<ZelAppVrk*>& loadedApplications();  // in order of loading

// Registers a function that is called after an application was unloaded. It removes what is kept under the
// application's name.
void onApplicationUnloaded(void (*callback)(const ZelAppVrk& app));

}  // namespace Zel

ZelAppVrk* zelBaseFindApp(const wchar_t* name);  // null if it is not loaded
void zelBaseLoadedApplications(XoArray<ZelAppVrk*>& out);
XoRxClass* zelBaseApplicationClass();
ZelRegistryInfo* zelBaseAppSettings();  // the user's settings of the base application; null if it is not loaded
