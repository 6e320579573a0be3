// What the application's frame asks of the other subsystems. Each function lies with its subsystem; the bodies of those
// that are not built yet stand empty in PendingSubsystems.cpp.
//
// Makers answer a shared pointer so that the frame can hold, and end, objects of classes that it doesn't know.
#pragma once

#include <cstdint>
#include <memory>

#include "host/db/ObjectId.h"

class XoApDocument;
class XoDbDatabase;
class XoRxClass;
struct XoIcon;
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
class ZelLivePreviewReactor;
class ZelObjectContainer;
class ZelObjectValidatorManager;
class ZelRolloverMonitorList;
class ZelRxDLinkerReactor;
class ZelUiCmd;

// --- Parts of the core services; each maker also attaches what it makes to the host, the object's end detaches it ---
std::shared_ptr<ZelBaseEditorReactor> newEditorReactor();
std::shared_ptr<ZelBaseDocumentReactor> newDocumentReactor();
std::shared_ptr<ZelBaseLongTransactionReactor> newLongTransactionReactor();
std::shared_ptr<ZelAnnoScaleReactor> newAnnoScaleReactor();
std::shared_ptr<ZelAppEditorServices> newEditorServices();
std::shared_ptr<ZelObjectValidatorManager> newObjectValidatorManager();
std::shared_ptr<ZelLivePreviewReactor> newLivePreviewReactor();
std::shared_ptr<ZelRxDLinkerReactor> newLinkerReactor();
std::shared_ptr<ZelRolloverMonitorList> newRolloverMonitors();  // with the inspector and the warning-symbol monitor
std::shared_ptr<ZelDocumentDataMgr> newDocumentDataManager(const wchar_t* appName);  // null after a reported failure
ZelDocumentData* findDocumentData(ZelDocumentDataMgr& manager, XoApDocument* document);
void findAllDocumentData(ZelDocumentDataMgr& manager, XoArray<ZelDocumentData*>& found);
bool isRecordedEntity(ZelDocumentData& packet, XoDbObjectId id);
void registerDatabaseData(const wchar_t* appName);
void unregisterDatabaseData(const wchar_t* appName);
ZelDatabaseData* findDatabaseData(const wchar_t* appName, XoDbDatabase* db);
void findAllDatabaseData(const wchar_t* appName, XoArray<ZelDatabaseData*>& found);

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
XoIcon* sharedIcon(int number);              // of the family's common images; stays theirs; null without one
XoIcon* classIcon(const XoRxClass* record);  // for the caller; null without one
std::shared_ptr<ZelObjectContainer> newObjectContainer();
