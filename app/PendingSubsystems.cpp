// Stands in for subsystems that are not built yet: each of these does nothing, or has nothing to give. A subsystem that
// is built takes its functions out of here.
#include "app/Subsystems.h"

std::shared_ptr<ZelBaseEditorReactor> newEditorReactor() {
    return nullptr;
}
std::shared_ptr<ZelBaseDocumentReactor> newDocumentReactor() {
    return nullptr;
}
std::shared_ptr<ZelBaseLongTransactionReactor> newLongTransactionReactor() {
    return nullptr;
}
std::shared_ptr<ZelAnnoScaleReactor> newAnnoScaleReactor() {
    return nullptr;
}
std::shared_ptr<ZelAppEditorServices> newEditorServices() {
    return nullptr;
}
std::shared_ptr<ZelObjectValidatorManager> newObjectValidatorManager() {
    return nullptr;
}
std::shared_ptr<ZelLivePreviewReactor> newLivePreviewReactor() {
    return nullptr;
}
std::shared_ptr<ZelRxDLinkerReactor> newLinkerReactor() {
    return nullptr;
}
std::shared_ptr<ZelRolloverMonitorList> newRolloverMonitors() {
    return nullptr;
}
std::shared_ptr<ZelDocumentDataMgr> newDocumentDataManager(const wchar_t*) {
    return nullptr;
}
ZelDocumentData* findDocumentData(ZelDocumentDataMgr&, XoApDocument*) {
    return nullptr;
}
void findAllDocumentData(ZelDocumentDataMgr&, XoArray<ZelDocumentData*>&) {}
bool isRecordedEntity(ZelDocumentData&, XoDbObjectId) {
    return false;
}
void registerDatabaseData(const wchar_t*) {}
void unregisterDatabaseData(const wchar_t*) {}
ZelDatabaseData* findDatabaseData(const wchar_t*, XoDbDatabase*) {
    return nullptr;
}
void findAllDatabaseData(const wchar_t*, XoArray<ZelDatabaseData*>&) {}

void setLayerKeyCallbacks() {}
void clearLayerKeyCallbacks() {}
void addScheduleDataGrips() {}
void addObjectAnchorGrips() {}
void addInPlaceProfileGrips() {}
void addMvBlockGrips() {}
void addPolygonGrips() {}
void addLayoutCurveGrips() {}
void attachMvBlockSelectGrip() {}
void detachMvBlockSelectGrip() {}
void addExportPackaging(ZelBundlorManager&) {}
void removeExportPackaging(ZelBundlorManager&) {}
void registerBundlorHandlers() {}
void unregisterBundlorHandlers() {}
void addTemporaryConstraintRemover() {}
void removeTemporaryConstraintRemover() {}
void addConstraintBarExtension() {}
void removeConstraintBarExtension() {}
std::shared_ptr<ZelCoreProfileManagerReactor> newProfileManagerReactor() {
    return nullptr;
}
void startStyleBrowser() {}
void stopStyleBrowser() {}
void releaseStyleSources() {}
void registerStyleFacets() {}
void registerCounting() {}
void unregisterCounting() {}
void registerDefinitionDictionaries(const wchar_t*) {}
void unregisterDefinitionDictionaries() {}

ZelUiCmd* newObjRelGraphCommands() {
    return nullptr;
}
ZelUiCmd* newVersionInfoCommands() {
    return nullptr;
}
ZelUiCmd* newCourtesyMessageCommands() {
    return nullptr;
}
ZelUiCmd* newExportToMorvaneCommands() {
    return nullptr;
}
ZelUiCmd* newPurgeCommands() {
    return nullptr;
}
ZelUiCmd* newPolygonCommands() {
    return nullptr;
}
ZelUiCmd* newScheduleDataCommands() {
    return nullptr;
}
ZelUiCmd* newProfileDefCommands() {
    return nullptr;
}
ZelUiCmd* newMaskBlockCommands() {
    return nullptr;
}
ZelUiCmd* newMvBlockDefCommands() {
    return nullptr;
}
ZelUiCmd* newLayoutGrid2dCommands() {
    return nullptr;
}
ZelUiCmd* newLayoutGrid3dCommands() {
    return nullptr;
}
ZelUiCmd* newLayoutCurveCommands() {
    return nullptr;
}
ZelUiCmd* newHelpLinkCommands() {
    return nullptr;
}
ZelUiCmd* newDraftingToolCommands() {
    return nullptr;
}
ZelUiCmd* newAnchorCommands() {
    return nullptr;
}
ZelUiCmd* newEntRefCommands() {
    return nullptr;
}
ZelUiCmd* newConnectionGraphCommands() {
    return nullptr;
}
ZelUiCmd* newMaterialDefCommands() {
    return nullptr;
}
ZelUiCmd* newEditInPlaceProfileCommands() {
    return nullptr;
}
ZelUiCmd* newPlineExtCommands() {
    return nullptr;
}
ZelUiCmd* newIsolateObjectsCommands() {
    return nullptr;
}
ZelUiCmd* newEntityCommands() {
    return nullptr;
}
ZelUiCmd* newZelCoreCommands() {
    return nullptr;
}

std::shared_ptr<ZelObjectContainer> newObjectContainer() {
    return nullptr;
}
