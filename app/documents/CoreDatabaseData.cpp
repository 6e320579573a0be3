/*
 * Holds what the core keeps for each drawing: reactors, a cache, the recorder of property sets and
 * the layer standards. The class is registered under an application name, and the free functions
 * at the end find its objects by that name and a drawing. Code that needs the core's own object
 * goes through the core services instead. Most parts are made at initialization, while the layer
 * standards wait until they are first asked for.
 */
#include "app/documents/CoreDatabaseData.h"

#include "app/Components.h"
#include "app/CoreServices.h"
#include "app/reactors/BlockRefDatabaseReactor.h"
#include "app/reactors/VisualStyleReactor.h"
#include "app/subsystems/Blocks.h"
#include "app/subsystems/Layers.h"
#include "app/subsystems/Schedule.h"
#include "base/app/Messages.h"
#include "host/db/Database.h"
#include "util/ClassAnnouncement.h"
#include "util/archive/DatabaseCache.h"

using Volo::ErrorStatus;

// The maker lets an object be created from the class record alone, which is all that
// registerDatabaseData hands to the registry.
ZEL_CORE_CLASS_BODY(ZelDatabaseDataZelCore, ZelDatabaseData, xorxMake<ZelDatabaseDataZelCore>)

ZelDatabaseDataZelCore* ZelDatabaseDataZelCore::of(XoDbDatabase* db) {
    const ZelCoreServices* services = zelCoreServices();
    // The cast holds because registerDatabaseData registers this very class; registering another
    // under the core's name would break it.
    return services ? static_cast<ZelDatabaseDataZelCore*>(services->databaseData(db)) : nullptr;
}

ZelDatabaseDataZelCore::ZelDatabaseDataZelCore() = default;

// Loops because a drawing may be listed as pending more than once. Without the services there is
// no list to tidy.
ZelDatabaseDataZelCore::~ZelDatabaseDataZelCore() {
    // A later drawing can get the same address, and must not be taken for the pending one.
    if (ZelCoreServices* services = zelCoreServices())
        while (services->isPendingDatabase(database()))
            services->removePendingDatabase(database());
}

// Not done in the constructor, which takes no drawing, while most of these parts need database().
void ZelDatabaseDataZelCore::init() {
    ZelDatabaseData::init();
    m_anchorReactor = newAnchorReactor(database());
    m_visualStyleReactor = std::make_unique<ZelVisualStyleReactor>(database());
    m_uiCache = std::make_unique<ZelUiDatabaseCache>();
    m_autoAttachRecorder = newAutoAttachRecorder(database());
    if (m_autoAttachRecorder)
        suspendRecorder(*m_autoAttachRecorder, true);  // until the drawing has been opened
    m_blockRefReactor = std::make_unique<ZelBlockRefDatabaseReactor>(database());
}

XoZelUkLayerStandardsList* ZelDatabaseDataZelCore::ukLayerStandardsList() {
    // The first call reads the standards, from the working drawing if this object has none; later
    // calls keep that list and only reload it when it is stale.
    if (!m_layerStandards)
        m_layerStandards = newLayerStandards(database() ? database() : xodbWorkingDatabase());
    else
        reloadLayerStandardsListIfStale(*m_layerStandards);
    return m_layerStandards.get();
}

void ZelDatabaseDataZelCore::reloadLayerStandards() {
    // If no list was made yet there is nothing to renew: the first request will read the current
    // standards.
    if (m_layerStandards)
        reloadLayerStandardsList(*m_layerStandards);
}

ErrorStatus ZelDatabaseDataZelCore::addVisualStyleWatch(XoDbObjectId id, bool flag) {
    if (id.isNull())
        return ErrorStatus::InvalidInput;
    if (!m_visualStyleReactor)
        return ErrorStatus::ServiceNotRegistered;
    // emplace doesn't overwrite. If an object is watched with true, adding it with false returns
    // AlreadyListed and the flag stays true; to change it, remove the watch first.
    const bool isNew = m_visualStyleReactor->watchedObjects.emplace(id, flag).second;
    return isNew ? ErrorStatus::Ok : ErrorStatus::AlreadyListed;
}

ErrorStatus ZelDatabaseDataZelCore::removeVisualStyleWatch(XoDbObjectId id) {
    if (id.isNull())
        return ErrorStatus::InvalidInput;
    if (!m_visualStyleReactor)
        return ErrorStatus::ServiceNotRegistered;
    // Erasing an object that isn't watched does nothing, and the result is still Ok.
    m_visualStyleReactor->watchedObjects.erase(id);
    return ErrorStatus::Ok;
}

// --- For the core services ---

void registerDatabaseData(const wchar_t* appName) {
    zelBaseReportStatus(ZelDatabaseDataRegistry::registerClass(appName, ZelDatabaseDataZelCore::desc()));
}
void unregisterDatabaseData(const wchar_t* appName) {
    ZelDatabaseDataRegistry::unregisterClass(appName);  // fails only if it was never registered
}
ZelDatabaseData* findDatabaseData(const wchar_t* appName, XoDbDatabase* db) {
    // Null covers two cases: the name isn't registered, or the drawing has no data under it.
    const ZelDatabaseDataRegistration* registration = ZelDatabaseDataRegistry::registration(appName);
    return registration ? registration->find(db) : nullptr;
}
void findAllDatabaseData(const wchar_t* appName, XoArray<ZelDatabaseData*>& found) {
    // For a name that isn't registered, `found` stays as the caller passed it.
    if (const ZelDatabaseDataRegistration* registration = ZelDatabaseDataRegistry::registration(appName))
        registration->findAll(found);
}
