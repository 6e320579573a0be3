/*
 * Keeps an object of each registered class for each living drawing, and implements the base
 * library's own such class. Registering a class makes its objects for the drawings that exist;
 * later drawings get theirs in databaseConstructed and lose them in databaseToBeDestroyed. The
 * base library's object makes its graph, update controller and display manager on demand. It reads
 * settings from the drawing one section at a time, changes them in memory, and writes them back
 * only in storeSettings.
 */
#include "base/session/DatabaseData.h"

#include "base/app/Application.h"
#include "base/app/Decorators.h"
#include "base/data/Dictionaries.h"
#include "base/display/DisplayManager.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "base/units/DwgSetup.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Xrecord.h"
#include "host/rx/LibraryRange.h"
#include "host/rx/ResultBuffer.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelDatabaseData, XoRxObject, nullptr)
ZEL_CLASS_BODY(ZelDatabaseDataZelBase, ZelDatabaseData, xorxMake<ZelDatabaseDataZelBase>)

namespace {

struct Entry {
    ZelRmCString appName;
    ZelDatabaseDataRegistration registration;
};

// Entries are held by pointer so that a registration keeps its address while the list grows.
// Callers of registration() can therefore keep the result until the class is unregistered.
std::vector<std::unique_ptr<Entry>>& entries() {
    static std::vector<std::unique_ptr<Entry>> all;
    return all;
}

// Unregisters the class of an application that was unloaded.
const bool unregistersAfterUnload = [] {
    Zel::onApplicationUnloaded(
        [](const ZelAppVrk& app) { ZelDatabaseDataRegistry::unregisterClass(app.name().c_str()); });
    // The value is unused; initializing it makes the call above run when the library is loaded.
    return true;
}();

// The same for the class of a library without an application.
const XoRxLeftoverCheck kForgetsClasses(nullptr, [](const XoRxLibraryRange& library) {
    return library.eraseFrom(entries(), [](const auto& entry) { return entry->registration.dataClass(); });
});

// The dictionary "XoZel" contains the dictionary "Settings", which has a record for each section.
constexpr const wchar_t *kProductDictionary = L"XoZel", *kSettings = L"Settings";
// A record holds its settings as pairs of a key and a value with these codes. section() reads them
// by position and doesn't check the codes.
constexpr int16_t kKey = 1, kValue = 3;
const ZelRmCString kLengths = L"Lengths", kUnit = L"Unit";  // the section and key of the settings' unit

// Returns a null id if a dictionary is missing and `make` is false. Only with `make` is the parent
// opened for writing, which adding to it needs.
XoDbObjectId settingsDictionary(XoDbDatabase* db, bool make) {
    const XoDbObjectId product = Zel::namedDictionaryId(kProductDictionary, db, make);
    const XoDbOpened<XoDbDictionary> parent(product, make ? XoDb::OpenMode::ForWrite : XoDb::OpenMode::ForRead);
    XoDbObjectId id;
    if (!parent || parent->find(kSettings, id) == ErrorStatus::Ok || !make)
        return id;
    auto made = std::make_unique<XoDbDictionary>();
    // Once added, the dictionary belongs to the drawing and is only closed here. If adding fails,
    // the unique_ptr still owns and deletes it.
    if (parent->add(kSettings, made.get(), id) == ErrorStatus::Ok)
        made.release()->close();
    return id;
}

}  // namespace

// --- Registered classes ---

ZelDatabaseData* ZelDatabaseDataRegistration::find(const XoDbDatabase* db) const {
    const auto at =
        std::find_if(m_data.begin(), m_data.end(), [&](const auto& data) { return data->m_database == db; });
    return at == m_data.end() ? nullptr : at->get();
}

void ZelDatabaseDataRegistration::findAll(XoArray<ZelDatabaseData*>& out) const {
    for (const auto& data : m_data)
        out.append(data.get());
}

// Does nothing if the drawing has its object already, so repeated events are harmless. The cast
// relies on registerClass having checked the class.
void ZelDatabaseDataRegistration::make(XoDbDatabase* db) {
    if (find(db))
        return;
    auto& data = m_data.emplace_back(static_cast<ZelDatabaseData*>(m_class->create()));
    // The object is in the list and knows its drawing before init() runs, so init() can use
    // database() and find().
    data->m_database = db;
    data->init();
}

void ZelDatabaseDataRegistration::end(const XoDbDatabase* db) {
    const auto at =
        std::find_if(m_data.begin(), m_data.end(), [&](const auto& data) { return data->m_database == db; });
    if (at == m_data.end())
        return;
    const std::unique_ptr<ZelDatabaseData> removed = std::move(*at);  // its destructor can search the list
    // The move has left a null pointer in the list, which find() would dereference. It must be
    // gone before the destructor runs at the end of this function.
    m_data.erase(at);
}

ErrorStatus ZelDatabaseDataRegistry::registerClass(const wchar_t* appName, XoRxClass* dataClass) {
    // The trial object shows whether the class can be created, and is deleted on return. It never
    // gets a drawing or a call of init(), so constructors and destructors must cope with a null
    // database(). A null class gives no trial object and fails the check before it is used.
    const std::unique_ptr<XoRxObject> probe(dataClass ? dataClass->create() : nullptr);
    if (!probe || !dataClass->isDerivedFrom(ZelDatabaseData::desc()))
        return ErrorStatus::InvalidInput;
    if (registration(appName))
        return ErrorStatus::DuplicateKey;
    entries().push_back(std::make_unique<Entry>(Entry{appName, ZelDatabaseDataRegistration(dataClass)}));
    ZelDatabaseDataRegistration& made = entries().back()->registration;
    for (XoDbDatabase* db : xodbLivingDatabases())
        made.make(db);
    return ErrorStatus::Ok;
}

ZelDatabaseDataRegistration* ZelDatabaseDataRegistry::registration(const wchar_t* appName) {
    for (const auto& entry : entries())
        if (entry->appName == appName)
            return &entry->registration;
    return nullptr;
}

ErrorStatus ZelDatabaseDataRegistry::unregisterClass(const wchar_t* appName) {
    const auto at =
        std::find_if(entries().begin(), entries().end(), [&](const auto& entry) { return entry->appName == appName; });
    if (at == entries().end())
        return ErrorStatus::KeyNotFound;
    // The entry leaves the list first and is deleted on return, together with its objects. Their
    // destructors no longer find the registration.
    const std::unique_ptr<Entry> removed = std::move(*at);
    entries().erase(at);
    return ErrorStatus::Ok;
}

void ZelDatabaseDataRegistry::databaseConstructed(XoDbDatabase* db) {
    // An index stays valid if init() registers a further class and the list grows, which an
    // iterator would not.
    for (size_t i = 0; i < entries().size(); ++i)
        entries()[i]->registration.make(db);
}

void ZelDatabaseDataRegistry::databaseToBeDestroyed(XoDbDatabase* db) {
    // Three entries are visited as 2, 1, 0; the test comes before the decrement takes effect, so
    // the unsigned index never goes below 0 inside the loop.
    for (size_t i = entries().size(); i-- > 0;)  // the base library's own data last
        entries()[i]->registration.end(db);
}

// --- The base library's own data ---

ZelDatabaseDataZelBase::ZelDatabaseDataZelBase() = default;
// Defined here because the header only declares the classes of the owned objects. Members are
// destroyed in reverse order: the display manager, then the update controller, then the relation
// graph.
ZelDatabaseDataZelBase::~ZelDatabaseDataZelBase() = default;

ZelRelationGraph& ZelDatabaseDataZelBase::relationGraph() {
    if (!m_relationGraph)
        m_relationGraph = std::make_unique<ZelRelationGraph>(database());
    return *m_relationGraph;
}

ZelUpdateController& ZelDatabaseDataZelBase::updates() {
    if (!m_updates)
        m_updates = std::make_unique<ZelUpdateController>(database());
    return *m_updates;
}

ZelDisplayManager& ZelDatabaseDataZelBase::displayManager() {
    if (!m_displayManager)
        m_displayManager = std::make_unique<ZelDisplayManager>(database());
    return *m_displayManager;
}

bool ZelDatabaseDataZelBase::isLoading() const {
    return inserting || database()->isReading();
}

// Only the outermost pair acts. For two nested pairs m_bulk goes 1, 2, 1, 0: updates pause at the
// first call and resume at the last.
void ZelDatabaseDataZelBase::beginBulk() {
    if (m_bulk++ == 0)
        updates().pause();
}

// A surplus call is ignored, so the count never becomes negative.
void ZelDatabaseDataZelBase::endBulk() {
    if (m_bulk > 0 && --m_bulk == 0)
        updates().resume();
}

ZelDatabaseDataZelBase::Section& ZelDatabaseDataZelBase::section(const ZelRmCString& name) {
    const auto known = m_sections.find(name);
    if (known != m_sections.end())
        return known->second;
    // The section is entered before it is read, so one that the drawing lacks stays known as empty
    // and is not looked for again. The returned reference stays valid, since a map doesn't move
    // its elements.
    Section& section = m_sections[name];
    const XoDbOpened<XoDbDictionary> settings(settingsDictionary(database(), false));
    XoDbObjectId id;
    if (!settings || settings->find(name.c_str(), id) != ErrorStatus::Ok)
        return section;
    const XoDbOpened<XoDbXrecord> record(id);
    // Takes two buffers at a time. The chain A, 1, B, 2 gives A = 1 and B = 2; a last key without
    // a value is dropped.
    for (const resbuf* item = record ? record->peek() : nullptr; item && item->next; item = item->next->next)
        section[item->text] = item->next->text;
    return section;
}

// The result points into the section in memory, so a later setSetting for the same key changes the
// text behind it.
const ZelRmCString* ZelDatabaseDataZelBase::setting(const ZelRmCString& sectionName, const ZelRmCString& key) {
    const Section& values = section(sectionName);
    const auto at = values.find(key);
    return at == values.end() ? nullptr : &at->second;
}

void ZelDatabaseDataZelBase::setSetting(const ZelRmCString& sectionName, const ZelRmCString& key,
                                        const ZelRmCString& value) {
    // section() first loads what the drawing holds. This keeps the other keys, because
    // storeSettings replaces the whole record.
    section(sectionName)[key] = value;
    m_areSettingsChanged = true;
}

int ZelDatabaseDataZelBase::settingsUnit() {
    const ZelRmCString* const stored = setting(kLengths, kUnit);
    // The unit is stored as decimal text; text that doesn't start with a number gives 0.
    return stored ? static_cast<int>(std::wcstol(stored->c_str(), nullptr, 10)) : zelBaseUnitCode(database());
}

void ZelDatabaseDataZelBase::keepSettingsUnit(int unit) {
    // Only the first call counts. If a drawing is converted from unit 2 to 3 and then to 4, the
    // calls pass 2 and 3, and 2 stays, as the stored lengths were never converted.
    if (!setting(kLengths, kUnit))
        setSetting(kLengths, kUnit, xoFormat(L"%d", unit));
}

void ZelDatabaseDataZelBase::storeSettings() {
    if (!m_areSettingsChanged)
        return;
    const Zel::Unrecorded unrecorded(database());
    const XoDbOpened<XoDbDictionary> settings(settingsDictionary(database(), true), XoDb::OpenMode::ForWrite);
    if (!settings)
        return;  // the next time that the drawing is saved, they are stored
    // Cleared only now, so that a failure to open the dictionary leaves the settings marked for
    // the next save.
    m_areSettingsChanged = false;
    for (const auto& [name, values] : m_sections) {
        XoResbufPtr chain;
        // Goes backwards because each pair is put in front of the chain. For the keys A and B, the
        // pair of B is made first and that of A is linked before it, so the record lists them in
        // ascending order.
        for (auto value = values.rbegin(); value != values.rend(); ++value) {
            XoResbufPtr pair(xoutBuildList(kKey, value->first.c_str(), kValue, value->second.c_str(), 0));
            // A pair is two buffers, so the link of the second one is free. It takes over the
            // chain so far.
            pair->next->next = chain.release();
            chain = std::move(pair);
        }
        XoDbObjectId id;
        // Looking up a setting can leave an empty section in memory. Its chain is null, so it gets
        // no new record.
        if (settings->find(name.c_str(), id) == ErrorStatus::Ok) {
            if (const XoDbOpened<XoDbXrecord> record(id, XoDb::OpenMode::ForWrite); record)
                record->setChain(chain.get());
        } else if (chain) {
            auto record = std::make_unique<XoDbXrecord>();
            record->setChain(chain.get());
            if (settings->add(name.c_str(), record.get(), id) == ErrorStatus::Ok)
                record.release()->close();
        }
    }
}

void ZelDatabaseDataZelBase::storeVersion() {
    const XoDbObjectId id = Zel::setupId(database());
    ZelDwgSetupValues values = Zel::setupValues(database());
    version = ZelSystemTools::productVersion();
    // A higher version is kept: 9 stays 9, while 6 becomes 8. Both fields are updated in memory
    // even if the drawing has no set-up.
    KWPDwgVersion = std::max<int16_t>(KWPDwgVersion, kCurrentVersion);
    // If the set-up already has these values, it is not opened for writing.
    if (id.isNull() || (values.version == version && values.versionCode == KWPDwgVersion))
        return;
    values.version = version;
    values.versionCode = KWPDwgVersion;
    const Zel::Unrecorded unrecorded(database());
    if (const XoDbOpened<ZelDbDwgSetup> setup(id, XoDb::OpenMode::ForWrite); setup)
        setup->setValues(values);
}
