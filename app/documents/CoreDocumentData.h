// The state of a document and of the command that runs in it. The reactors write this record; any code can read it.
//
//   if (const ZelDocumentDataZelCore* data = ZelDocumentDataZelCore::of(document); data && data->trimInProgress)
#pragma once

#include "app/documents/DocumentData.h"
#include "host/db/ObjectId.h"
#include "host/ge/PointsAndVectors.h"
#include "system/text/Text.h"

class CWnd;
class XoDbDatabase;
class XoEdSSGetFilter;
class XoEdSubSelectFilter;
class ZelEdInputContextReactor;
class ZelSpatialTreePointMonitor;

// The answers given to the last tag command in this document, which the next one offers as defaults.
struct ZelDocumentDataTagCreate {
    ZelRmCString propertyDataDrawing, symbolName;
    int32_t leaderType = 0;
    ZelRmCString dimstyleName = L"CURRENT";
    ZelRmCStringArray propertySetDefNames;

    void reset() { *this = {}; }
};

// Flags that sibling modules set while they add dimensions that follow objects.
struct ZelAssocDimAddingContext {
    bool first = false, second = false, third = false;
};

// What the running command does. All flags are false between commands.
struct ZelRunningCommand {
    bool explodeInProgress = false;
    bool gripEditInProgress = false;
    bool gripStretchInProgress = false, stretchInProgress = false, trimInProgress = false, breakInProgress = false;
    bool geometryEditInProgress = false;  // OFFSET, BREAK or a command that trims
    bool refEditInProgress = false;       // REFEDIT or REFCLOSE
    bool undoInProgress = false;          // also true during a redo
    bool redoInProgress = false;
    bool blockEditInProgress = false, blockCloseInProgress = false;
    bool placeViewInProgress = false;
    bool ucsInProgress = false, ucsKeywordPicked = false;
    bool auditInProgress = false;
    bool dimLinearInProgress = false, eraseInProgress = false, orbitInProgress = false;
    bool plotInProgress = false;
    bool inPlaceEditCommand = false;       // the command belongs to the in-place edit
    bool annoScaleChanging = false;        // stays true until the command ends
    bool unitsScalingInProgress = false;   // the whole drawing is being scaled to another unit
    bool pickfirstRefreshPending = false;  // the pickfirst set is read again when the command ends
};

class ZelDocumentDataZelCore : public ZelDocumentData, public ZelRunningCommand {
    XO_CLASS(ZelDocumentDataZelCore)

public:
    // Returns null if there is no document, no data for it, or no core services.
    static ZelDocumentDataZelCore* of(XoApDocument* document);
    static ZelDocumentDataZelCore* ofDatabase(XoDbDatabase* db);  // for a reference, that of the host drawing
    static ZelDocumentDataZelCore* current();

    ZelDocumentDataZelCore();
    ~ZelDocumentDataZelCore() override;
    void init() override;

    int32_t commandDepth = 0;  // the number of nested commands that are running
    void commandStarts();
    // Clears a flag at the end of a command. After a nested command, a flag that was set before it started stays set.
    void clear(bool ZelRunningCommand::*flag);
    void clearCommandFlags();  // calls clear() for every flag
    // Ends commands whose end was broken off by an exception, until only `depth` are running.
    void forgetCommands(int32_t depth);
    bool isUndoing() const;  // also when the last point prompt was answered with "Undo"

    // --- Rendering and plotting ---
    bool renderInProgress = false;
    XoGeVector3d savedViewDirection;  // in world coordinates; valid during a rendering or plot
    // Gets the saved direction as a point. Returns false if nothing is being rendered.
    bool getRenderPoint(XoGePoint3d& point) const;

    // --- Selections ---
    XoDbObjectIdArray pickfirstIds;  // the last pickfirst set
    bool restorePickfirstAfterPropertyChange = false;
    void getLastSelection(XoDbObjectIdArray& ids) const;  // the answer to the last selection prompt

    // --- Processed when the command ends ---
    XoDbObjectIdArray explodedObjectIds;  // erased by EXPLODE
    XoDbObjectIdArray printObjectIds;     // temporary solids, erased after 3DPRINT
    bool printObjectsPending = false;

    // --- Automatically attached property sets. Without a recorder, the lists are empty and the calls do nothing. ---
    bool forceAutoAttach = false;  // the next pass checks every definition
    XoDbObjectIdArray recordedEntities() const;
    XoDbObjectIdArray recordedDefinitions() const;
    void clearRecordedEntities();
    void clearRecordedDefinitions();
    void suspendAutoAttachRecording();
    void resumeAutoAttachRecording();
    int32_t psdVisibility = 0;  // ZELPSDVISIBILITY when the document was activated

    // --- Data that other modules store here ---
    double externalValue = 0;  // not used by this library, like the next
    bool externalFlag = false;
    struct SavedViewState {
        XoDbDatabase* database = nullptr;
        void* record = nullptr;
        int64_t serial = 0;
    };
    SavedViewState savedViewState;  // while the document is not the active one
    ZelDocumentDataTagCreate tagCreation;
    ZelAssocDimAddingContext dimensionAdding;
    ZelEdInputContextReactor* inputContext() const { return m_inputContext.get(); }
    void ensureSpatialTreeMonitor();
    // Null before the first call of the function above. See ui/prompts/monitors/DiagnosticMonitors.h.
    ZelSpatialTreePointMonitor* spatialTreeMonitor() const { return m_spatialTreeMonitor.get(); }

    // --- Edits in place and in a view ---
    void installInPlaceEditSelectionReactor(XoApDocument* document);  // replaces the present one
    void removeInPlaceEditSelectionReactor();
    std::unique_ptr<CWnd> inPlaceEditDialog, editInViewDialog;  // null if there is none
    void showInPlaceEditModelessDialog();
    void hideInPlaceEditModelessDialog();
    void showEditInViewModelessDialog();
    void hideEditInViewModelessDialog();

    // --- The menu item that switches layer key overrides ---
    void updateLayerKeyOverridesMenu();
    void refreshLayerKeyOverridesMenu();  // the same, but does nothing if the product's commands are barred

private:
    std::vector<ZelRunningCommand> m_flagsAtStart;  // the flags at the start of each running command
    bool m_isLayerKeyMenuPrepared = false;
    std::unique_ptr<ZelEdInputContextReactor> m_inputContext;
    std::shared_ptr<XoEdSubSelectFilter> m_dynamicUcsFilter;
    std::shared_ptr<ZelSpatialTreePointMonitor> m_spatialTreeMonitor;
    std::shared_ptr<XoEdSSGetFilter> m_inPlaceEditSelection;
};
