// The long-lived objects of this library: reactors on the host, services for its siblings, the command-group manager.
// They are a service of the host, so that they can outlive one application object while something depends on them.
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

    // Null databases are ignored. They wait here for their default annotation scale; one may stand here twice.
    void addPendingDatabase(XoDbDatabase* db);
    void removePendingDatabase(XoDbDatabase* db);  // its first entry
    bool isPendingDatabase(XoDbDatabase* db) const { return m_pendingDatabases.contains(db); }

    ZelDocumentData* documentData(XoApDocument* document) const;  // null without one
    void allDocumentData(XoArray<ZelDocumentData*>& found) const;
    ZelDatabaseData* databaseData(XoDbDatabase* db) const;  // null without one
    void databaseDataQuery(XoArray<ZelDatabaseData*>& found) const;
    // In the list of entities that wait for their property sets.
    bool isRecordedEntity(XoDbObjectId id, XoApDocument* document) const;

    ZelUiCmdMgr* commandGroupManager() const { return m_commandGroupManager.get(); }
    ZelBundlorManager* bundlorManager() const { return m_bundlorManager.get(); }
    ZelObjectValidatorManager* objectValidatorManager() { return &m_validators; }
    ZelAppEditorServices* editorServices() const { return m_editorServices.get(); }
    ZelBaseEditorReactor* editorReactor() const { return m_editorReactor.get(); }
    ZelBaseLongTransactionReactor* longTransactionReactor() const { return m_longTransactionReactor.get(); }
    ZelAnnoScaleReactor* annoScaleReactor() const { return m_annoScaleReactor.get(); }
    ZelEntityInspectorRegistry* inspectors() { return &m_inspectors; }
    ZelRolloverMonitorList* rolloverMonitors() { return &m_monitors; }

    void setToVoloColorPalette(CDC& device);  // the host's 256 colours

    // The command groups that the application held back at its start, for the modules that want them. InvalidInput, and
    // they stay held back, without application, command stack or manager.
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

// A further call only adds a dependency. ServicesGone once they were destroyed: they come back when the library does.
Volo::ErrorStatus zelCreateCoreServices(const wchar_t* appName);
void zelReleaseCoreServices();          // takes one dependency back; the last one ends the services
ZelCoreServices* zelCoreServices();     // null before they exist and after they went
ZelUiCmdMgr* zelCommandGroupManager();  // theirs; null with them
