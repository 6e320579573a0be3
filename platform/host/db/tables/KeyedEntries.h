// Entries by key, in order of entry: the core of dictionaries and symbol tables.
//
// An entry whose object was erased stays in its place and is passed over, and the same key may be given again. So
// adding and erasing cost nothing beside the object, and undo needs no copy of the list.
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
        XoDbObjectId id;  // null: taken out
    };

    XoDbObjectId find(std::wstring_view key) const;  // a live one, without case; null without one
    void add(std::wstring_view key, XoDbObjectId id);
    bool remove(XoDbObjectId id);
    bool rename(XoDbObjectId id, std::wstring_view key);
    const std::wstring* keyOf(XoDbObjectId id) const;  // null when it is not here
    void clear();
    void reserve(size_t count) { m_entries.reserve(count); }

    // By index, so that a walk survives additions; `at` of an erased or removed entry has an id that is not live.
    size_t size() const { return m_entries.size(); }
    const Entry& at(size_t index) const { return m_entries[index]; }
    static bool isLive(const Entry& entry);

private:
    void index(size_t entry);

    std::vector<Entry> m_entries;
    std::unordered_multimap<std::wstring, uint32_t> m_byKey;  // upper case
    std::unordered_map<XoDbObjectId, uint32_t> m_byId;
};
