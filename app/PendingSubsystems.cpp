// Stands in for subsystems that are not built yet: each of these does nothing, or has nothing to give. A subsystem that
// is built takes its functions out of here.
#include "app/Subsystems.h"

// A subsystem that brings its own body must take out the one here, or the linker finds two
// definitions. The makers can return an empty shared pointer although their classes are only
// declared.
std::shared_ptr<XoEdSubSelectFilter> newDynamicUcsFilter(XoApDocument*) {
    return nullptr;
}
std::shared_ptr<XoEdSSGetFilter> newInPlaceEditSelectionReactor(XoApDocument*) {
    return nullptr;
}
std::shared_ptr<ZelSpatialTreePointMonitor> newSpatialTreeMonitor() {
    return nullptr;
}
// Empty, so the drawing's data holds no anchor reactor. The anchor functions below take a
// reference and therefore need a reactor from elsewhere.
std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase*) {
    return nullptr;
}
// ZelDatabaseDataZelCore::init tests for this null before it suspends the recorder.
std::shared_ptr<ZelPsdAutoAttachObjectsRecorder> newAutoAttachRecorder(XoDbDatabase*) {
    return nullptr;
}
// With null, ZelDatabaseDataZelCore::ukLayerStandardsList has nothing to keep: it asks again at
// each call and returns null.
std::shared_ptr<XoZelUkLayerStandardsList> newLayerStandards(XoDbDatabase*) {
    return nullptr;
}
void reloadLayerStandardsList(XoZelUkLayerStandardsList&) {}
// The fields are appended by contract, so doing nothing leaves the caller's array with what it
// already held.
void layerNameFields(XoDbDatabase*, const ZelRmCString&, ZelRmCStringArray&) {}
// An empty array by value, so a caller can loop over it without a test, unlike the pointer from
// anchorIds.
XoDbObjectIdArray recordedIds(const ZelPsdAutoAttachObjectsRecorder&, ZelRecorded) {
    return {};
}
void clearRecordedIds(ZelPsdAutoAttachObjectsRecorder&, ZelRecorded) {}
void suspendRecorder(ZelPsdAutoAttachObjectsRecorder&, bool) {}
void readAutoAttachVariable(ZelPsdAutoAttachObjectsRecorder&) {}
void autoAttachPropertySets(XoApDocument*, const XoDbObjectIdArray&, const XoDbObjectIdArray&, bool) {}

// The command isn't read, so the answer is the same for each name and for null.
bool isEditInViewEndingCommand(const wchar_t*) {
    return false;
}
void beginInplaceEdit(XoDbDatabase*, ZelDocumentDataZelCore&) {}
void attachEditInViewMessage(XoDbDatabase*) {}
// False tells the caller that the selection is unchanged, so it can go on with the objects it
// picked. The next two answer likewise.
bool redirectPickfirstToFirstComponent(const XoDbObjectIdArray&) {
    return false;
}
bool redirectPickfirstToEditObject(const XoDbObjectIdArray&) {
    return false;
}
bool redirectPickfirstSetToComponent(const XoDbObjectIdArray&) {
    return false;
}
void updateTagsOfAnchors(XoDbDatabase*) {}
void updateSectionsInDatabase(XoDbDatabase*) {}
void flushAnchors(ZelAnchorReactor&) {}
// Null, not an empty array: callers have to test the pointer before they use the list.
XoDbObjectIdArray* anchorIds(ZelAnchorReactor&, ZelAnchorList) {
    return nullptr;
}
void setAnchorSubject(ZelAnchorReactor&, XoDbObjectId) {}
// False even when an anchor would suffice.
bool isScheduleTag(const XoDbObject&, bool) {
    return false;
}
void refreshDisplayTabHighlight(XoApDocument*, const wchar_t*) {}
std::shared_ptr<XoEdCommandStackReactor> newConstraintCommandStackReactor() {
    return nullptr;
}
void detachConstraintCommandReactors() {}

// Many of these come in pairs that install and take out. Both halves are empty, so neither depends
// on the other having run; a subsystem that fills one half needs its partner too.
void setLayerKeyCallbacks() {}
void clearLayerKeyCallbacks() {}
void addScheduleDataGrips() {}
void addObjectAnchorGrips() {}
void addInPlaceProfileGrips() {}
void addMvBlockGrips() {}
void addLayoutCurveGrips() {}
void attachMvBlockSelectGrip() {}
void detachMvBlockSelectGrip() {}
// Adds nothing to the manager's lists, so removeExportPackaging has nothing to take out.
void addExportPackaging(ZelBundlorManager&) {}
void removeExportPackaging(ZelBundlorManager&) {}
void registerBundlorHandlers() {}
void unregisterBundlorHandlers() {}
void addTemporaryConstraintRemover() {}
void removeTemporaryConstraintRemover() {}
void addConstraintBarExtension() {}
void removeConstraintBarExtension() {}
void startStyleBrowser() {}
void stopStyleBrowser() {}
void releaseStyleSources() {}
void registerStyleFacets() {}

// For command groups null is a regular answer that says the group isn't there, so whoever collects
// the groups must skip it.
ZelUiCmd* newExportToMorvaneCommands() {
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
// Groups that Subsystems.h declares but that don't appear here, such as newPolygonCommands, have
// their bodies with their subsystems.
ZelUiCmd* newZelCoreCommands() {
    return nullptr;
}

