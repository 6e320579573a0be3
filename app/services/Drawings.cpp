// Services for drawings: their blocks, references and files, and reference edits.
#include "app/CoreServices.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/LongTransactionReactor.h"
#include "app/services/EditorServices.h"
#include "base/display/DisplayObjects.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/rx/DynamicLinker.h"
#include "ui/styles/StyleRegister.h"
#include "util/documents/Documents.h"
#include "util/documents/SysVarStack.h"

using Volo::ErrorStatus;

// --- References and blocks ---

ErrorStatus ZelAppEditorServicesVolo::getXrefNodeName(XoDbDatabase* host, XoDbDatabase* referenced,
                                                      ZelRmCString& name) {
    XoDbXrefGraph graph;
    const ErrorStatus status = getHostXrefGraph(host, graph, false);
    if (status != ErrorStatus::Ok)
        return status;
    const XoDbXrefGraphNode* node = graph.xrefNode(referenced);
    if (!node)
        return ErrorStatus::NoDatabase;
    name = node->name();
    return ErrorStatus::Ok;
}
ErrorStatus ZelAppEditorServicesVolo::getHostXrefGraph(XoDbDatabase* db, XoDbXrefGraph& graph, bool includeGhosts) {
    return xoedGetCurDwgXrefGraph(db, graph, includeGhosts);
}
ErrorStatus ZelAppEditorServicesVolo::resolveXrefs(XoDbDatabase* db) {
    return xoedXrefResolve(db, true);
}

bool ZelAppEditorServicesVolo::isDatabaseLoading(XoDbDatabase* db) {
    const ZelCoreServices* services = zelCoreServices();
    const ZelBaseEditorReactor* reactor = services ? services->editorReactor() : nullptr;
    const ZelDatabaseDataZelBase* data = db ? zelBaseDatabaseData(zelBaseSession(), db) : nullptr;
    return (reactor && (reactor->drawingOpening() || reactor->isAttaching(db))) || (data && data->isLoading());
}

ErrorStatus ZelAppEditorServicesVolo::newBlockIterator(const XoDbBlockTableRecord* block, XoDbBlockIterator*& iterator,
                                                       bool atStart, bool skipErased) {
    if (!block)
        return ErrorStatus::InvalidInput;
    iterator = block->entities(skipErased);
    if (!atStart)
        iterator->seekLast();
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppEditorServicesVolo::getBlockEntityIds(const XoDbBlockTableRecord* block, XoDbObjectIdArray& ids,
                                                        bool skipErased) {
    ids.clear();
    if (!block)
        return ErrorStatus::InvalidInput;
    ids = block->entityIds(skipErased);
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppEditorServicesVolo::getBlockEntityIdsAndViewports(const XoDbBlockTableRecord* block,
                                                                    XoDbObjectIdArray& ids,
                                                                    XoDbObjectIdArray& viewports, bool skipErased) {
    XoDbObjectIdArray all;
    const ErrorStatus status = getBlockEntityIds(block, all, skipErased);
    ids.clear();
    viewports.clear();
    bool isSheetMet = false;  // the first viewport represents the sheet itself
    for (const XoDbObjectId id : all) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForRead, {.erased = !skipErased});
        if (!entity)
            continue;
        if (!entity->isKindOf(XoDbViewport::desc()))
            ids.append(id);
        else if (std::exchange(isSheetMet, true))
            viewports.append(id);
    }
    return status;
}

// Accepts a block, or an object that shows one.
ErrorStatus ZelAppEditorServicesVolo::getRelatedBlockEntityIds(const XoDbObject* object, XoDbObjectIdArray& ids, int) {
    const auto* entity = xoCast<XoDbEntity>(object);
    const XoDbOpened<XoDbBlockTableRecord> shown(entity ? entity->shownBlockId() : XoDbObjectId());
    const auto* block = shown ? shown.get() : xoCast<XoDbBlockTableRecord>(object);
    if (!block)
        return ErrorStatus::InvalidInput;
    ids.append(block->entityIds());
    return ErrorStatus::Ok;
}

ErrorStatus ZelAppEditorServicesVolo::getStyleDictionaryInfo(XoRxClass* styleClass, ZelRmCString& key,
                                                             XoRxClass*& objectClass, XoRxClass*& dictionaryClass,
                                                             bool& flag) {
    if (!styleClass)
        return ErrorStatus::InvalidInput;
    const ZelStyleRegister& styles = ZelStyleRegister::theRegister();
    for (int i = 0; i < styles.numStyles(); ++i) {
        ZelRmCString dictionary;
        XoRxClass *object = nullptr, *style = nullptr, *ownDictionary = nullptr;
        bool isFlagged = false;
        if (!styles.getStyle(i, dictionary, object, style, ownDictionary, isFlagged) || style != styleClass)
            continue;
        key = dictionary;
        objectClass = object;
        dictionaryClass = ownDictionary;
        flag = isFlagged;
        return ErrorStatus::Ok;
    }
    const struct {
        XoRxClass* record;
        const wchar_t* key;
        bool flag;
    } rows[] = {{ZelDbDispRepConfig::desc(), ZelDbDispRepConfig::kDictionary, true},
                {ZelDbDispRepSet::desc(), ZelDbDispRepSet::kDictionary, true},
                {ZelDbDispRep::desc(), ZelDbDispRep::kDictionary, false}};
    for (const auto& row : rows)
        if (row.record == styleClass) {
            key = row.key;
            objectClass = nullptr;
            dictionaryClass = row.record;
            flag = row.flag;
            return ErrorStatus::Ok;
        }
    return ErrorStatus::KeyNotFound;
}

// --- Files and settings of a drawing ---

static XoApDocument* ownDocument(XoDbDatabase* db) {
    return db && xoapDocManager() ? xoapDocManager()->ownDocument(db) : nullptr;
}

ErrorStatus ZelAppEditorServicesVolo::getDatabaseFileName(XoDbDatabase* db, ZelRmCString& name) {
    return Zelu::getDrawingFileName(db, name);
}

bool ZelAppEditorServicesVolo::saveDrawingAs(XoDbDatabase* db, const wchar_t* path) {
    ZelRmCString ownFile;
    if (!db || (Zelu::getDrawingFileName(db, ownFile) != ErrorStatus::Ok && !path))
        return false;
    const ZelRmCString file = path ? ZelRmCString(path) : ownFile;
    XoApDocument* document = ownDocument(db);
    if (document && Zelu::isSamePath(file, ownFile))
        return xoapDocManager()->saveDocument(document) == ErrorStatus::Ok;  // the document has the file locked
    return db->saveAs(file.c_str(), true) == ErrorStatus::Ok;
}

bool ZelAppEditorServicesVolo::readDrawing(const wchar_t* path, XoDbDatabase*& db, bool& fromCache, int openMode) {
    fromCache = zelBaseDrawingCache(path, db, fromCache);
    if (db)
        return true;
    auto read = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
    if (read->readDwgFile(path, openMode >= 2 && openMode <= 4 ? openMode : 1) != ErrorStatus::Ok)
        return false;
    db = read.release();
    return true;
}

bool ZelAppEditorServicesVolo::pushDbmod(XoDbDatabase* db) {
    XoApDocument* document = ownDocument(db);
    if (document)
        document->pushDbmod();
    return document;
}
bool ZelAppEditorServicesVolo::popDbmod(XoDbDatabase* db) {
    XoApDocument* document = ownDocument(db);
    if (document)
        document->popDbmod();
    return document;
}

ErrorStatus ZelAppEditorServicesVolo::getIndexControl(int& value, XoDbDatabase* db) {
    return Zelu::getSysVar(L"INDEXCTL", value, db);
}
ErrorStatus ZelAppEditorServicesVolo::setIndexControl(int value, XoDbDatabase* db) {
    return Zelu::setSysVar(L"INDEXCTL", value, db);
}
bool ZelAppEditorServicesVolo::isInHatchContourCalculation(XoDbDatabase* db) {
    return db && db->isInHatchContourCalculation();
}

// --- Reference edits ---

bool ZelAppEditorServicesVolo::isCheckOutRunning() {
    const ZelCoreServices* services = zelCoreServices();
    const ZelBaseLongTransactionReactor* reactor = services ? services->longTransactionReactor() : nullptr;
    return reactor && reactor->isCheckOutRunning();
}

XoDbObjectId& ZelAppEditorServicesVolo::getCurrentLongTransactionId(XoDbObjectId& id) {
    const XoApLongTransactionManager* manager = xoapLongTransactionManagerPtr();
    const XoApDocument* document = xoapCurrentDocument();
    return id = manager && document ? manager->current(document) : XoDbObjectId();
}
bool ZelAppEditorServicesVolo::getCurrentLongTransaction(XoDbObjectId& id, XoDbDatabase*& db) {
    db = getCurrentLongTransactionId(id).isNull() ? nullptr : xoapDocManager()->curDocument()->database();
    return db;
}

XoDbDatabase* ZelAppEditorServicesVolo::getLongTransactionOriginDatabase(XoDbObjectId transaction,
                                                                         XoDbDatabase* otherwise) {
    const XoDbOpened<XoDbLongTransaction> opened(transaction);
    if (!opened || opened->type() != XoDbLongTransaction::kExternalReference)
        return otherwise;
    for (const XoDbLongTransaction::Member& member : opened->workSet())
        if (XoDbDatabase* origin = member.origin.database())
            return origin;
    return otherwise;
}

ErrorStatus ZelAppEditorServicesVolo::isInWorkSet(XoDbObjectId transaction, XoDbObjectId id, bool includeRemoved) {
    return areAllInWorkSet(transaction, {id}, includeRemoved);
}
ErrorStatus ZelAppEditorServicesVolo::areAllInWorkSet(XoDbObjectId transaction, const XoDbObjectIdArray& ids,
                                                      bool includeRemoved) {
    if (ids.isEmpty())
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbLongTransaction> opened(transaction);
    if (!opened)
        return opened.status();
    const auto isMember = [&](XoDbObjectId id) { return opened->workSetHas(id, includeRemoved); };
    return std::ranges::all_of(ids, isMember) ? ErrorStatus::Ok : ErrorStatus::KeyNotFound;
}

bool ZelAppEditorServicesVolo::getWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) {
    const XoDbOpened<XoDbLongTransaction> opened(transaction);
    if (!opened)
        return false;
    for (const XoDbLongTransaction::Member& member : opened->workSet())
        ids.append(member.id);
    return true;
}

static bool eraseFromList(XoDbObjectId transaction, XoDbObjectIdArray& ids, bool members) {
    const XoDbOpened<XoDbLongTransaction> opened(transaction);
    if (opened)
        std::erase_if(ids, [&](XoDbObjectId id) { return opened->workSetHas(id) == members; });
    return static_cast<bool>(opened);
}
bool ZelAppEditorServicesVolo::keepWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) {
    return eraseFromList(transaction, ids, false);
}
bool ZelAppEditorServicesVolo::dropWorkSetIds(XoDbObjectId transaction, XoDbObjectIdArray& ids) {
    return eraseFromList(transaction, ids, true);
}

// --- Associative dimensions, implemented by an optional library of the host ---

static void callDimensionExtension(const char* function, XoDbEntity* entity) {
    constexpr const wchar_t* kModule = L"XoDimX25.dll";
    XoRxDynamicLinker* linker = xorxDynamicLinker();
    if (!linker || !entity)
        return;
    const bool isLoadedHere = linker->loadModule(kModule, false) == ErrorStatus::Ok;
    if (void* symbol = linker->symbol(kModule, function)) {
        try {
            reinterpret_cast<void (*)(XoDbEntity*)>(symbol)(entity);
        } catch (...) {  // the dimension stays as it is
        }
    }
    if (isLoadedHere)
        linker->unloadModule(kModule);
}
void ZelAppEditorServicesVolo::enableDimAssoc(XoDbEntity* entity) {
    callDimensionExtension("xodbEnableDimAssocForEntity", entity);
}
void ZelAppEditorServicesVolo::disableDimAssoc(XoDbEntity* entity) {
    callDimensionExtension("xodbDisableDimAssocForEntity", entity);
}
