// The shared object of the base library, and the functions with which the other libraries of the product access it.
//
// Every service can be missing. Functions return null or false for a drawing that the library does not know, and
// callers must then do without the service.
#pragma once

#include <set>

#include "base/session/DatabaseData.h"
#include "base/session/Events.h"
#include "base/session/ReferenceContexts.h"
#include "base/session/UiState.h"
#include "host/ge/Matrix3d.h"

class ZelDocumentNotifier;
class ZelCopyContext;
class ZelDisplayManager;
class ZelRelationGraph;
class ZelUpdateController;

// The viewport that was current when the active drawing was last deactivated.
struct ZelCurrentView {
    int number = 0;
    XoDbObjectId id;
    bool isBusy = false;
};

class ZelBaseSession {
public:
    // Kinds of output that are running. kCreationDrag is set while a new object that the properties palette shows is
    // dragged.
    enum OutputMode : uint32_t { kDwf = 1, kDgn = 2, kGraphicsSystem = 4, kCreationDrag = 8 };
    enum class Service {
        DatabaseData,
        DisplayManager,
        CopyContext,
        UpdateController,
        RelationGraph,
        ReferenceContexts,
        ConnectionGraph
    };

    static void begin();  // called by the library's application
    static void end();

    ZelBaseSession();
    ~ZelBaseSession();
    ZelBaseSession(const ZelBaseSession&) = delete;
    ZelBaseSession& operator=(const ZelBaseSession&) = delete;

    ZelDatabaseDataZelBase* databaseData(const XoDbDatabase* db) const;
    ZelDisplayManager* displayManager(XoDbDatabase* db) const;
    ZelRelationGraph* relationGraph(XoDbDatabase* db) const;
    ZelUpdateController* updates(XoDbDatabase* db) const;
    ZelCopyContext* copyContext() const;
    ZelReferenceContextManager* referenceContexts();
    ZelReferenceSink* referenceSink() { return &m_referenceSink; }
    ZelLongTransactionHandler* longTransactionHandler() { return &m_longTransactionHandler; }
    ZelEditorEvents* editorEvents() { return &m_editorEvents; }
    ZelCompareSession* compareSession() const { return m_compareSession; }  // null unless one is set
    void setCompareSession(ZelCompareSession* session) { m_compareSession = session; }

    uint32_t outputModes() const { return m_outputModes; }
    void setOutputMode(uint32_t mode, bool on) { m_outputModes = on ? m_outputModes | mode : m_outputModes & ~mode; }

    bool tolerancesMustBeReset = false;  // the tolerances depend on a drawing's unit
    bool conversionMode = false, showDxfClassNames = false;
    bool surfaceHatchEdit = false, faceSnap = false, edgePicking = false;
    bool displayTabNotification = false, dynamicDimensions = true;

    ZelCurrentView* currentView() { return &m_currentView; }

    // For tests: makes a service unavailable, as callers must be able to do without it. A null drawing means all
    // drawings.
    void withhold(Service service, const XoDbDatabase* db = nullptr) { m_withheld.insert({service, db}); }
    void restore(Service service, const XoDbDatabase* db = nullptr) { m_withheld.erase({service, db}); }

private:
    struct HostLinks;  // reactors that receive the host's events
    friend class ZelSessionNotifier;
    friend ZelDocumentNotifier* zelBaseDocumentNotifier();
    bool isWithheld(Service service, const XoDbDatabase* db = nullptr) const;

    ZelReferenceContextManager m_referenceContexts;
    ZelReferenceSink m_referenceSink;
    ZelLongTransactionHandler m_longTransactionHandler;
    ZelEditorEvents m_editorEvents;
    ZelCompareSession* m_compareSession = nullptr;
    ZelCurrentView m_currentView;
    uint32_t m_outputModes = 0;
    std::set<std::pair<Service, const XoDbDatabase*>> m_withheld;
    std::unique_ptr<HostLinks> m_links;
};

// Returns null while the base application is not running.
ZelBaseSession* zelBaseSession();

ZelDatabaseDataZelBase* zelBaseDatabaseData(ZelBaseSession* session, const XoDbDatabase* db);
ZelDisplayManager* zelBaseDisplayManager(ZelBaseSession* session, XoDbDatabase* db);
ZelUpdateController* zelBaseDeferredUpdates(ZelBaseSession* session, XoDbDatabase* db);
ZelUpdateController* zelBaseDeferredUpdateController(ZelBaseSession* session, XoDbDatabase* db);  // the same
ZelCompareSession* zelBaseCompareSession(ZelBaseSession* session);
ZelReferenceSink* zelBaseReferenceSink(ZelBaseSession* session);
ZelLongTransactionHandler* zelBaseLongTransactionHandler(ZelBaseSession* session);
ZelReferenceContextManager* zelBaseReferenceContextManager(ZelBaseSession* session);
void zelBaseSetOutputMode(ZelBaseSession* session, uint32_t mode, bool on);
