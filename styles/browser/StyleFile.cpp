/*
 * Lists the styles that one drawing holds in one dictionary, and follows the changes of an open
 * document. Two watchers on the document only set kChanged, which flush() leaves to the base
 * class; the overrides here supply it with keys, items and notifications. A file on disk is read
 * through the database cache, and its names and descriptions are then handed to a data provider. A
 * library file takes its list from such a provider, without asking the cache for the drawing.
 */
#include "styles/browser/StyleFile.h"

#include "host/ap/Document.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "styles/browser/DatabaseCache.h"
#include "styles/browser/Style.h"
#include "ui/styles/StyleHelper.h"

using Volo::ErrorStatus;

// --- Watchers; a reactor leaves its lists when it is destroyed ---

ZelDiImpDbObjectReactor::ZelDiImpDbObjectReactor(ZelDiImpStyleFile& file, const XoDbObject& dictionary) : m_file(file) {
    dictionary.addReactor(this);
}

void ZelDiImpDbObjectReactor::objectClosed(XoDbObjectId) {
    // Nothing is read here, so several edits in a row cost one flag and are dealt with together by
    // the next flush().
    m_file.setFlag(ZelDiImpStyleFile::kChanged);
}

ZelDiImpDatabaseReactor::ZelDiImpDatabaseReactor(ZelDiImpStyleFile& file, XoDbDatabase& db) : m_file(file) {
    db.addReactor(this);
}

void ZelDiImpDatabaseReactor::note(const XoDbObject& object) {
    // Any dictionary of the drawing counts, not just the watched one, so a change can be noticed
    // even if the constructor found no style dictionary to watch. Changes to other objects, such
    // as plain entities, are ignored.
    if (object.isKindOf(m_file.data().styleClass()) || object.isKindOf(XoDbDictionary::desc()))
        m_file.setFlag(ZelDiImpStyleFile::kChanged);
}

void ZelDiImpDatabaseReactor::goodbye(XoDbDatabase* db) {
    db->removeReactor(this);
    m_file.documentClosed();
}

// --- Documents and files on disk ---

ZelDiImpStyleFile::ZelDiImpStyleFile(const IZelDiStyleSourceHost& host, XoApDocument& document)
    : ZelDiImpStyleArrayBase(host.styleData()),
      m_host(host),
      m_path(document.fileName()),
      m_isDocument(true),
      m_documentDatabase(document.database()),
      m_databaseWatcher(std::make_unique<ZelDiImpDatabaseReactor>(*this, *document.database())) {
    // The dictionary is opened just to attach the watcher. If the document has none,
    // m_dictionaryWatcher stays null and the database watcher works alone.
    if (const XoDbOpened<XoDbObject> dictionary(data().dictionaryIn(m_documentDatabase).dictionaryId()); dictionary)
        m_dictionaryWatcher = std::make_unique<ZelDiImpDbObjectReactor>(*this, *dictionary);
}

ZelDiImpStyleFile::ZelDiImpStyleFile(const IZelDiStyleSourceHost& host, ZelRmCString path)
    : ZelDiImpStyleArrayBase(host.styleData()), m_host(host), m_path(std::move(path)), m_isDocument(false) {}

void ZelDiImpStyleFile::documentClosed() {
    // goodbye() of m_databaseWatcher calls this, so that watcher must not be reset here: it would
    // be destroyed while its own method is still running.
    m_documentDatabase = nullptr;
    m_dictionaryWatcher.reset();
}

void ZelDiImpStyleFile::flush() {
    // A file on disk and a closed document have no database from which allKeys() could read, so a
    // pending change is dropped before the base class sees it.
    if (!m_documentDatabase)
        takeFlag(kChanged);
    ZelDiImpStyleArrayBase::flush();
}

void ZelDiImpStyleFile::loadAll() {
    // The choice depends on m_isDocument and not on the pointer, because m_documentDatabase is
    // also null after the document was closed. Testing the pointer would make a closed document
    // read its drawing from disk.
    const ZelDict dictionary =
        data().dictionaryIn(m_isDocument ? m_documentDatabase : ZelDiImpDatabaseCache::instance().getDatabase(m_path));
    // Without the dictionary the list stays empty, and neither the provider nor the listeners are
    // called.
    if (!dictionary.exists())
        return;
    for (const Key& key : keysIn(dictionary))
        appendItem(createItem(key));
    describeToProvider();
    notifyLoaded();
}

void ZelDiImpStyleFile::describeToProvider() {
    constexpr bool kCreate = true;
    IZelDiStyleLibraryManager* const libraries = ZelStyleHelper::theHelper().styleLibraryManager();
    // Asks for a provider to be created if there is none. ZelDiImpStyleSource::createFileForPath()
    // looks with the same path and context key but without creating, so the two keys must stay
    // alike.
    ZelDictionaryDataProvider* const provider =
        libraries ? libraries->dataProvider(m_path.c_str(), m_host.contextKey().c_str(), kCreate) : nullptr;
    if (!provider || loadedItems().empty())
        return;
    XoArray<ZelDictionaryDataItem> described;
    for (const auto& style : loadedItems()) {
        XoString description;
        style->getDescription(description);  // stays empty if the style cannot be read
        described.append(ZelDictionaryDataItem{style->name(), description.c_str()});
    }
    provider->setItems(described);
}

std::vector<ZelDiImpStyleFile::Key> ZelDiImpStyleFile::keysIn(const ZelDict& dictionary) const {
    ZelStrObjIdList entries;
    dictionary.fill(entries);
    std::vector<Key> keys;
    // loadAll() and allKeys() both pass through this filter. If only one did, a style that the
    // host refuses would be in one list and missing from the other.
    for (int i = 0; i < entries.length(); ++i)
        if (m_host.validateStyle(entries.idAt(i), entries.nameAt(i).c_str()) == ErrorStatus::Ok)
            keys.emplace_back(entries.idAt(i), entries.nameAt(i));
    return keys;
}

std::vector<ZelDiImpStyleFile::Key> ZelDiImpStyleFile::allKeys() const {
    return keysIn(data().dictionaryIn(m_documentDatabase));
}

std::unique_ptr<ZelDiStyle> ZelDiImpStyleFile::createItem(const Key& key) {
    return std::make_unique<ZelDiStyle>(std::make_unique<ZelDiImpStyle>(data(), m_path, key.second.c_str(), key.first));
}

ZelDiImpStyleFile::Key ZelDiImpStyleFile::keyOf(const ZelDiStyle& style) const {
    // Must give the same pair from which createItem() made the style. As the name is part of the
    // key, a renamed style has a new key although its id is the same.
    return {style.styleId(), style.name()};
}

void ZelDiImpStyleFile::notifyLoaded() {
    m_listeners.notify([](ZelDiStyleFileReactor& listener) { listener.stylesLoaded(); });
}

void ZelDiImpStyleFile::notifyItemsChanged(const XoArray<ZelDiStyle*>& added, const XoArray<ZelDiStyle*>& removed) {
    m_listeners.notify([&](ZelDiStyleFileReactor& listener) { listener.stylesChanged(added, removed); });
}

// --- Library files ---

ZelDiImpStyleDictionaryData::ZelDiImpStyleDictionaryData(const IZelDiStyleSourceHost& host, ZelRmCString path,
                                                         ZelDictionaryDataProvider& provider)
    : ZelDiImpStyleFile(host, std::move(path)), m_provider(provider) {}

XoDbDatabase* ZelDiImpStyleDictionaryData::database() const {
    return ZelDiImpDatabaseCache::instance().getDatabase(fullPath());
}

void ZelDiImpStyleDictionaryData::loadAll() {
    const bool isProviderAlive = ZelStyleHelper::theHelper().styleLibraryManager() != nullptr;
    XoArray<ZelDictionaryDataItem> listed;
    // m_provider is a reference obtained from the library manager, so the manager is checked first
    // and the || keeps the provider untouched once it is gone. On failure the list stays empty and
    // no listener is called.
    if (!isProviderAlive || m_provider.getItems(listed) != ErrorStatus::Ok)
        return;
    // A listed item has a name and a description but no object id, so it can't go through
    // createItem(), whose key needs one.
    for (const ZelDictionaryDataItem& item : listed)
        appendItem(std::make_unique<ZelDiStyle>(std::make_unique<ZelDiImpStyleData>(data(), fullPath(), item)));
    notifyLoaded();
}
