// Follows commands, drawings, references and variables. It records in the document's data what the running command
// does, and carries out postponed work when the command ends. The handlers are defined in CommandStart.cpp,
// CommandEnd.cpp, EditorDrawings.cpp and EditorVariables.cpp.
#pragma once

#include <optional>

#include "app/views/ProgressiveUpdate.h"
#include "app/views/ViewportInvalidater.h"
#include "host/db/Database.h"
#include "host/ed/EditorReactors.h"
#include "system/text/Text.h"

class XoApDocument;
class ZelDocumentDataZelCore;
enum class ZelXrefOperation;

// Notified before a damaged drawing is recovered.
class ZelRecoverHook : public XoDbRecover {
public:
    void recoverBegins(XoDbDatabase* db) override;
};

class ZelBaseEditorReactor : public XoEditorReactor {
    XO_CLASS(ZelBaseEditorReactor)

public:
    ZelBaseEditorReactor();  // attaches itself and its command reactors to the host
    ~ZelBaseEditorReactor() override;

    bool lispActive() const { return m_lispActive; }
    bool drawingOpening() const { return m_drawingOpening; }
    bool isAttaching(XoDbDatabase* reference) const { return m_pendingDatabases.contains(reference); }
    double currentViewHeight() const;  // the last known height if there is no current view
    // Tells the user if another version of the product saved the drawing. The user can turn this dialog off; while a
    // script runs, the text is printed instead.
    static void nonCurrentVersionWarningAndInformation(XoDbDatabase* db, int versionCode);

    // --- Commands, expressions, palettes ---
    void commandWillStart(const wchar_t* name) override;
    void commandEnded(const wchar_t* name) override;
    void commandCancelled(const wchar_t* name) override;
    void commandFailed(const wchar_t* name) override;
    void lispWillStart(const wchar_t* firstLine) override;
    void lispEnded() override;
    void lispCancelled() override { lispEnded(); }
    void modelessOperationEnded(const wchar_t* context) override;
    void viewChanged() override;

    // --- Drawings and external references ---
    void databaseConstructed(XoDbDatabase* db) override;
    void databaseToBeDestroyed(XoDbDatabase* db) override { m_pendingDatabases.remove(db); }
    void drawingOpenBegins(const wchar_t* file) override;
    void drawingOpenEnded(const wchar_t* file, XoDbDatabase* db) override;
    void drawingFileOpened(XoDbDatabase* db, const wchar_t* file) override;
    void initialOpenComplete(XoDbDatabase* db) override;
    void dxfInCompleted(XoDbDatabase* db) override;
    void saveBegins(XoDbDatabase* db, const wchar_t* file) override;
    void deepCloneEnded(XoDbIdMapping& mapping) override;
    void xrefAttachBegins(XoDbDatabase* destination, const wchar_t* file, XoDbDatabase* source) override;
    void xrefOtherAttach(XoDbDatabase* destination, XoDbDatabase* source) override;
    void xrefAttachAborted(XoDbDatabase* source) override;
    void xrefBindSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) override;
    void xrefAttachSubcommand(XoDbDatabase* host, int activity, const wchar_t* path) override;
    void xrefOverlaySubcommand(XoDbDatabase* host, int activity, const wchar_t* path) override;
    void xrefDetachSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) override;
    void xrefPathSubcommand(int activity, XoDbObjectId item, const wchar_t* newPath) override;
    void xrefReloadSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) override;
    void xrefUnloadSubcommand(XoDbDatabase* host, int activity, XoDbObjectId item) override;

    // --- Variables, selections, layouts ---
    void sysVarWillChange(const wchar_t* name) override;
    void sysVarChanged(const wchar_t* name, bool success) override;
    void pickfirstModified() override;
    void layoutToBeSwitched(const wchar_t* oldName, const wchar_t* newName) override;
    void layoutSwitched(const wchar_t* newName) override;

private:
    void prepareCommand(const wchar_t* name, ZelDocumentDataZelCore* data);
    void startNavigation();
    void finishCommand(const wchar_t* name);  // for commands that end, fail or are cancelled
    void forgetReferences();
    bool isPending(const wchar_t* name) const;
    void findAttachedByName(XoDbDatabase* host);
    void followAttach(XoDbDatabase* host, int activity, const wchar_t* path, bool isOverlay);
    void followReload(XoDbDatabase* host, int activity, XoDbObjectId item, ZelXrefOperation operation);
    void finishReload(XoDbDatabase* host, const XoDbObjectIdArray& items);

    bool m_lispActive = false, m_drawingOpening = false;
    bool m_isCollectingReferences = false;      // while references are being attached or reloaded
    XoArray<XoDbDatabase*> m_pendingDatabases;  // the drawings of these references
    ZelRmCStringArray m_pendingNames;           // and their paths
    ZelRecoverHook m_recoverHook;
    XoDbRecoverCallBack m_recoverCallBack;
    bool m_isNavigating = false;  // the coarse display of 3D navigation is on
    double m_viewHeight = 0;
    int m_orbitStyleKind = 1;  // of the view when 3DORBIT started: a Zel::visualStyleKind
    ZelViewportInvalidater m_viewportInvalidater;
    XoGePoint3d m_insertionBase;         // INSBASE before the running change
    bool m_isChangingPickfirst = false;  // so that the reactor ignores its own changes
    bool m_keepsUiStates = true;         // for each layout; false once a state could not be stored
    std::shared_ptr<XoEdCommandStackReactor> m_constraintCommands;
    ZelCommandStackReactorProgressiveUpdate m_exportModes;
};

// Both attach the selection filter to the document that notifies the base library of selected anchored objects.
void installAnchorSelectionFilter(XoApDocument* document);
void reinstallAnchorSelectionFilter(XoApDocument* document);

// The tolerance for comparing drawings. Empty until the user first sets it.
std::optional<double>& zelCompareTolerance();
