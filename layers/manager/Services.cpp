/*
 * Manages one counted service object that maps each known database to its layer data. The first
 * createService makes the object, every later one adds a dependency, and releaseService deletes it
 * once it becomes unloadable. The constructor attaches the reactors if there is an editor and
 * takes in the databases that already exist. dataFor refreshes an entry before handing it out.
 */
#include "layers/manager/Services.h"

#include "host/db/Database.h"
#include "host/ed/Editor.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "layers/manager/DatabaseData.h"
#include "layers/manager/Reactors.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelLMgrServices, XoRxService, nullptr)

namespace {

constexpr const wchar_t* kServiceName = L"ZelLMgrServices";

ZelLMgrServices* service = nullptr;
bool wasDestroyed = false;

}  // namespace

ErrorStatus ZelLMgrServices::createService() {
    if (wasDestroyed)
        return ErrorStatus::ServicesGone;
    // Without the dictionary no service is made and no dependency is counted.
    if (!xorxServiceDictionary())
        return ErrorStatus::Ok;
    if (!service) {
        service = new ZelLMgrServices;
        if (XoRxDynamicLinker* const linker = xorxDynamicLinker())
            linker->registerService(kServiceName, service);
    }
    service->addDependency();
    return ErrorStatus::Ok;
}

void ZelLMgrServices::releaseService() {
    if (!service)
        return;
    service->removeDependency();
    if (!service->isUnloadable())
        return;
    // The entry is removed before the delete, so the dictionary does not keep a pointer to a
    // deleted object.
    if (XoRxDictionary* const services = xorxServiceDictionary())
        services->remove(kServiceName);
    delete service;
}

ZelLMgrServices* ZelLMgrServices::instance() {
    return service;
}

ZelLMgrServices::ZelLMgrServices()
    : m_eventReactor(std::make_unique<ZelLMgrEventReactor>()),
      m_editorReactor(std::make_unique<ZelLMgrEditorReactor>(*this)) {
    if (XoEditor* const editor = xoedEditor()) {
        editor->addReactor(m_eventReactor.get());
        editor->addReactor(m_editorReactor.get());
    }
    for (XoDbDatabase* const database : xodbLivingDatabases())
        addDatabase(database);
}

ZelLMgrServices::~ZelLMgrServices() {
    // Cleared here, so instance() returns null after the object is gone.
    service = nullptr;
    wasDestroyed = true;
}

void ZelLMgrServices::addDatabase(XoDbDatabase* database) {
    // A known database keeps its data, so adding it twice changes nothing.
    if (database && !m_data.contains(database))
        m_data[database] = std::make_unique<ZelLMgrDatabaseData>(*database);
}

void ZelLMgrServices::removeDatabase(XoDbDatabase* database) {
    m_data.erase(database);
}

ZelLMgrDatabaseData* ZelLMgrServices::dataFor(XoDbDatabase* database) {
    const auto found = m_data.find(database);
    if (found == m_data.end())
        return nullptr;
    found->second->refreshIfNeeded();
    return found->second.get();
}
