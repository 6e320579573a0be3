// The snapshots that a drawing stores. Each is one record of the dictionary "SnapShots" under a generated key; its name
// is stored inside the record.
#pragma once

#include "layers/storage/RecordCache.h"

// Walks the names of the snapshots. Records whose name cannot be read are passed over.
class ZelLayerDwgSnapshots {
public:
    // With a cache, its drawing and its held records are walked. The cache must outlive this object.
    explicit ZelLayerDwgSnapshots(XoDbDatabase* database, const ZelLayerDwgRecordCache* cache = nullptr)
        : m_directCache(database), m_givenCache(cache) {}
    virtual ~ZelLayerDwgSnapshots() = default;

    void start();
    const wchar_t* next();  // Returns null at the end. The text is valid until the next call.
    const ZelRmCString& currentKey() const { return m_key; }
    // Starts again and stops at the first snapshot of that name, which it returns as stored; null if there is none.
    const wchar_t* find(const ZelRmCString& name, bool ignoreCase);

private:
    const ZelLayerDwgRecordCache& cache() const { return m_givenCache ? *m_givenCache : m_directCache; }
    bool readName(const ZelRmCString& key);

    ZelLayerDwgRecordCache m_directCache;
    const ZelLayerDwgRecordCache* m_givenCache;
    ZelRmCStringArray m_keys;
    size_t m_next = 0;
    ZelRmCString m_name, m_key;
};

// These work on the working database. They compare names with case and return NameNotFound if no snapshot has the name.
extern "C" {
Volo::ErrorStatus getLayerSnapshotNames(XoStringArray& names);
Volo::ErrorStatus restoreLayerSnapshot(const wchar_t* name);
Volo::ErrorStatus deleteLayerSnapshot(const wchar_t* name);
// Replaces an existing snapshot by the present states of all layers.
Volo::ErrorStatus saveLayerSnapshot(const wchar_t* name);
}
