// What the base library and the object libraries need from the host's editor. The editor module implements this
// interface and registers it as a service, so these libraries do not link against an editor. Callers must also work
// while the module is not loaded.
//
// A database argument selects the document of that database. Functions without one work on the current document.
#pragma once

#include <map>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"
#include "host/rx/Service.h"
#include "system/text/Text.h"

class XoCmColor;
class XoDbBlockIterator;
class XoDbBlockTableRecord;
class XoDbEntity;
class XoDbFullSubentPath;
class XoDbObject;
class XoDbXrefGraph;
class XoGiDrawable;
class XoGiViewportDraw;
class XoGiWorldDraw;
class XoGsView;
class ZelDocLockWrite;
class ZelStreamGrDraw;

// The camera of a viewport: what its 3D graphics view reports.
struct ZelViewParameters {
    bool isPerspective = false, isClipped = false;
    XoGePoint3d position, target;
    XoGeVector3d upVector;
    XoGeMatrix3d viewing, projection, screen, worldToDevice, objectToDevice;
};

struct ZelHatchDefaults {
    ZelRmCString patternName;
    double angle = 0, scale = 1, spacing = 1;
    bool isDouble = false;
};

class ZelAppEditorServices : public XoRxService {
    XO_CLASS(ZelAppEditorServices)

public:
    static constexpr const wchar_t* kServiceName = L"ZelAppEditorServices";
    static ZelAppEditorServices* get();  // looked up at each call; null without the editor module

    // --- Selection, views and the state of a document ---
    virtual Volo::ErrorStatus getCurrentSelection(XoDbObjectIdArray& ids, XoDbDatabase* db) = 0;
    virtual Volo::ErrorStatus getPickfirstIdList(XoDbObjectIdArray*& ids, XoDbDatabase* db) = 0;  // not a copy
    virtual XoDbObjectId getCurrentViewportId() = 0;
    virtual int getCurrentViewportNumber() = 0;  // -1 if it cannot be read
    virtual XoGeVector3d getViewDirection() = 0;
    virtual Volo::ErrorStatus getViewMatrix(int viewport, bool& isPerspective, bool& isClipped,
                                            XoGeMatrix3d& viewing) = 0;
    virtual Volo::ErrorStatus getViewParameters(int viewport, ZelViewParameters& out) = 0;
    virtual Volo::ErrorStatus getCurrentViewParameters(ZelViewParameters& out) = 0;
    virtual Volo::ErrorStatus queryGraphicsView(int viewport, XoGePoint2d& lowerLeft, XoGePoint2d& upperRight,
                                                bool inPixels) = 0;
    virtual Volo::ErrorStatus getViewFrame(XoGePoint3d& centre, XoGeVector3d& xAxis, XoGeVector3d& upVector,
                                           XoGeVector3d& direction, XoGePoint3d& corner1, XoGePoint3d& corner2) = 0;
    virtual int getCommandLevel() = 0;
    virtual Volo::ErrorStatus getNamedStringVariable(ZelRmCString& text) = 0;
    virtual Volo::ErrorStatus getActiveCommandName(ZelRmCString& name) = 0;
    virtual Volo::ErrorStatus getActiveCommand(ZelRmCString& name) = 0;
    virtual int getCommandDepth() = 0;
    virtual bool getPlotSavedPoint(XoGePoint3d& point, XoDbDatabase* db) = 0;
    virtual bool isGripEditActive(XoDbDatabase* db) = 0;
    virtual bool isGeometryEditActive(XoDbDatabase* db) = 0;
    virtual bool isRefEditCommandActive(XoDbDatabase* db) = 0;
    virtual bool getRenderSavedPoint(XoGePoint3d& point, XoDbDatabase* db) = 0;
    virtual bool isUndoActive(XoDbDatabase* db) = 0;
    virtual bool isRedoActive(XoDbDatabase* db) = 0;
    virtual bool isAuditActive(XoDbDatabase* db) = 0;
    virtual bool isDimLinearActive(XoDbDatabase* db) = 0;
    virtual bool isUcsKeywordChosen(XoDbDatabase* db) = 0;
    // The setters return the previous value.
    virtual bool isBreakActive(XoDbDatabase* db) = 0;
    virtual bool setBreakActive(XoDbDatabase* db, bool active) = 0;
    virtual bool isTrimActive(XoDbDatabase* db) = 0;
    virtual bool setTrimActive(XoDbDatabase* db, bool active) = 0;
    virtual bool getBackgroundColor(XoDbDatabase* db, XoCmColor& color) = 0;
    virtual uint8_t getRgbOfColorIndex(int index, uint8_t& red, uint8_t& green, uint8_t& blue) = 0;
    virtual bool isGripStretchActive(XoDbDatabase* db) = 0;
    virtual bool setGripStretchActive(XoDbDatabase* db, bool active) = 0;
    virtual bool isStretchActive(XoDbDatabase* db) = 0;
    virtual bool setStretchActive(XoDbDatabase* db, bool active) = 0;
    // These return lists of the drawing's anchor reactor, or null without one: A has the objects that their anchors
    // kept from moving, B recorded hosts, and C the objects that wait for an update.
    virtual XoDbObjectIdArray* getAnchorIdListA(XoDbDatabase* db) = 0;
    virtual XoDbObjectIdArray* getAnchorIdListB(XoDbDatabase* db) = 0;
    virtual XoDbObjectIdArray* getAnchorIdListC(XoDbDatabase* db) = 0;
    virtual void setAnchorRememberedId(XoDbObjectId id) = 0;
    virtual void requestPickfirstRefresh(XoDbDatabase* db) = 0;
    virtual void requestPickfirstRestore(XoDbDatabase* db) = 0;
    virtual bool isCheckOutRunning() = 0;
    virtual bool isExplodeActive(XoDbDatabase* db) = 0;
    virtual bool isExplodedObject(XoDbObjectId id) = 0;
    // Has the object erased when the running EXPLODE ends, because it only served an exploded one. Does nothing if no
    // EXPLODE is running.
    virtual void eraseAfterExplode(XoDbObjectId id) = 0;

    // --- Units, symbols of the command language, coordinates ---
    virtual ZelRmCString& formatDistance(double value, ZelRmCString& text, int unitMode, int precision) = 0;
    virtual ZelRmCString& formatDistanceWithSetting(double value, ZelRmCString& text, int unitMode, int precision,
                                                    int zeroSuppression) = 0;
    virtual ZelRmCString& formatAngle(double value, ZelRmCString& text, int unitMode, int precision) = 0;
    virtual ZelRmCString& formatRawAngle(double value, ZelRmCString& text, int unitMode, int precision) = 0;
    virtual bool parseDistance(const wchar_t* text, double& value, int unitMode) = 0;
    virtual bool parseAngle(const wchar_t* text, double& value, int unitMode) = 0;
    virtual bool parseRawAngle(const wchar_t* text, double& value, int unitMode) = 0;
    virtual Volo::ErrorStatus setLispString(const wchar_t* symbol, const wchar_t* value, XoDbDatabase* db) = 0;
    virtual Volo::ErrorStatus setLispReal(const wchar_t* symbol, double value, XoDbDatabase* db) = 0;
    virtual Volo::ErrorStatus setLispShort(const wchar_t* symbol, int16_t value, XoDbDatabase* db) = 0;
    virtual XoGePoint2d worldToDisplay(const XoGePoint3d& point) = 0;
    virtual XoGeVector3d getViewDirectionUcsToWorld() = 0;  // not normalised
    virtual XoGePoint3d getViewCentre() = 0;
    virtual double getViewTwist() = 0;
    virtual XoGeVector3d& getViewCameraVector(XoGeVector3d& out) = 0;
    virtual void getHatchDefaults(XoDbDatabase* db, ZelHatchDefaults& out) = 0;
    virtual bool isWorldUcs() = 0;
    virtual bool isPaperSpaceViewportCurrent(XoDbDatabase* db) = 0;
    virtual double resolveViewSize(double size) = 0;  // 0 and negative sizes are shares of the view height

    // --- Drawings and their content ---
    virtual Volo::ErrorStatus getXrefNodeName(XoDbDatabase* host, XoDbDatabase* referenced, ZelRmCString& name) = 0;
    virtual bool isDatabaseLoading(XoDbDatabase* db) = 0;
    // The caller deletes the iterator.
    virtual Volo::ErrorStatus newBlockIterator(const XoDbBlockTableRecord* block, XoDbBlockIterator*& iterator,
                                               bool atStart, bool skipErased) = 0;
    virtual Volo::ErrorStatus getHostXrefGraph(XoDbDatabase* db, XoDbXrefGraph& graph, bool includeGhosts) = 0;
    virtual Volo::ErrorStatus getBlockEntityIds(const XoDbBlockTableRecord* block, XoDbObjectIdArray& ids,
                                                bool skipErased) = 0;
    virtual Volo::ErrorStatus getBlockEntityIdsAndViewports(const XoDbBlockTableRecord* block, XoDbObjectIdArray& ids,
                                                            XoDbObjectIdArray& viewports, bool skipErased) = 0;
    virtual Volo::ErrorStatus getIndexControl(int& value, XoDbDatabase* db) = 0;
    virtual Volo::ErrorStatus setIndexControl(int value, XoDbDatabase* db) = 0;

    // --- Messages. The boxes return the id of the chosen button. ---
    virtual int showWarningBox(const wchar_t* text) = 0;
    virtual int showErrorBox(const wchar_t* text) = 0;
    virtual int showInformationBox(const wchar_t* text) = 0;
    virtual void showNotImplementedMessage(const wchar_t* text) = 0;

    // --- Graphics views and drawing ---
    virtual double getPixelSize() = 0;
    virtual int getGripSize() = 0;
    virtual double getViewHeight() = 0;
    virtual int getCurrentViewportNumberOrZero() = 0;
    virtual ZelStreamGrDraw* getDrawStream() = 0;  // already cleared; owned by the service
    virtual bool isShadedViewportDraw(XoGiViewportDraw* context) = 0;
    virtual bool isShadedViewport(int viewport) = 0;
    virtual int getViewportRenderMode(int viewport, int regenerationType) = 0;
    virtual int getViewportDrawRenderMode(XoGiViewportDraw* context) = 0;
    virtual int getWorldDrawRenderMode(XoGiWorldDraw* context) = 0;
    virtual bool hasViewportGraphicsView(XoGiViewportDraw* context) = 0;
    virtual bool hasWorldGraphicsView(XoGiWorldDraw* context) = 0;
    // These append the block references through which an object is being drawn, outermost first.
    virtual void getDrawablePathIds(XoGiWorldDraw* context, XoDbObjectIdArray& ids) = 0;
    virtual void getViewportDrawablePathIds(XoGiViewportDraw* context, XoDbObjectIdArray& ids) = 0;
    virtual bool isSelectionAnnoDisplay() = 0;
    virtual bool isHighlightedForRollover(const XoDbFullSubentPath& path) = 0;
    virtual Volo::ErrorStatus getRelatedBlockEntityIds(const XoDbObject* object, XoDbObjectIdArray& ids, int kind) = 0;
    virtual Volo::ErrorStatus getDatabaseFileName(XoDbDatabase* db, ZelRmCString& name) = 0;
    virtual Volo::ErrorStatus resolveXrefs(XoDbDatabase* db) = 0;
    virtual ZelDocLockWrite* newDocLockWrite(XoDbDatabase* db) = 0;  // not locked yet; the caller deletes it

    // --- Dictionaries and drawing files ---
    virtual Volo::ErrorStatus getStyleDictionaryInfo(XoRxClass* styleClass, ZelRmCString& key, XoRxClass*& objectClass,
                                                     XoRxClass*& dictionaryClass, bool& flag) = 0;
    virtual bool saveDrawingAs(XoDbDatabase* db, const wchar_t* path) = 0;  // null means the drawing's own file
    virtual bool readDrawing(const wchar_t* path, XoDbDatabase*& db, bool& fromCache, int openMode) = 0;
    virtual bool pushDbmod(XoDbDatabase* db) = 0;
    virtual bool popDbmod(XoDbDatabase* db) = 0;
    virtual bool isInHatchContourCalculation(XoDbDatabase* db) = 0;

    // --- Reference edits ---
    virtual XoDbObjectId& getCurrentLongTransactionId(XoDbObjectId& id) = 0;
    virtual bool getCurrentLongTransaction(XoDbObjectId& id, XoDbDatabase*& db) = 0;
    virtual Volo::ErrorStatus isInWorkSet(XoDbObjectId transaction, XoDbObjectId id, bool includeRemoved) = 0;
    virtual XoDbDatabase* getLongTransactionOriginDatabase(XoDbObjectId transaction, XoDbDatabase* otherwise) = 0;
    virtual Volo::ErrorStatus areAllInWorkSet(XoDbObjectId transaction, const XoDbObjectIdArray& ids,
                                              bool includeRemoved) = 0;
    virtual bool getWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) = 0;
    virtual bool keepWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) = 0;
    virtual bool dropWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) = 0;

    // --- Warnings, settings, associative dimensions, previews ---
    virtual bool isVpLayerOverridesMode() = 0;
    virtual void printToCommandLine(const wchar_t* text) = 0;  // literally, not as a format
    using ExtraButtons = std::map<int, ZelRmCString>;
    // `id` is the key under which the user's answer is stored. These functions return true if the user agreed.
    virtual bool showWarningWithButtons(const wchar_t* id, const wchar_t* mainText, const wchar_t* content,
                                        const wchar_t* secondText, const wchar_t* checkBoxText,
                                        const ExtraButtons& buttons, int type) = 0;
    virtual bool showWarning4(const wchar_t* id, const wchar_t* mainText, const wchar_t* content,
                              const wchar_t* secondText, int type) = 0;
    virtual bool showWarning3(const wchar_t* id, const wchar_t* mainText, const wchar_t* content, int type) = 0;
    virtual Volo::ErrorStatus getHatchGapTolerance(double& value) = 0;
    virtual Volo::ErrorStatus getMeasureInit(int& value) = 0;
    virtual bool isFeatureEnabled() = 0;  // false: this product does not have the feature
    virtual void enableDimAssoc(XoDbEntity* entity) = 0;
    virtual void disableDimAssoc(XoDbEntity* entity) = 0;
    virtual bool isAssocDimAddingFirst() = 0;
    virtual bool isAssocDimAddingSecond() = 0;
    virtual bool isAssocDimAddingThird() = 0;
    virtual bool hasDocument(XoDbDatabase* db) = 0;
    virtual bool addTransientToView(XoGiDrawable* drawable, XoGsView* view) = 0;  // a null view means the current one
    virtual bool eraseTransientFromView(XoGiDrawable* drawable, XoGsView* view) = 0;
    virtual int getPreviewEffect() = 0;
    virtual int getPreviewFaceEffect() = 0;
    // These three always return the value in their name.
    virtual bool answersTrueA() = 0;
    virtual bool answersFalse() = 0;
    virtual bool answersTrueB() = 0;
    virtual int startProgressiveUpdateTimer() = 0;
    virtual Volo::ErrorStatus updateEntities(const XoDbObjectIdArray& ids) = 0;
    virtual bool isAnnotationScaleChanging() = 0;
    virtual bool isUnitsScalingActive(XoDbDatabase* db) = 0;
    virtual void* queryGraphicsConfig() = 0;
};
