/*
 * Walks the snapshot records of a drawing and offers the exported functions that list, restore,
 * delete and save them by name. start collects the keys, next reads one name after another, and
 * find combines both. After a hit, currentKey names the record, which callers need because the
 * name is not the key.
 */
#include "layers/snapshots/DwgSnapshots.h"

#include "host/db/Database.h"
#include "layers/snapshots/SnapShot.h"
#include "layers/standards/StandardsList.h"
#include "layers/states/ShadowLayerTable.h"
#include "layers/storage/Archives.h"

using Volo::ErrorStatus;
using Cache = ZelLayerDwgRecordCache;

namespace {

// Returns the key of the working database's snapshot, or an empty text.
ZelRmCString keyOf(const ZelRmCString& name) {
    ZelLayerDwgSnapshots snapshots(xodbWorkingDatabase());
    return !name.isEmpty() && snapshots.find(name, false) ? snapshots.currentKey() : ZelRmCString();
}

}  // namespace

void ZelLayerDwgSnapshots::start() {
    m_keys = cache().entryNames(Cache::kSnapshotsDictionary);
    m_next = 0;
}

bool ZelLayerDwgSnapshots::readName(const ZelRmCString& key) {
    const auto record = cache().openBinaryRecord(Cache::kSnapshotsDictionary, key);
    if (!record)
        return false;
    // SnapShot::Serialize stores the name first, so it can be read without the layer states behind
    // it.
    try {
        *Zel::LoadingArchive(record->bytes()) >> m_name;
        return true;
    } catch (const CArchiveException&) {
        return false;
    }
}

const wchar_t* ZelLayerDwgSnapshots::next() {
    while (m_next < m_keys.size()) {
        // The position moves on before the record is read, so a record without a readable name is
        // not tried again. With two keys of which the second is unreadable, the second call skips
        // it, clears m_key and returns null.
        m_key = m_keys[m_next++];
        if (readName(m_key))
            return m_name.c_str();
    }
    m_key.clear();
    return nullptr;
}

const wchar_t* ZelLayerDwgSnapshots::find(const ZelRmCString& name, bool ignoreCase) {
    start();
    while (next())
        if (ignoreCase ? m_name.equalsNoCase(name) : m_name == name)
            return m_name.c_str();
    return nullptr;
}

ErrorStatus getLayerSnapshotNames(XoStringArray& names) {
    names.clear();
    ZelLayerDwgSnapshots snapshots(xodbWorkingDatabase());
    snapshots.start();
    while (const wchar_t* const name = snapshots.next())
        names.append(name);
    return ErrorStatus::Ok;
}

ErrorStatus restoreLayerSnapshot(const wchar_t* name) {
    SnapShot snapshot;
    // loadByName ignores case, so keyOf has to refuse a name that differs in case first.
    if (keyOf(name).isEmpty() || !snapshot.loadByName(name))
        return ErrorStatus::NameNotFound;
    return snapshot.restore();
}

ErrorStatus deleteLayerSnapshot(const wchar_t* name) {
    const ZelRmCString key = keyOf(name);
    if (key.isEmpty())
        return ErrorStatus::NameNotFound;
    return Cache(xodbWorkingDatabase()).removeRecord(Cache::kSnapshotsDictionary, key);
}

ErrorStatus saveLayerSnapshot(const wchar_t* name) {
    XoDbDatabase* const database = xodbWorkingDatabase();
    // Only a name that is already stored passes, so this function adds no new snapshot.
    if (!database || keyOf(name).isEmpty())
        return ErrorStatus::NameNotFound;
    const XoZelUkLayerStandardsList standards(database);
    ZelLayerShadowLayerTable layers(*database, &standards);
    layers.capture();
    SnapShot snapshot(database);
    snapshot.setName(name);
    for (ZelLayerShadowLayerTable::Iterator entries(&layers); const CLayerInfo* const entry = entries.next();)
        snapshot.addState(*entry);
    // Nobody is asked, and save reuses the key of the stored record.
    return snapshot.save(false);
}
