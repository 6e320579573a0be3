// What is going on in a document: a plain record that the reactors write and everybody may read.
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

// What the last tag command in this document was told, for the next one.
struct ZelDocumentDataTagCreate {
    ZelRmCString propertyDataDrawing, symbolName;
    int32_t leaderType = 0;
    ZelRmCString dimstyleName = L"CURRENT";
    ZelRmCStringArray propertySetDefNames;

    void reset() { *this = {}; }
};

// Raised by siblings while they add dimensions that follow objects.
struct ZelAssocDimAddingContext {
    bool first = false, second = false, third = false;
};

// What the command that runs is about; all false between commands.
struct ZelRunningCommand {
    bool explodeInProgress = false;
    bool gripEditInProgress = false;
    bool gripStretchInProgress = false, stretchInProgress = false, trimInProgress = false, breakInProgress = false;
    bool geometryEditInProgress = false;  // OFFSET, BREAK or one that trims
    bool refEditInProgress = false;       // REFEDIT or REFCLOSE
    bool undoInProgress = false;          // redo counts too
    bool redoInProgress = false;
    bool blockEditInProgress = false, blockCloseInProgress = false;
    bool placeViewInProgress = false;
    bool ucsInProgress = false, ucsKeywordPicked = false;
    bool auditInProgress = false;
    bool dimLinearInProgress = false, eraseInProgress = false, orbitInProgress = false;
    bool plotInProgress = false;
    bool inPlaceEditCommand = false;       // the in-place edit claims it
    bool annoScaleChanging = false;        // until the command's end
    bool unitsScalingInProgress = false;   // the whole drawing is being scaled to another unit
    bool pickfirstRefreshPending = false;  // at the command's end the pickfirst set is read anew
};

class ZelDocumentDataZelCore : public ZelDocumentData, public ZelRunningCommand {
    XO_CLASS(ZelDocumentDataZelCore)

public:
    // Null without a document, without its packet and while there are no core services.
    static ZelDocumentDataZelCore* of(XoApDocument* document);
    static ZelDocumentDataZelCore* ofDatabase(XoDbDatabase* db);  // of a reference: the host drawing's
    static ZelDocumentDataZelCore* current();

    ZelDocumentDataZelCore();
    ~ZelDocumentDataZelCore() override;
    void init() override;

    int32_t commandDepth = 0;  // how many commands run, one inside the other
    void commandStarts();
    // At a command's end: a nested one leaves what was raised before it started.
    void clear(bool ZelRunningCommand::*mark);
    void clearCommandMarks();  // all but explodeInProgress, which only a plain end clears
    bool isUndoing() const;    // also when the last point prompt was answered with "Undo"

    // --- Views that are drawn elsewhere ---
    bool renderInProgress = false;
    XoGeVector3d savedViewDirection;  // in the world; while that, or plotInProgress, is true
    // The direction as a point. False, and the point untouched, while nothing is rendered.
    bool getRenderPoint(XoGePoint3d& point) const;

    // --- Selections ---
    XoDbObjectIdArray pickfirstIds;  // the last pickfirst set
    bool restorePickfirstAfterPropertyChange = false;
    void getLastSelection(XoDbObjectIdArray& ids) const;  // of the last selection prompt

    // --- Left for the end of the command ---
    XoDbObjectIdArray explodedObjectIds;  // erased by EXPLODE
    XoDbObjectIdArray printObjectIds;     // temporary solids, erased after 3DPRINT
    bool printObjectsPending = false;

    // --- Property sets that are attached by themselves; empty and without effect where nothing is recorded ---
    bool forceAutoAttach = false;  // the next pass looks at every definition
    XoDbObjectIdArray recordedEntities() const;
    XoDbObjectIdArray recordedDefinitions() const;
    void clearRecordedEntities();
    void clearRecordedDefinitions();
    void suspendAutoAttachRecording();
    void resumeAutoAttachRecording();
    int32_t psdVisibility = 0;  // ZELPSDVISIBILITY when the document was activated

    // --- Kept for others ---
    double externalValue = 0;  // these two are other modules' own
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
    ZelSpatialTreePointMonitor* spatialTreeMonitor() const { return m_spatialTreeMonitor.get(); }
    void ensureSpatialTreeMonitor();

    // --- Edits in place and in a view ---
    void installInPlaceEditSelectionReactor(XoApDocument* document);  // in place of the present one
    void removeInPlaceEditSelectionReactor();
    std::unique_ptr<CWnd> inPlaceEditDialog, editInViewDialog;  // null while there is none
    void showInPlaceEditModelessDialog();
    void hideInPlaceEditModelessDialog();
    void showEditInViewModelessDialog();
    void hideEditInViewModelessDialog();

    // --- The menu item that switches layer key overrides ---
    void updateLayerKeyOverridesMenu();
    void refreshLayerKeyOverridesMenu();  // the same, unless the product's commands are barred in the drawing

private:
    std::vector<ZelRunningCommand> m_before;  // what was raised when each of the running commands started
    bool m_isLayerKeyMenuPrepared = false;
    std::unique_ptr<ZelEdInputContextReactor> m_inputContext;
    std::shared_ptr<XoEdSubSelectFilter> m_dynamicUcsFilter;
    std::shared_ptr<ZelSpatialTreePointMonitor> m_spatialTreeMonitor;
    std::shared_ptr<XoEdSSGetFilter> m_inPlaceEditSelection;
};
