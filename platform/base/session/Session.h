// The base library's one shared object, and the functions through which the other libraries of the family reach it.
//
// Everything here may be missing: calls answer null or false for a drawing that the library doesn't know, and callers
// then leave out what they wanted.
#pragma once

#include <set>

#include "base/session/DatabaseData.h"
#include "base/session/Events.h"
#include "base/session/ReferenceContexts.h"
#include "base/session/UiState.h"
#include "host/ge/Matrix3d.h"

class XoGsView;
class ZelDocumentNotifier;
class ZelCopyContext;
class ZelDbInplaceEditor;
class ZelDisplayManager;
class ZelGripManager;
class ZelRelationGraph;
class ZelUpdateController;

// The viewport that something works in at the moment.
struct ZelCurrentView {
    int number = 0;
    XoDbObjectId id;
    bool isBusy = false;
};

class ZelBaseSession {
public:
    // Ways in which drawings are put out, and the drag of an object that the properties palette shows.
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

    static void begin();  // the library's application starts and ends it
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

    bool tolerancesMustBeReset = false;  // they follow another drawing's unit
    bool conversionMode = false, showDxfClassNames = false;
    bool surfaceHatchEdit = false, faceSnap = false, edgePicking = false;
    bool displayTabNotification = false, dynamicDimensions = true;

    ZelCurrentView* currentView() { return &m_currentView; }
    void jigBegins() { ++m_jigs; }
    void jigEnded() { m_jigs = std::max(0, m_jigs - 1); }
    bool isJigRunning() const { return m_jigs > 0; }

    // Tests only: callers must live without each of these. Null means every drawing.
    void withhold(Service service, const XoDbDatabase* db = nullptr) { m_withheld.insert({service, db}); }
    void restore(Service service, const XoDbDatabase* db = nullptr) { m_withheld.erase({service, db}); }

private:
    struct HostLinks;  // reactors through which the session follows the host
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
    int m_jigs = 0;
    std::set<std::pair<Service, const XoDbDatabase*>> m_withheld;
    std::unique_ptr<HostLinks> m_links;
};

// Null before the base application started and after it ended.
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

// --- The life of a drawing ---
void zelBaseDatabaseConstructed(XoDbDatabase* db);
void zelBaseOpenedDrawing(XoDbDatabase* db, bool flag);  // its file was read
void zelBaseEndDrawingOpen(XoDbDatabase* db, bool flag);
void zelBaseRecoveryStarted(ZelDatabaseDataZelBase* data);
bool zelBaseIsRecovering(const ZelDatabaseDataZelBase* data);
void zelBaseAuditStarted(ZelDatabaseDataZelBase* data);
// The file that the drawing was opened from or saved to; false for a new one.
bool zelBaseDatabaseFileName(const XoDbDatabase* db, ZelRmCString& name);

class ZelDocumentNotifier {
public:
    virtual void databaseBecameCurrent(XoDbDatabase* db) = 0;  // also sets the annotation scale of waiting drawings
    virtual void databaseToBeDestroyed(XoDbDatabase* db) = 0;

protected:
    ~ZelDocumentNotifier() = default;
};
ZelDocumentNotifier* zelBaseDocumentNotifier();

// --- External references ---
// Objects of the host drawing that name something in these drawings follow at the next command's end.
void zelBaseReferencesAttached(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references, bool isOverlay);
void zelBaseReferencesReloaded(XoDbDatabase* host, const XoArray<XoDbDatabase*>& references);
// The drawings of the listed reference blocks, each once; appended.
void zelBaseDatabasesOfItems(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases,
                             ZelReferenceContextManager* manager);
// The open drawings that show a block: its own, and for the block of a reference those that hold the reference.
XoArray<XoDbDatabase*> zelBaseDatabasesUsing(XoDbObjectId block);

// --- Edits in place and commands that may not run ---
ZelDbInplaceEditor* zelBaseActiveEdit(const XoDbDatabase* db);  // null without one
bool zelBaseActiveEditBlocksSave(const ZelDbInplaceEditor* edit);
bool zelBaseInPlaceEditActive(const XoDbDatabase* db);
bool zelBaseEditInViewActive(const XoDbDatabase* db);
bool zelBaseLiveSectionEditActive(const XoDbDatabase* db);
// Whether the edit wants to be asked about a command. Kinds: 0 its picks are filtered, 1 it would leave the drawing or
// edit elsewhere, 2 it would take the edited objects apart.
bool zelBaseInPlaceEditClaimsCommand(const XoDbDatabase* db, const wchar_t* name, int32_t& kind);
// A selection with a component of the edit, or with the edited object.
bool zelBaseInPlaceEditRejectsSelection(const XoDbObjectIdArray& ids, bool& rejected);
bool zelBaseProductCommandsBarred(const XoDbDatabase* db);
void zelBaseBarredCommandNotice();
bool zelBaseIsTrimCommand(const XoDbDatabase* db, const wchar_t* name);
void zelBaseAddTrimCommand(const wchar_t* name);

// --- Marks around commands, as the editor module sets them ---
struct ZelCommandMarks {
    bool quickSelect = false, refEdit = false, pickfirstSettled = true;
    int anchorSelectionHooks = 0, pickfirstUpdates = 0, stretchesEnded = 0, dynamicInputRefreshes = 0;
};
const ZelCommandMarks& zelBaseCommandMarks();
void zelBaseQuickSelectMark(bool on);
void zelBaseRefEditMark(ZelBaseSession* session, bool on);
void zelBaseAnchorSelectionHook();
bool zelBasePickfirstSettled();
void zelBasePickfirstUpdate();
void zelBaseStretchEnded(XoDbDatabase* db);

class ZelDynamicInput {
public:
    void refresh();
};
ZelDynamicInput* zelBaseDynamicInput(ZelBaseSession* session);
ZelGripManager* zelBaseGripSettings(ZelBaseSession* session);

// --- Views and the user interface ---
// Ok only for an object that is edited in place and has a frame of its own: the user's system stays otherwise.
Volo::ErrorStatus zelBaseObjectUcs(const XoDbObjectIdArray& ids, XoGeMatrix3d& matrix);
ZelUiState* zelBaseUiState(const XoDbDatabase* db);
void zelBaseResetUiState(ZelUiState* state);
// The state of the drawing's view as two values that only these three understand.
void zelBaseSaveViewState(ZelBaseSession* session, XoDbDatabase* db, void*& record, int64_t& serial);
void zelBaseRestoreViewState(ZelBaseSession* session, XoDbDatabase* saved, XoDbDatabase* db, void* record,
                             int64_t serial);
void zelBaseDiscardViewState(ZelBaseSession* session, XoDbDatabase* db, void* record, int64_t serial);
void zelBaseSetLastViewDirection(const XoGeVector3d& direction);  // for when no view answers any more
void zelBaseSetLastViewHeight(double height);
const XoGeVector3d& zelBaseLastViewDirection();
double zelBaseLastViewHeight();
int zelBaseVisualStyleKind(const XoGsView* view);  // a Zel::visualStyleKind

// A setting that lies in the drawing changed; "GROUP|NAME". Those on which pictures depend have the product's objects
// drawn again. The last two arguments have no effect.
void zelBaseNotifyDbVariable(XoDbDatabase* db, const wchar_t* name, int, bool);
const std::vector<std::wstring>& zelBaseDbVariableLog();

// Pieces of a regeneration that is spread over time.
void zelBaseQueueProgressiveUpdate(const XoDbObjectIdArray& ids);
void zelBaseProgressiveUpdateStep();
bool zelBaseProgressiveUpdatePending();

// Drawings that are open already for other reasons; it never has one.
bool zelBaseDrawingCache(const wchar_t* path, XoDbDatabase*& db, bool& flag);
