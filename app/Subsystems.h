// What the application's frame asks of the other subsystems. Each function lies with its subsystem; the bodies of those
// that are not built yet stand empty in PendingSubsystems.cpp.
//
// Makers answer a shared pointer so that the frame can hold, and end, objects of classes that it doesn't know.
#pragma once

#include <cstdint>
#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Arrays.h"
#include "system/text/Text.h"

class XoApDocument;
class XoDbDatabase;
class XoDbObject;
class XoEdCommandStackReactor;
class XoEdSSGetFilter;
class XoEdSubSelectFilter;
class XoRxClass;
class XoZelUkLayerStandardsList;
struct XoIcon;
class ZelAnchorReactor;
class ZelAnnoScaleReactor;
class ZelAppEditorServices;
class ZelBaseDocumentReactor;
class ZelBaseEditorReactor;
class ZelBaseLongTransactionReactor;
class ZelBundlorManager;
class ZelCommonImages;
class ZelCoreProfileManagerReactor;
class ZelDatabaseData;
class ZelDocumentData;
class ZelDocumentDataMgr;
class ZelDocumentDataZelCore;
class ZelLivePreviewReactor;
class ZelPsdAutoAttachObjectsRecorder;
class ZelRxDLinkerReactor;
class ZelSpatialTreePointMonitor;
class ZelUiCmd;

// --- Parts of the core services; each maker also attaches what it makes to the host, the object's end detaches it ---
std::shared_ptr<ZelBaseEditorReactor> newEditorReactor();
std::shared_ptr<ZelBaseDocumentReactor> newDocumentReactor();
std::shared_ptr<ZelBaseLongTransactionReactor> newLongTransactionReactor();
std::shared_ptr<ZelAnnoScaleReactor> newAnnoScaleReactor();
std::shared_ptr<ZelAppEditorServices> newEditorServices();
std::shared_ptr<ZelLivePreviewReactor> newLivePreviewReactor();
std::shared_ptr<ZelRxDLinkerReactor> newLinkerReactor();
std::shared_ptr<ZelDocumentDataMgr> newDocumentDataManager(const wchar_t* appName);  // null after a reported failure
ZelDocumentData* findDocumentData(ZelDocumentDataMgr& manager, XoApDocument* document);
void findAllDocumentData(ZelDocumentDataMgr& manager, XoArray<ZelDocumentData*>& found);
bool isRecordedEntity(ZelDocumentData& packet, XoDbObjectId id);
void registerDatabaseData(const wchar_t* appName);
void unregisterDatabaseData(const wchar_t* appName);
ZelDatabaseData* findDatabaseData(const wchar_t* appName, XoDbDatabase* db);
void findAllDatabaseData(const wchar_t* appName, XoArray<ZelDatabaseData*>& found);

// --- What is kept for each document and each drawing ---
std::shared_ptr<XoEdSubSelectFilter> newDynamicUcsFilter(XoApDocument* document);
std::shared_ptr<XoEdSSGetFilter> newInPlaceEditSelectionReactor(XoApDocument* document);
std::shared_ptr<ZelSpatialTreePointMonitor> newSpatialTreeMonitor();
// These two attach themselves to the drawing, when there is one.
std::shared_ptr<ZelAnchorReactor> newAnchorReactor(XoDbDatabase* db);
std::shared_ptr<ZelPsdAutoAttachObjectsRecorder> newAutoAttachRecorder(XoDbDatabase* db);
std::shared_ptr<XoZelUkLayerStandardsList> newLayerStandards(XoDbDatabase* db);  // as the drawing has them
void reloadLayerStandardsList(XoZelUkLayerStandardsList& standards);
// The fields by which the style's layers are named and that can be set otherwise, in order; appended. None without a
// layer standard.
void layerNameFields(XoDbDatabase* db, const ZelRmCString& layerKeyStyle, ZelRmCStringArray& fields);

// --- Property sets that attach themselves to objects; a recorder notes which ones came or changed ---
enum class ZelRecorded { Entities, Definitions };
XoDbObjectIdArray recordedIds(const ZelPsdAutoAttachObjectsRecorder& recorder, ZelRecorded kind);
void clearRecordedIds(ZelPsdAutoAttachObjectsRecorder& recorder, ZelRecorded kind);
void suspendRecorder(ZelPsdAutoAttachObjectsRecorder& recorder, bool suspended);
void readAutoAttachVariable(ZelPsdAutoAttachObjectsRecorder& recorder);  // it changed
// One pass over what was recorded; with `force` over every definition of the drawing.
void autoAttachPropertySets(XoApDocument* document, const XoDbObjectIdArray& objects,
                            const XoDbObjectIdArray& definitions, bool force);

// --- What the reactors ask of others while commands run ---
bool dispatchInplaceEditRequest(bool isEditing, const wchar_t* command);  // true: an application refuses the command
bool isEditInViewEndingCommand(const wchar_t* command);
// Undo may have touched an edit in place or in a view: what belongs to it is put back.
void beginInplaceEdit(XoDbDatabase* db, ZelDocumentDataZelCore& data);
void attachEditInViewMessage(XoDbDatabase* db);
// Of objects that belong to an edit in place the one that is meant gets selected. True when that changed the selection.
bool redirectPickfirstToFirstComponent(const XoDbObjectIdArray& picked);
bool redirectPickfirstToEditObject(const XoDbObjectIdArray& picked);
bool redirectPickfirstSetToComponent(const XoDbObjectIdArray& picked);  // of two objects and more
bool isStyledObjectBeingMade();
void updateTagsOfAnchors(XoDbDatabase* db);  // their size follows the scale
void updateSectionsInDatabase(XoDbDatabase* db);
void flushAnchors(ZelAnchorReactor& reactor);  // anchored objects take their place again
enum class ZelAnchorList { Held, RecordedHosts, UpdateQueue };
XoDbObjectIdArray* anchorIds(ZelAnchorReactor& reactor, ZelAnchorList list);
void setAnchorSubject(ZelAnchorReactor& reactor, XoDbObjectId id);  // which object is about to change
void refreshDisplayTabHighlight(XoApDocument* document, const wchar_t* commandOrContext);
std::shared_ptr<XoEdCommandStackReactor> newConstraintCommandStackReactor();
void detachConstraintCommandReactors();

// --- What the application installs at its start and takes out at its end ---
std::shared_ptr<ZelCommonImages> newCommonImages();
void setLayerKeyCallbacks();
void clearLayerKeyCallbacks();
void addScheduleDataGrips();
void addObjectAnchorGrips();
void addInPlaceProfileGrips();
void addMvBlockGrips();
void addPolygonGrips();
void addLayoutCurveGrips();
void attachMvBlockSelectGrip();
void detachMvBlockSelectGrip();
// The callbacks that take part in packaging while drawings are exported; in the order in which they are asked.
void addExportPackaging(ZelBundlorManager& manager);
void removeExportPackaging(ZelBundlorManager& manager);
void registerBundlorHandlers();
void unregisterBundlorHandlers();
void addTemporaryConstraintRemover();
void removeTemporaryConstraintRemover();
void addConstraintBarExtension();
void removeConstraintBarExtension();
std::shared_ptr<ZelCoreProfileManagerReactor> newProfileManagerReactor();
void startStyleBrowser();  // refreshed while the host is idle
void stopStyleBrowser();
void releaseStyleSources();
void registerStyleFacets();
void registerCounting();
void unregisterCounting();
void registerDefinitionDictionaries(const wchar_t* category);
void unregisterDefinitionDictionaries();

// --- Command groups; null: the group isn't there ---
ZelUiCmd* newObjRelGraphCommands();
ZelUiCmd* newVersionInfoCommands();
ZelUiCmd* newCourtesyMessageCommands();
ZelUiCmd* newExportToMorvaneCommands();
ZelUiCmd* newPurgeCommands();
ZelUiCmd* newPolygonCommands();
ZelUiCmd* newScheduleDataCommands();
ZelUiCmd* newProfileDefCommands();
ZelUiCmd* newMaskBlockCommands();
ZelUiCmd* newMvBlockDefCommands();
ZelUiCmd* newLayoutGrid2dCommands();
ZelUiCmd* newLayoutGrid3dCommands();
ZelUiCmd* newLayoutCurveCommands();
ZelUiCmd* newHelpLinkCommands();
ZelUiCmd* newDraftingToolCommands();
ZelUiCmd* newAnchorCommands();
ZelUiCmd* newEntRefCommands();
ZelUiCmd* newConnectionGraphCommands();
ZelUiCmd* newMaterialDefCommands();
ZelUiCmd* newEditInPlaceProfileCommands();
ZelUiCmd* newPlineExtCommands();
ZelUiCmd* newIsolateObjectsCommands();
ZelUiCmd* newEntityCommands();
ZelUiCmd* newZelCoreCommands();

// --- Others ---
bool isScheduleTag(const XoDbObject& object, bool anchorSuffices);
XoIcon* sharedIcon(int number);              // of the family's common images; stays theirs; null without one
XoIcon* classIcon(const XoRxClass* record);  // for the caller; null without one
