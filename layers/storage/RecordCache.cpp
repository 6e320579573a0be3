/*
 * Stores named records in dictionaries of the drawing. Direct writes and `flush` both end in
 * `replaceStored`, which opens the dictionary through a direct cache of its own, so a deferring
 * cache also gets its missing dictionaries made once it is flushed. Reads ask `findHeld` first and
 * go to the drawing only if it has nothing. The held map is the only state that changes after
 * construction, and changes that were not flushed are lost with the cache.
 */
#include "layers/storage/RecordCache.h"

#include "base/data/Dictionaries.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Xrecord.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// An element whose type is not listed is dropped from a held chain without an error, for example
// one of type 40. A direct cache hands the chain to the xrecord without this filter.
constexpr int kCopiedTypes[] = {
    102,  1000, 1001, 1002, 1003, 1004, 5005,              // Texts
    1040, 1041, 1042, 5001, 5004, 5008,                    // Reals
    330,  1010, 1011, 1012, 1013, 5002, 5006, 5007, 5009,  // Points and names
    1070, 5003, 1071, 5010,                                // Integers
    5000, 5014, 5016, 5017, 5018, 5019, 5020, 5021,        // Types without a value
};

XoDbDatabase* currentDocumentsDatabase() {
    const XoApDocument* const document = xoapCurrentDocument();
    return document ? document->database() : nullptr;
}

// If the dictionary does not open, the id stays null. That lets lookups be nested without a test
// at each level.
XoDbObjectId entryOf(XoDbObjectId dictionaryId, const ZelRmCString& key) {
    XoDbObjectId id;
    if (const XoDbOpened<XoDbDictionary> dictionary(dictionaryId); dictionary)
        dictionary->find(key.c_str(), id);
    return id;
}

XoDbObjectId addDictionary(XoDbObjectId parentId, const ZelRmCString& key, bool isHardOwner) {
    auto dictionary = std::make_unique<XoDbDictionary>();
    dictionary->setHardOwner(isHardOwner);
    XoDbObjectId id;
    const XoDbOpened<XoDbDictionary> parent(parentId, OpenMode::ForWrite);
    // Once the parent has accepted the dictionary, the unique pointer must let go of it, and the
    // object is only closed. If the parent does not open or refuses it, the unique pointer deletes
    // it.
    if (parent && parent->add(key.c_str(), dictionary.get(), id) == ErrorStatus::Ok)
        dictionary.release()->close();
    return id;
}

// The root is made outside undo: reading must neither mark the drawing as changed nor end redo, and redo must not
// restore an old root beside one that a read has made since.
XoDbObjectId findOrMakeRoot(XoDbDatabase& database, OpenMode mode) {
    const XoDbObjectId id = Zel::namedDictionaryId(ZelLayerDwgRecordCache::kRootDictionary, &database);
    if (!id.isNull())
        return id;
    // The lock comes before the undo guard, and locals are destroyed in reverse order, so the
    // guard ends while the lock object still exists.
    ZelDocLockWrite access(&database);
    access.lock(true);
    const Zel::Unrecorded unrecorded(&database);
    // The first access decides the ownership: a root made by a read is a hard owner, one made by a
    // write is not.
    return addDictionary(database.rootDictionaryId(), ZelLayerDwgRecordCache::kRootDictionary,
                         mode == OpenMode::ForRead);
}

ErrorStatus removeEntry(XoDbDictionary& dictionary, const ZelRmCString& entry) {
    XoDbObjectId id;
    // A missing entry counts as success, so removing twice is harmless and a first write needs no
    // special case.
    if (dictionary.find(entry.c_str(), id) != ErrorStatus::Ok)
        return ErrorStatus::Ok;
    if (const XoDbOpened<XoDbObject> record(id, OpenMode::ForWrite); record && record->erase() == ErrorStatus::Ok)
        return ErrorStatus::Ok;
    // Reached if the record cannot be opened for write or refuses to be erased. Then only its
    // entry is taken out of the dictionary.
    return dictionary.remove(id);
}

// Puts the record in the place of the stored one. A null record only removes that.
ErrorStatus replaceStored(XoDbDatabase* database, const ZelRmCString& dictionaryName, const ZelRmCString& entry,
                          std::unique_ptr<XoDbObject> record) {
    if (!database)
        return ErrorStatus::NoDatabase;
    ZelDocLockWrite access(database);
    access.lock(true);  // The lock reports its own failure.
    // The temporary cache is direct whatever the caller is, so this makes the missing
    // dictionaries, even for a removal.
    const auto dictionary = ZelLayerDwgRecordCache(database).openDictionary(dictionaryName, OpenMode::ForWrite);
    if (!dictionary)
        return ErrorStatus::NoDictionary;
    // The old record has to go first, because the new one is added under the same name.
    ErrorStatus status = removeEntry(*dictionary, entry);
    if (status != ErrorStatus::Ok || !record)
        return status;
    XoDbObjectId id;
    status = dictionary->add(entry.c_str(), record.get(), id);
    if (status == ErrorStatus::Ok)
        record.release()->close();
    return status;
}

std::unique_ptr<XoDbXrecord> newXrecord(const resbuf* chain) {
    auto record = std::make_unique<XoDbXrecord>();
    record->setChain(chain);
    return record;
}

std::unique_ptr<XoZelBinRecord> newBinaryRecord(std::vector<uint8_t> bytes) {
    auto record = std::make_unique<XoZelBinRecord>();
    record->setBytes(std::move(bytes));
    return record;
}

// A head is made even if the source is null or nothing in it is copied. A held record with a chain
// thus stays distinct from one of bytes, whose chain is null.
XoResbufPtr clonedChain(const resbuf* source) {
    XoResbufPtr head(xoutNewRb(XoRb::None));
    ZelLayerDwgRecordCache::cloneChain(*head, source);
    return head;
}

}  // namespace

// The mode is settled here, against the document that is current now. Switching documents later
// does not change it, although a null database then means that of the new document.
ZelLayerDwgRecordCache::ZelLayerDwgRecordCache(XoDbDatabase* database, uint32_t flags)
    : m_database(database),
      m_isDeferring((flags & kDeferring) && (!database || database == currentDocumentsDatabase())) {}

XoDbDatabase* ZelLayerDwgRecordCache::database() const {
    return m_database ? m_database : currentDocumentsDatabase();
}

ZelObjExPtr<XoDbDictionary> ZelLayerDwgRecordCache::openDictionary(const ZelRmCString& dictionary,
                                                                   OpenMode mode) const {
    XoDbDatabase* const drawing = database();
    if (!drawing)
        return {};
    // A deferring cache only looks the root up, because making it would change the drawing before
    // the flush.
    const XoDbObjectId root =
        m_isDeferring ? Zel::namedDictionaryId(kRootDictionary, drawing) : findOrMakeRoot(*drawing, mode);
    XoDbObjectId id = entryOf(root, dictionary);
    if (id.isNull() && mode == OpenMode::ForWrite && !m_isDeferring) {
        ZelDocLockWrite access(drawing);
        access.lock(true);
        id = addDictionary(root, dictionary, true);
    }
    // The id is still null here if the dictionary is missing and the cache is deferring or the
    // mode is for reading, so callers must test the result.
    return {id, mode};
}

void ZelLayerDwgRecordCache::closeRecord(XoDbObject* record) {
    // The temporary pointer takes the record over and closes it when it is destroyed at the end of
    // the statement.
    ZelObjExPtr<XoDbObject>().attach(record);
}

// Works without a cache, so it does not see held changes.
XoDbObjectId ZelLayerDwgRecordCache::storedRecordId(XoDbDatabase* database, const ZelRmCString& dictionary,
                                                    const ZelRmCString& entry) {
    return entryOf(entryOf(Zel::namedDictionaryId(kRootDictionary, database), dictionary), entry);
}

// Unlike `storedRecordId`, this goes through `openDictionary`, so in a direct cache a mere lookup
// can make the root.
XoDbObjectId ZelLayerDwgRecordCache::findStored(const ZelRmCString& dictionary, const ZelRmCString& entry) const {
    XoDbObjectId id;
    if (const auto opened = openDictionary(dictionary, OpenMode::ForRead))
        opened->find(entry.c_str(), id);
    return id;
}

// Also returns records marked as removed, so callers that care must check the flag. The pointer
// leads into the map: later insertions keep it valid, but `reset` or a flush that writes the entry
// ends it.
const ZelLayerDwgRecordCache::HeldRecord* ZelLayerDwgRecordCache::findHeld(const ZelRmCString& dictionary,
                                                                           const ZelRmCString& entry) const {
    const auto found = m_held.find({dictionary, entry});
    return found == m_held.end() ? nullptr : &found->second;
}

ErrorStatus ZelLayerDwgRecordCache::setResbufRecord(const ZelRmCString& dictionary, const ZelRmCString& entry,
                                                    const resbuf* chain) {
    if (!m_isDeferring)
        return replaceStored(database(), dictionary, entry, newXrecord(chain));
    // The whole held record is replaced, which also clears an earlier removal mark and earlier
    // bytes. The chain is cloned, so the caller keeps its own.
    m_held[{dictionary, entry}] = {.chain = clonedChain(chain)};
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayerDwgRecordCache::setBinaryRecord(const ZelRmCString& dictionary, const ZelRmCString& entry,
                                                    std::vector<uint8_t> bytes) {
    if (!m_isDeferring)
        return replaceStored(database(), dictionary, entry, newBinaryRecord(std::move(bytes)));
    m_held[{dictionary, entry}] = {.bytes = std::move(bytes)};
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayerDwgRecordCache::removeRecord(const ZelRmCString& dictionary, const ZelRmCString& entry) {
    if (!m_isDeferring)
        return replaceStored(database(), dictionary, entry, nullptr);
    if (findHeld(dictionary, entry)) {
        // Only the mark is set. The content stays, so that the getters can still return it.
        m_held[{dictionary, entry}].isRemoved = true;
    } else if (!findStored(dictionary, entry).isNull()) {
        // The kind of the stored record is not known, so both getters are tried, and the one for
        // the other kind gives null. This must happen before the entry goes into the map, because
        // the getters would then find the held record instead of the stored one.
        HeldRecord removed{.chain = getResbufRecord(dictionary, entry), .isRemoved = true};
        if (const auto stored = openBinaryRecord(dictionary, entry))
            removed.bytes = stored->bytes();
        m_held[{dictionary, entry}] = std::move(removed);
    }
    return ErrorStatus::Ok;
}

XoResbufPtr ZelLayerDwgRecordCache::getResbufRecord(const ZelRmCString& dictionary, const ZelRmCString& entry) const {
    // A held record decides alone. If it holds bytes the result is null, even if the drawing still
    // has an xrecord under that name.
    if (const HeldRecord* const held = findHeld(dictionary, entry))
        return held->chain ? clonedChain(held->chain.get()) : nullptr;
    const XoDbOpened<XoDbXrecord> stored(findStored(dictionary, entry));
    return XoResbufPtr(stored ? stored->chain() : nullptr);
}

ZelObjExPtr<XoZelBinRecord> ZelLayerDwgRecordCache::openBinaryRecord(const ZelRmCString& dictionary,
                                                                     const ZelRmCString& entry) const {
    const HeldRecord* const held = findHeld(dictionary, entry);
    if (!held)
        return {findStored(dictionary, entry), OpenMode::ForRead};
    ZelObjExPtr<XoZelBinRecord> record;
    // The record is a new object with a copy of the held bytes, so changing it does not change
    // what the flush writes.
    if (!held->chain)
        record.attach(newBinaryRecord(held->bytes).release());
    return record;
}

ZelRmCStringArray ZelLayerDwgRecordCache::entryNames(const ZelRmCString& dictionary) const {
    ZelRmCStringArray names;
    for (const auto& [key, record] : m_held)
        if (key.first == dictionary && !record.isRemoved)
            names.append(key.second);
    if (const auto stored = openDictionary(dictionary, OpenMode::ForRead))
        for (const std::unique_ptr<XoDbDictionaryIterator> entry(stored->newIterator()); !entry->done(); entry->next())
            if (!findHeld(dictionary, entry->name()))
                names.append(entry->name());
    return names;
}

ErrorStatus ZelLayerDwgRecordCache::writeHeld(const Key& key, const HeldRecord& record) const {
    // The mark is tested first because a removed record still carries its chain or bytes.
    if (record.isRemoved)
        return replaceStored(database(), key.first, key.second, nullptr);
    if (record.chain)
        return replaceStored(database(), key.first, key.second, newXrecord(record.chain.get()));
    if (!record.bytes.empty())
        return replaceStored(database(), key.first, key.second, newBinaryRecord(record.bytes));
    return ErrorStatus::Ok;
}

ErrorStatus ZelLayerDwgRecordCache::flush() {
    ErrorStatus firstFailure = ErrorStatus::Ok;
    for (auto held = m_held.begin(); held != m_held.end();) {
        const ErrorStatus status = writeHeld(held->first, held->second);
        // A failure does not stop the loop: the record stays in the map for another flush, and the
        // next one is tried.
        held = status == ErrorStatus::Ok ? m_held.erase(held) : std::next(held);
        // Assigning Ok over Ok changes nothing, so the first other status sticks. Ok,
        // NoDictionary, NoDatabase gives NoDictionary.
        if (firstFailure == ErrorStatus::Ok)
            firstFailure = status;
    }
    return firstFailure;
}

XoResbufPtr ZelLayerDwgRecordCache::cloneResbuf(const resbuf& element) {
    if (std::ranges::find(kCopiedTypes, element.type) == std::end(kCopiedTypes))
        return nullptr;
    XoResbufPtr copy(xoutNewRb(element.type));
    *copy = element;
    // The assignment also copied the link, which would leave the copy tied to the rest of the
    // source chain.
    copy->next = nullptr;
    return copy;
}

void ZelLayerDwgRecordCache::cloneChain(resbuf& head, const resbuf* source) {
    // The old tail of `head` is released first, so `source` must not be part of it. The head
    // itself belongs to the caller and is only overwritten.
    xoutRelRb(head.next);
    head = resbuf();
    resbuf* last = nullptr;
    for (; source; source = source->next) {
        XoResbufPtr copy = cloneResbuf(*source);
        // The first copied element is assigned into `head`, later ones are linked behind it. From
        // types 1000, 40, 1070 the head becomes 1000 with 1070 next.
        if (copy && last)
            last = last->next = copy.release();
        else if (copy)
            last = &(head = *copy);
    }
}
