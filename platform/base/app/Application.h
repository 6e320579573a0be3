// Applications: what a library of the product family is to its siblings. Each library makes one object of a class
// derived from ZelAppVrk and hands every message of the host to Zel::dispatch, which calls its operations in the one
// order on which all of them rely.
#pragma once

#include <memory>

#include "base/app/Settings.h"
#include "host/db/ObjectId.h"
#include "host/rx/Service.h"
#include "system/text/Text.h"

class XoDbObject;
class ZelEditorEvents;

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
    ZelRmCString folder() const;       // of the library's file, with a separator at its end
    ZelRmCString displayName() const;  // the description, else the name
    void* appId() const { return m_appId; }
    void* instance() const { return *m_instance; }

    ZelRegistryInfo* registryInfo() const { return m_userSettings.get(); }
    ZelRegistryInfo* defaultSettings() const { return m_defaultSettings.get(); }
    ZelRegistryInfo* userSettings() const { return m_userSettings.get(); }

    // --- Called by the dispatcher ---
    // Names of applications and host modules that must be there first; appended.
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
    virtual Volo::ErrorStatus defineLispFunctions();    // a document was loaded, and is current
    virtual Volo::ErrorStatus undefineLispFunctions();  // a document goes
    virtual Volo::ErrorStatus invokeLispFunction();
    virtual void applyDefaultAnnotationScale(XoDbDatabase* db);

    // The next two are for other modules to ask.
    virtual void commandPrefix(ZelRmCString& prefix, int32_t& length);
    virtual ZelRmCString hostProductQuery(bool machineKey);
    virtual void appDescription(ZelRmCString& text);
    virtual void printVersion();  // a line with the name

    // --- Notices that every loaded application gets; activity numbers are those of the host's notices ---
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
    // True refuses the command while an in-place edit or a reference edit is open.
    virtual bool inplaceEditRequest(const ZelRmCString& command, bool editing);

private:
    void* m_appId;
    ZelRmCString m_name, m_moduleName;
    void* const* m_instance;
    std::unique_ptr<ZelRegistryInfo> m_defaultSettings;
    std::unique_ptr<ZelRegistryInfoDesktop> m_userSettings;
};

namespace Zel {

// Carries out a message of the host (XoAppMessage) for an application. Answers 0, or the status that stopped its start.
int dispatch(ZelAppVrk* app, int message, void* appId);

const XoArray<ZelAppVrk*>& loadedApplications();  // in order of loading

// Whoever keeps things under the name of an application drops them here once it was unloaded.
void whenApplicationGoes(void (*drop)(const ZelAppVrk& app));

}  // namespace Zel

ZelAppVrk* zelBaseFindApp(const wchar_t* name);  // null when it is not loaded
void zelBaseLoadedApplications(XoArray<ZelAppVrk*>& out);
XoRxClass* zelBaseApplicationClass();
ZelRegistryInfo* zelBaseAppSettings();  // the user's settings of the base application; null without it

// The base library's own application.
class ZelBaseApp : public ZelAppVrk {
    XO_CLASS(ZelBaseApp)

public:
    explicit ZelBaseApp(void* appId);
    ~ZelBaseApp() override;
    Volo::ErrorStatus init() override;
    Volo::ErrorStatus unload() override;

    void checkInBegins(XoDbDatabase* origin, XoDbDatabase* destination) override;
    void checkedInObject(XoDbObject* object);  // each object of the origin block after a reference edit
    const XoDbObjectIdArray& checkedInObjects() const { return m_checkedIn; }  // by the last edit
    ZelEditorEvents* editorEvents() const;                                     // of in-place edits; always there

private:
    XoDbObjectIdArray m_checkedIn;
};
