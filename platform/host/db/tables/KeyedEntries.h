// A list of objects with keys, in the order in which they were added. Dictionaries and symbol tables use it.
//
// When an object is erased, its entry stays in the list but is skipped, and the key can be used again. Erasing an
// object therefore doesn't change the list, and undo needs no copy of it.
#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "host/db/ObjectId.h"

class XoDbKeyedEntries {
public:
    struct Entry {
        std::wstring key;
        XoDbObjectId id;  // null if the entry was removed
    };

    XoDbObjectId find(std::wstring_view key) const;  // ignores case and erased objects; null if there is none
    void add(std::wstring_view key, XoDbObjectId id);
    bool remove(XoDbObjectId id);
    bool rename(XoDbObjectId id, std::wstring_view key);
    const std::wstring* keyOf(XoDbObjectId id) const;  // null if there is no entry
    void clear();
    void reserve(size_t count) { m_entries.reserve(count); }

    // Access by index, which remains valid when entries are added. Removed entries and those of erased objects are
    // included: check isLive.
    size_t size() const { return m_entries.size(); }
    const Entry& at(size_t index) const { return m_entries[index]; }
    static bool isLive(const Entry& entry);

private:
    void index(size_t entry);

    std::vector<Entry> m_entries;
    std::unordered_multimap<std::wstring, uint32_t> m_byKey;  // upper case
    std::unordered_map<XoDbObjectId, uint32_t> m_byId;
};
