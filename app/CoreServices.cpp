/*
 * Creates, hands out and destroys the one set of shared services, whose life is governed by a
 * count of dependencies. zelCreateCoreServices builds them and registers them with the host's
 * linker, and zelReleaseCoreServices deletes them once nothing depends on them. Other code reaches
 * them through zelCoreServices, which can return null and has to be checked each time. After
 * destruction a flag keeps them from being created again.
 */
#include "app/CoreServices.h"

#include "app/Components.h"
#include "app/CoreApp.h"
#include "app/Entry.h"
#include "base/app/EditorServices.h"
#include "host/ed/CommandStack.h"
#include "host/gi/Color.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "ui/cmd/CommandGroupManager.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelCoreServices, XoRxService, nullptr)

namespace {

// Owned by the two functions below; a plain pointer, so nothing deletes it when the library is
// unloaded.
ZelCoreServices* services = nullptr;
bool areServicesDestroyed = false;  // for as long as the library stays loaded

}  // namespace

// --- Creating and destroying the services ---

ErrorStatus zelCreateCoreServices(const wchar_t* appName) {
    if (areServicesDestroyed)
        return ErrorStatus::ServicesGone;
    const XoRxDictionary* dictionary = xorxServiceDictionary();
    XoRxDynamicLinker* linker = xorxDynamicLinker();
    if (!dictionary || !linker)
        return ErrorStatus::Ok;  // a host without services; features that need them do nothing
    if (!dictionary->at(ZelCoreServices::kServiceName)) {
        services = new ZelCoreServices(appName);
        linker->registerService(ZelCoreServices::kServiceName, services);
        // Counts the caller itself. Two calls of zelCreateCoreServices leave two dependencies, so
        // the first release keeps the services alive and the second destroys them.
        services->addDependency();
        if (ZelAppEditorServices* editor = services->editorServices()) {
            linker->registerService(ZelAppEditorServices::kServiceName, editor);
            editor->addDependency();
        }
    } else if (services) {
        services->addDependency();
    }
    return ErrorStatus::Ok;
}

void zelReleaseCoreServices() {
    if (!services)
        return;
    services->removeDependency();
    if (ZelAppEditorServices* editor = services->editorServices())
        editor->removeDependency();
    if (!services->isUnloadable())
        return;
    if (XoRxDynamicLinker* linker = xorxDynamicLinker()) {
        // The names are taken out of the host's dictionary before the delete, so a lookup can't
        // return a deleted service.
        linker->unregisterService(ZelCoreServices::kServiceName);
        linker->unregisterService(ZelAppEditorServices::kServiceName);
    }
    delete services;
    services = nullptr;
}

ZelCoreServices* zelCoreServices() {
    // The flag is needed as well as the pointer: the destructor sets it while `services` still
    // points to the object being destroyed.
    return areServicesDestroyed ? nullptr : services;
}

ZelUiCmdMgr* zelCommandGroupManager() {
    const ZelCoreServices* present = zelCoreServices();
    return present ? present->commandGroupManager() : nullptr;
}

// zelCoreServices still returns null while this runs, because the pointer is assigned only after
// the constructor has returned. Nothing created here can reach the services through it yet.
ZelCoreServices::ZelCoreServices(const wchar_t* appName) : m_appName(appName) {
    m_editorReactor = newEditorReactor();
    m_documentReactor = newDocumentReactor();
    m_longTransactionReactor = newLongTransactionReactor();
    m_annoScaleReactor = newAnnoScaleReactor();
    m_editorServices = newEditorServices();
    m_commandGroupManager = std::make_shared<ZelUiCmdMgr>();
    m_livePreviewReactor = newLivePreviewReactor();
    m_linkerReactor = newLinkerReactor();
    initVoloColorPalette();
    m_documentData = newDocumentDataManager(appName);
    registerDatabaseData(appName);
    m_bundlorManager = std::make_unique<ZelBundlorManager>();
    constexpr int32_t kInspectorPriority = 400, kWarningPriority = 100;
    m_monitors.add(&m_inspectorMonitor, kInspectorPriority, false);
    m_monitors.add(&m_warningMonitor, kWarningPriority, true);
    // ZelRollover gets a pointer into this object, which is why the destructor clears it before
    // anything else.
    ZelRollover::setMonitors(&m_monitors.entries());
}

ZelCoreServices::~ZelCoreServices() {
    ZelRollover::setMonitors(nullptr);
    // The explicit resets fix the order. Left to the language, the members would go in reverse
    // order of declaration.
    m_commandGroupManager.reset();
    m_editorReactor.reset();
    m_linkerReactor.reset();
    m_documentReactor.reset();
    m_longTransactionReactor.reset();
    m_editorServices.reset();
    m_annoScaleReactor.reset();
    m_livePreviewReactor.reset();
    unregisterDatabaseData(m_appName.c_str());
    m_documentData.reset();
    // Set before the bundlor manager goes, so code that runs during its destruction gets null from
    // zelCoreServices instead of a half-destroyed object.
    areServicesDestroyed = true;
    m_bundlorManager.reset();
}

// --- Data of drawings and documents ---

void ZelCoreServices::addPendingDatabase(XoDbDatabase* db) {
    if (db)
        m_pendingDatabases.append(db);
}

void ZelCoreServices::removePendingDatabase(XoDbDatabase* db) {
    m_pendingDatabases.remove(db);
}

ZelDocumentData* ZelCoreServices::documentData(XoApDocument* document) const {
    return document && m_documentData ? findDocumentData(*m_documentData, document) : nullptr;
}

void ZelCoreServices::allDocumentData(XoArray<ZelDocumentData*>& found) const {
    if (m_documentData)
        findAllDocumentData(*m_documentData, found);
}

ZelDatabaseData* ZelCoreServices::databaseData(XoDbDatabase* db) const {
    return findDatabaseData(m_appName.c_str(), db);
}

void ZelCoreServices::databaseDataQuery(XoArray<ZelDatabaseData*>& found) const {
    findAllDatabaseData(m_appName.c_str(), found);
}

bool ZelCoreServices::isRecordedEntity(XoDbObjectId id, XoApDocument* document) const {
    ZelDocumentData* packet = documentData(document);
    // The :: is needed, because inside the class the plain name finds only the member function.
    return packet && ::isRecordedEntity(*packet, id);
}

// --- The host's colours as a palette ---

void ZelCoreServices::initVoloColorPalette() {
    constexpr int kForeground = 7;
    std::array<COLORREF, 256> entries;
    // Entry 0 takes the colour of index 7; the others take their own. The mask keeps the low 24
    // bits, which hold the red, green and blue of a COLORREF: 0xC30000FF becomes 0x0000FF, pure
    // red.
    for (int i = 0; i < 256; ++i)
        entries[static_cast<size_t>(i)] = xoedGetRGB(i == 0 ? kForeground : i) & 0xFFFFFF;
    m_palette.create(entries);
}

void ZelCoreServices::setToVoloColorPalette(CDC& device) {
    // selectPalette returns the palette selected before. If that was already this one, it isn't
    // realized again.
    if (device.selectPalette(&m_palette) != &m_palette)
        device.realizePalette();
}

// --- Held command groups ---

ErrorStatus ZelCoreServices::registerHeldCommandGroups() {
    // The held groups belong to the application object, so the call is passed on to it.
    ZelCoreApp* app = zelCoreApp();
    return app ? app->registerHeldCommandGroups() : ErrorStatus::InvalidInput;
}
