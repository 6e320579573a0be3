// Creates and finds the long-lived parts of the core services. A new reactor is attached to the host already, and
// detaches itself when it is destroyed.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "system/text/Arrays.h"

class XoApDocument;
class XoDbDatabase;
class ZelAnnoScaleReactor;
class ZelAppEditorServices;
class ZelBaseDocumentReactor;
class ZelBaseEditorReactor;
class ZelBaseLongTransactionReactor;
class ZelCoreProfileManagerReactor;
class ZelDatabaseData;
class ZelDocumentData;
class ZelDocumentDataMgr;
class ZelLivePreviewReactor;
class ZelRxDLinkerReactor;

std::shared_ptr<ZelBaseEditorReactor> newEditorReactor();
std::shared_ptr<ZelBaseDocumentReactor> newDocumentReactor();
std::shared_ptr<ZelBaseLongTransactionReactor> newLongTransactionReactor();
std::shared_ptr<ZelAnnoScaleReactor> newAnnoScaleReactor();
std::shared_ptr<ZelAppEditorServices> newEditorServices();
std::shared_ptr<ZelLivePreviewReactor> newLivePreviewReactor();
std::shared_ptr<ZelRxDLinkerReactor> newLinkerReactor();
std::shared_ptr<ZelCoreProfileManagerReactor> newProfileManagerReactor();

// Returns null after it has reported a failure.
std::shared_ptr<ZelDocumentDataMgr> newDocumentDataManager(const wchar_t* appName);

ZelDocumentData* findDocumentData(ZelDocumentDataMgr& manager, XoApDocument* document);
void findAllDocumentData(ZelDocumentDataMgr& manager, XoArray<ZelDocumentData*>& found);
bool isRecordedEntity(ZelDocumentData& packet, XoDbObjectId id);
void registerDatabaseData(const wchar_t* appName);
void unregisterDatabaseData(const wchar_t* appName);
ZelDatabaseData* findDatabaseData(const wchar_t* appName, XoDbDatabase* db);
void findAllDatabaseData(const wchar_t* appName, XoArray<ZelDatabaseData*>& found);

// Returns true if an application refuses the command.
bool dispatchInplaceEditRequest(bool isEditing, const wchar_t* command);

void registerCounting();
void unregisterCounting();
