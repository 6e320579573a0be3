// The long-lived objects of this library: reactors on the host, services for its siblings, the command-group manager.
// They are registered as a service of the host, so they outlive the application object while something depends on them.
#pragma once

#include <memory>

#include "app/Components.h"
#include "app/ObjectValidators.h"
#include "app/Packaging.h"
#include "app/inspectors/EntityInspector.h"
#include "app/inspectors/RolloverMonitors.h"
#include "host/rx/Service.h"
#include "system/text/Text.h"
#include "system/windows/DeviceContext.h"
#include "util/monitors/WarningSymbolMonitor.h"

class XoApDocument;
class XoDbDatabase;
class ZelAnnoScaleReactor;
class ZelAppEditorServices;
class ZelBaseDocumentReactor;
class ZelBaseEditorReactor;
class ZelBaseLongTransactionReactor;
class ZelBundlorManager;
class ZelDatabaseData;
class ZelDocumentData;
class ZelDocumentDataMgr;
class ZelLivePreviewReactor;
class ZelRxDLinkerReactor;

class ZelUiCmdMgr;

class ZelCoreServices : public XoRxService {
    XO_CLASS(ZelCoreServices)

public:
    static constexpr const wchar_t* kServiceName = L"ZelCoreServices";

    // Databases that still need their default annotation scale. Null is ignored. A database can be listed more than
    // once.
    void addPendingDatabase(XoDbDatabase* db);
    void removePendingDatabase(XoDbDatabase* db);  // removes only its first entry
    bool isPendingDatabase(XoDbDatabase* db) const { return m_pendingDatabases.contains(db); }

    ZelDocumentData* documentData(XoApDocument* document) const;  // null if there is none
    void allDocumentData(XoArray<ZelDocumentData*>& found) const;
    ZelDatabaseData* databaseData(XoDbDatabase* db) const;  // null if there is none
    void databaseDataQuery(XoArray<ZelDatabaseData*>& found) const;
    // Whether the entity is waiting for property sets to be attached at the end of the command.
    bool isRecordedEntity(XoDbObjectId id, XoApDocument* document) const;

    ZelUiCmdMgr* commandGroupManager() const { return m_commandGroupManager.get(); }
    ZelBundlorManager* bundlorManager() const { return m_bundlorManager.get(); }
    ZelObjectValidatorManager* objectValidatorManager() { return &m_validators; }
    ZelAppEditorServices* editorServices() const { return m_editorServices.get(); }
    ZelBaseEditorReactor* editorReactor() const { return m_editorReactor.get(); }
    ZelBaseLongTransactionReactor* longTransactionReactor() const { return m_longTransactionReactor.get(); }
    ZelEntityInspectorRegistry* inspectors() { return &m_inspectors; }
    ZelRolloverMonitorList* rolloverMonitors() { return &m_monitors; }

    void setToVoloColorPalette(CDC& device);  // selects the host's 256 colours

    // Registers the command groups that are only needed once another module asks for them. Returns InvalidInput if
    // there is no application, command stack or command-group manager; the call can then be repeated.
    static Volo::ErrorStatus registerHeldCommandGroups();

private:
    friend Volo::ErrorStatus zelCreateCoreServices(const wchar_t* appName);
    friend void zelReleaseCoreServices();
    explicit ZelCoreServices(const wchar_t* appName);
    ~ZelCoreServices() override;
    void initVoloColorPalette();

    ZelRmCString m_appName;
    std::shared_ptr<ZelDocumentDataMgr> m_documentData;
    std::shared_ptr<ZelBaseEditorReactor> m_editorReactor;
    std::shared_ptr<ZelRxDLinkerReactor> m_linkerReactor;
    std::shared_ptr<ZelBaseDocumentReactor> m_documentReactor;
    std::shared_ptr<ZelBaseLongTransactionReactor> m_longTransactionReactor;
    std::shared_ptr<ZelAnnoScaleReactor> m_annoScaleReactor;
    std::shared_ptr<ZelAppEditorServices> m_editorServices;
    std::shared_ptr<ZelUiCmdMgr> m_commandGroupManager;
    CPalette m_palette;
    XoArray<XoDbDatabase*> m_pendingDatabases;
    std::shared_ptr<ZelLivePreviewReactor> m_livePreviewReactor;
    std::unique_ptr<ZelBundlorManager> m_bundlorManager;
    ZelEntityInspectorRegistry m_inspectors;
    ZelEntityInspectorPointMonitor m_inspectorMonitor;
    ZelWarningSymbolMonitor m_warningMonitor;
    ZelRolloverMonitorList m_monitors;
    ZelObjectValidatorManager m_validators;
};

// Creates the services; further calls only add a dependency. Once the services have been destroyed, returns
// ServicesGone until the library is loaded again.
Volo::ErrorStatus zelCreateCoreServices(const wchar_t* appName);
void zelReleaseCoreServices();          // removes a dependency; without any left, the services are destroyed
ZelCoreServices* zelCoreServices();     // null before they are created and after they are destroyed
ZelUiCmdMgr* zelCommandGroupManager();  // null if there are no services
