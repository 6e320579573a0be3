/*
 * Creates, finds and destroys the packets that applications keep per document. Each manager owns
 * the packets of one class and finds them by comparing document pointers. The managers sit in a
 * host dictionary under their application's name; the file-wide `registry` wraps it, comes into
 * being with the first registration and goes with the last manager. Registering a manager gives
 * packets to the open documents, and unregistering it destroys them.
 */
#include "app/documents/DocumentData.h"

#include "host/ap/DocumentManager.h"
#include "host/rx/Dictionary.h"
#include "host/rx/LibraryRange.h"
#include "host/rx/Service.h"
#include "host/rx/SystemRegistry.h"
#include "system/process/Output.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelDocumentData, XoRxObject, xorxMake<ZelDocumentData>)
ZEL_CORE_CLASS_BODY(ZelDocumentDataMgr, XoRxObject, nullptr)
ZEL_CORE_CLASS_BODY(ZelDocumentDataMgrDictionary, XoRxObject, nullptr)

void ZelDocumentData::init() {
    if (!m_document)
        xorx_abort(L"ZelDocumentData::init() NULL document!");
}

// --- The packets of one class ---

ZelDocumentDataMgr::ZelDocumentDataMgr(XoRxClass* packetClass) : m_packetClass(packetClass) {
    const XoApDocManager* documents = xoapDocManager();
    if (!documents)
        return;
    // In a constructor the call to createPacket() reaches this class's version, not an override in
    // a derived class.
    for (XoApDocument* document : documents->documents())
        if (document->database())
            createPacket(document);
}

ZelDocumentDataMgr::~ZelDocumentDataMgr() {
    // Destroys the newest packet first. The vector's own destructor wouldn't guarantee an order.
    while (!m_packets.empty())
        m_packets.pop_back();
}

ZelDocumentData* ZelDocumentDataMgr::find(const XoApDocument* document) const {
    const auto found = std::ranges::find(m_packets, document, &ZelDocumentData::m_document);
    return found == m_packets.end() ? nullptr : found->get();
}

void ZelDocumentDataMgr::getAll(XoArray<ZelDocumentData*>& packets) const {
    packets.clear();
    for (const auto& packet : m_packets)
        packets.append(packet.get());
}

void ZelDocumentDataMgr::createPacket(XoApDocument* document) {
    if (!document || find(document))
        return;
    // Owns the object until it is known to be a packet and init() has returned, so a wrong type or
    // an exception doesn't leak it.
    std::unique_ptr<XoRxObject> made(m_packetClass->create());
    auto* packet = xoCast<ZelDocumentData>(made.get());
    if (!packet) {
        xoutPrint(made ? L"\nERROR: ZelDocumentData not of correct type!"
                       : L"\nERROR: Could not create ZelDocumentData packet!");
        return;
    }
    packet->m_document = document;
    // Needs the document set above. The packet isn't in the list yet, so find() doesn't return it
    // during its own init().
    packet->init();
    made.release();
    m_packets.emplace_back(packet);
}

void ZelDocumentDataMgr::deletePacket(const XoApDocument* document) {
    const auto found = std::ranges::find(m_packets, document, &ZelDocumentData::m_document);
    if (found == m_packets.end())
        return;
    const std::unique_ptr<ZelDocumentData> packet =
        std::move(*found);  // destroyed only after it can't be found any more
    m_packets.erase(found);
}

// --- The managers of all applications ---

namespace {

std::unique_ptr<ZelDocumentDataMgrDictionary> registry;  // null if there are no managers

// Drops the managers whose packet class lies in the given library, as they would be left with a
// pointer to a class that goes away with it.
const XoRxLeftoverCheck kForgetsManagers(nullptr, [](const XoRxLibraryRange& library) {
    ZelDocumentDataMgrDictionary::removeThoseOf(library);
    return size_t{0};
});

}  // namespace

ErrorStatus ZelDocumentDataMgrDictionary::registerManager(const wchar_t* appName, XoRxClass* packetClass) {
    if (!packetClass)
        xorx_abort(L"ZelDocumentDataMgrDictionary: packetClassType == NULL");
    if (!registry) {
        const XoRxDictionary* services = xorxServiceDictionary();
        const auto* kernel = services ? xoCast<XoRxKernelServices>(services->at(L"KernelServices")) : nullptr;
        if (!kernel)
            return ErrorStatus::ServiceNotRegistered;
        registry = std::make_unique<ZelDocumentDataMgrDictionary>();
        registry->m_managers.reset(kernel->newDictionary(ZelDocumentDataMgr::desc()));
        // The system registry gets a bare pointer to the dictionary; unregisterManager() has to
        // withdraw it before the dictionary is destroyed.
        xorxSystemRegistry()->put(kRegistryKey, registry->m_managers.get());
    }
    // Checked before a manager is constructed, since the constructor already creates packets.
    if (registry->m_managers->at(appName))
        return ErrorStatus::InvalidInput;
    return registry->m_managers->put(appName, new ZelDocumentDataMgr(packetClass));
}

ErrorStatus ZelDocumentDataMgrDictionary::unregisterManager(const wchar_t* appName) {
    if (!registry)
        return ErrorStatus::InvalidInput;
    delete registry->m_managers->remove(appName);
    if (registry->m_managers->size() == 0) {
        // The entry goes first, so the system registry never points to a destroyed dictionary.
        xorxSystemRegistry()->remove(kRegistryKey);
        registry.reset();
    }
    return ErrorStatus::Ok;
}

void ZelDocumentDataMgrDictionary::removeThoseOf(const XoRxLibraryRange& library) {
    // Works on a copy of the entries: unregisterManager() changes the dictionary and, with the
    // last manager, destroys it along with `registry`.
    const auto entries = registry ? registry->m_managers->entries() : std::vector<XoRxDictionary::Entry>();
    for (const XoRxDictionary::Entry& entry : entries)
        if (library.owns(static_cast<ZelDocumentDataMgr*>(entry.object)->packetClass()))
            unregisterManager(entry.key.c_str());
}

ZelDocumentDataMgr* ZelDocumentDataMgrDictionary::find(const wchar_t* appName) {
    return registry ? xoCast<ZelDocumentDataMgr>(registry->m_managers->at(appName)) : nullptr;
}

void ZelDocumentDataMgrDictionary::allManagers(XoArray<ZelDocumentDataMgr*>& managers) {
    if (!registry)
        return;
    for (const XoRxDictionary::Entry& entry : registry->m_managers->entries())
        managers.append(static_cast<ZelDocumentDataMgr*>(entry.object));
}
