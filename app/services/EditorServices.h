// Gives the base library access to the editor. ZelAppEditorServices documents the functions. If there is no document,
// or the core services have been destroyed, they return false, 0 or null.
//
// The functions are defined in DocumentState.cpp, Views.cpp, Drawings.cpp and UnitsAndMessages.cpp.
#pragma once

#include "base/app/EditorServices.h"
#include "util/view/StreamGrDraw.h"

class ZelAppEditorServicesVolo : public ZelAppEditorServices {
    XO_CLASS(ZelAppEditorServicesVolo)

public:
    ZelAppEditorServicesVolo();
    ~ZelAppEditorServicesVolo() override;  // stores the last view in the base library

    // --- Selection, commands and the state of a document ---
    Volo::ErrorStatus getCurrentSelection(XoDbObjectIdArray& ids, XoDbDatabase* db) override;
    Volo::ErrorStatus getPickfirstIdList(XoDbObjectIdArray*& ids, XoDbDatabase* db) override;
    int getCommandLevel() override;
    Volo::ErrorStatus getNamedStringVariable(ZelRmCString& text) override;
    Volo::ErrorStatus getActiveCommandName(ZelRmCString& name) override;
    Volo::ErrorStatus getActiveCommand(ZelRmCString& name) override;
    int getCommandDepth() override;
    bool getPlotSavedPoint(XoGePoint3d& point, XoDbDatabase* db) override;
    bool getRenderSavedPoint(XoGePoint3d& point, XoDbDatabase* db) override;
    bool isGripEditActive(XoDbDatabase* db) override;
    bool isGeometryEditActive(XoDbDatabase* db) override;
    bool isRefEditCommandActive(XoDbDatabase* db) override;
    bool isUndoActive(XoDbDatabase* db) override;
    bool isRedoActive(XoDbDatabase* db) override;
    bool isAuditActive(XoDbDatabase* db) override;
    bool isDimLinearActive(XoDbDatabase* db) override;
    bool isUcsKeywordChosen(XoDbDatabase* db) override;
    bool isBreakActive(XoDbDatabase* db) override;
    bool setBreakActive(XoDbDatabase* db, bool active) override;
    bool isTrimActive(XoDbDatabase* db) override;
    bool setTrimActive(XoDbDatabase* db, bool active) override;
    bool isGripStretchActive(XoDbDatabase* db) override;
    bool setGripStretchActive(XoDbDatabase* db, bool active) override;
    bool isStretchActive(XoDbDatabase* db) override;
    bool setStretchActive(XoDbDatabase* db, bool active) override;
    bool isExplodeActive(XoDbDatabase* db) override;
    bool isExplodedObject(XoDbObjectId id) override;
    void eraseAfterExplode(XoDbObjectId id) override;
    XoDbObjectIdArray* getAnchorIdListA(XoDbDatabase* db) override;
    XoDbObjectIdArray* getAnchorIdListB(XoDbDatabase* db) override;
    XoDbObjectIdArray* getAnchorIdListC(XoDbDatabase* db) override;
    void setAnchorRememberedId(XoDbObjectId id) override;
    void requestPickfirstRefresh(XoDbDatabase* db) override;
    void requestPickfirstRestore(XoDbDatabase* db) override;
    bool isAssocDimAddingFirst() override;
    bool isAssocDimAddingSecond() override;
    bool isAssocDimAddingThird() override;
    bool isAnnotationScaleChanging() override;
    bool isUnitsScalingActive(XoDbDatabase* db) override;
    bool hasDocument(XoDbDatabase* db) override;
    ZelDocLockWrite* newDocLockWrite(XoDbDatabase* db) override;

    // --- Views and drawing ---
    XoDbObjectId getCurrentViewportId() override;
    int getCurrentViewportNumber() override;
    int getCurrentViewportNumberOrZero() override;
    XoGeVector3d getViewDirection() override;
    XoGeVector3d getViewDirectionUcsToWorld() override;
    XoGePoint3d getViewCentre() override;
    double getViewHeight() override;
    double getViewTwist() override;
    XoGeVector3d& getViewCameraVector(XoGeVector3d& out) override;
    Volo::ErrorStatus getViewMatrix(int viewport, bool& isPerspective, bool& isClipped, XoGeMatrix3d& viewing) override;
    Volo::ErrorStatus getViewParameters(int viewport, ZelViewParameters& out) override;
    Volo::ErrorStatus getCurrentViewParameters(ZelViewParameters& out) override;
    Volo::ErrorStatus queryGraphicsView(int viewport, XoGePoint2d& lowerLeft, XoGePoint2d& upperRight,
                                        bool inPixels) override;
    Volo::ErrorStatus getViewFrame(XoGePoint3d& centre, XoGeVector3d& xAxis, XoGeVector3d& upVector,
                                   XoGeVector3d& direction, XoGePoint3d& corner1, XoGePoint3d& corner2) override;
    double resolveViewSize(double size) override;
    double getPixelSize() override;
    int getGripSize() override;
    XoGePoint2d worldToDisplay(const XoGePoint3d& point) override;
    bool isWorldUcs() override;
    bool isPaperSpaceViewportCurrent(XoDbDatabase* db) override;
    bool getBackgroundColor(XoDbDatabase* db, XoCmColor& color) override;
    uint8_t getRgbOfColorIndex(int index, uint8_t& red, uint8_t& green, uint8_t& blue) override;
    ZelStreamGrDraw* getDrawStream() override;
    bool isShadedViewportDraw(XoGiViewportDraw* context) override;
    bool isShadedViewport(int viewport) override;
    int getViewportRenderMode(int viewport, int regenerationType) override;
    int getViewportDrawRenderMode(XoGiViewportDraw* context) override;
    int getWorldDrawRenderMode(XoGiWorldDraw* context) override;
    bool hasViewportGraphicsView(XoGiViewportDraw* context) override;
    bool hasWorldGraphicsView(XoGiWorldDraw* context) override;
    void getDrawablePathIds(XoGiWorldDraw* context, XoDbObjectIdArray& ids) override;
    void getViewportDrawablePathIds(XoGiViewportDraw* context, XoDbObjectIdArray& ids) override;
    bool isSelectionAnnoDisplay() override;
    bool isHighlightedForRollover(const XoDbFullSubentPath& path) override;
    bool addTransientToView(XoGiDrawable* drawable, XoGsView* view) override;
    bool eraseTransientFromView(XoGiDrawable* drawable, XoGsView* view) override;
    int getPreviewEffect() override;
    int getPreviewFaceEffect() override;
    int startProgressiveUpdateTimer() override;
    Volo::ErrorStatus updateEntities(const XoDbObjectIdArray& ids) override;
    void* queryGraphicsConfig() override;

    // --- Drawings, their files and reference edits ---
    Volo::ErrorStatus getXrefNodeName(XoDbDatabase* host, XoDbDatabase* referenced, ZelRmCString& name) override;
    Volo::ErrorStatus getHostXrefGraph(XoDbDatabase* db, XoDbXrefGraph& graph, bool includeGhosts) override;
    Volo::ErrorStatus resolveXrefs(XoDbDatabase* db) override;
    bool isDatabaseLoading(XoDbDatabase* db) override;
    Volo::ErrorStatus newBlockIterator(const XoDbBlockTableRecord* block, XoDbBlockIterator*& iterator, bool atStart,
                                       bool skipErased) override;
    Volo::ErrorStatus getBlockEntityIds(const XoDbBlockTableRecord* block, XoDbObjectIdArray& ids,
                                        bool skipErased) override;
    Volo::ErrorStatus getBlockEntityIdsAndViewports(const XoDbBlockTableRecord* block, XoDbObjectIdArray& ids,
                                                    XoDbObjectIdArray& viewports, bool skipErased) override;
    Volo::ErrorStatus getRelatedBlockEntityIds(const XoDbObject* object, XoDbObjectIdArray& ids, int kind) override;
    Volo::ErrorStatus getStyleDictionaryInfo(XoRxClass* styleClass, ZelRmCString& key, XoRxClass*& objectClass,
                                             XoRxClass*& dictionaryClass, bool& flag) override;
    Volo::ErrorStatus getDatabaseFileName(XoDbDatabase* db, ZelRmCString& name) override;
    bool saveDrawingAs(XoDbDatabase* db, const wchar_t* path) override;
    bool readDrawing(const wchar_t* path, XoDbDatabase*& db, bool& fromCache, int openMode) override;
    bool pushDbmod(XoDbDatabase* db) override;
    bool popDbmod(XoDbDatabase* db) override;
    Volo::ErrorStatus getIndexControl(int& value, XoDbDatabase* db) override;
    Volo::ErrorStatus setIndexControl(int value, XoDbDatabase* db) override;
    bool isInHatchContourCalculation(XoDbDatabase* db) override;
    bool isCheckOutRunning() override;
    XoDbObjectId& getCurrentLongTransactionId(XoDbObjectId& id) override;
    bool getCurrentLongTransaction(XoDbObjectId& id, XoDbDatabase*& db) override;
    XoDbDatabase* getLongTransactionOriginDatabase(XoDbObjectId transaction, XoDbDatabase* otherwise) override;
    Volo::ErrorStatus isInWorkSet(XoDbObjectId transaction, XoDbObjectId id, bool includeRemoved) override;
    Volo::ErrorStatus areAllInWorkSet(XoDbObjectId transaction, const XoDbObjectIdArray& ids,
                                      bool includeRemoved) override;
    bool getWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) override;
    bool keepWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) override;
    bool dropWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) override;
    void enableDimAssoc(XoDbEntity* entity) override;
    void disableDimAssoc(XoDbEntity* entity) override;

    // --- Units, settings, symbols and messages ---
    ZelRmCString& formatDistance(double value, ZelRmCString& text, int unitMode, int precision) override;
    ZelRmCString& formatDistanceWithSetting(double value, ZelRmCString& text, int unitMode, int precision,
                                            int zeroSuppression) override;
    ZelRmCString& formatAngle(double value, ZelRmCString& text, int unitMode, int precision) override;
    ZelRmCString& formatRawAngle(double value, ZelRmCString& text, int unitMode, int precision) override;
    bool parseDistance(const wchar_t* text, double& value, int unitMode) override;
    bool parseAngle(const wchar_t* text, double& value, int unitMode) override;
    bool parseRawAngle(const wchar_t* text, double& value, int unitMode) override;
    void getHatchDefaults(XoDbDatabase* db, ZelHatchDefaults& out) override;
    Volo::ErrorStatus getHatchGapTolerance(double& value) override;
    Volo::ErrorStatus getMeasureInit(int& value) override;
    bool isVpLayerOverridesMode() override;
    Volo::ErrorStatus setLispString(const wchar_t* symbol, const wchar_t* value, XoDbDatabase* db) override;
    Volo::ErrorStatus setLispReal(const wchar_t* symbol, double value, XoDbDatabase* db) override;
    Volo::ErrorStatus setLispShort(const wchar_t* symbol, int16_t value, XoDbDatabase* db) override;
    void printToCommandLine(const wchar_t* text) override;
    int showWarningBox(const wchar_t* text) override;
    int showErrorBox(const wchar_t* text) override;
    int showInformationBox(const wchar_t* text) override;
    void showNotImplementedMessage(const wchar_t* text) override;
    bool showWarningWithButtons(const wchar_t* id, const wchar_t* mainText, const wchar_t* content,
                                const wchar_t* secondText, const wchar_t* checkBoxText, const ExtraButtons& buttons,
                                int type) override;
    bool showWarning4(const wchar_t* id, const wchar_t* mainText, const wchar_t* content, const wchar_t* secondText,
                      int type) override;
    bool showWarning3(const wchar_t* id, const wchar_t* mainText, const wchar_t* content, int type) override;
    bool isFeatureEnabled() override { return false; }
    bool answersTrueA() override { return true; }
    bool answersFalse() override { return false; }
    bool answersTrueB() override { return true; }

private:
    ZelStreamGrDraw m_drawStream;
};
