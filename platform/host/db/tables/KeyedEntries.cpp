/*
 * Keeps entries in a vector and finds them through two hash maps, one from upper-case keys and one
 * from ids, which both hold positions in the vector. A removed entry loses its id and its places
 * in the maps but stays in the vector, so the positions of the others remain right.
 */
#include "host/db/tables/KeyedEntries.h"

#include <algorithm>

#include "system/text/Text.h"

bool XoDbKeyedEntries::isLive(const Entry& entry) {
    return !entry.id.isNull() && !entry.id.isErased();
}

// Two live entries can have one key if undo restored an object whose key was used again meanwhile. The earlier entry,
// that of the restored object, counts then.
XoDbObjectId XoDbKeyedEntries::find(std::wstring_view key) const {
    const auto [first, last] = m_byKey.equal_range(xoUpper(key));
    // The map promises no useful order among equal keys, so the lowest position is sought: if live
    // entries 2 and 5 share a key, 2 wins.
    uint32_t earliest = UINT32_MAX;
    for (auto at = first; at != last; ++at)
        if (isLive(m_entries[at->second]))
            earliest = std::min(earliest, at->second);
    return earliest == UINT32_MAX ? XoDbObjectId() : m_entries[earliest].id;
}

void XoDbKeyedEntries::index(size_t entry) {
    m_byKey.emplace(xoUpper(m_entries[entry].key), static_cast<uint32_t>(entry));
    m_byId[m_entries[entry].id] = static_cast<uint32_t>(entry);
}

void XoDbKeyedEntries::add(std::wstring_view key, XoDbObjectId id) {
    // This keeps an id to one entry. Adding it again moves it to the end.
    remove(id);
    m_entries.push_back({std::wstring(key), id});
    index(m_entries.size() - 1);
}

bool XoDbKeyedEntries::remove(XoDbObjectId id) {
    const auto at = m_byId.find(id);
    if (at == m_byId.end())
        return false;
    const uint32_t entry = at->second;
    const auto [first, last] = m_byKey.equal_range(xoUpper(m_entries[entry].key));
    // Erased objects can still be listed under the same key, so only the pair with this position
    // may go.
    for (auto key = first; key != last; ++key)
        if (key->second == entry) {
            m_byKey.erase(key);
            break;
        }
    m_byId.erase(at);
    m_entries[entry].id = {};
    return true;
}

bool XoDbKeyedEntries::rename(XoDbObjectId id, std::wstring_view key) {
    const auto at = m_byId.find(id);
    if (at == m_byId.end())
        return false;
    const uint32_t entry = at->second;
    remove(id);
    m_entries[entry] = {std::wstring(key), id};  // keeps its position
    index(entry);
    return true;
}

const std::wstring* XoDbKeyedEntries::keyOf(XoDbObjectId id) const {
    // An erased object still has its key here. Adding entries can move the strings, so the pointer
    // must not be kept.
    const auto at = m_byId.find(id);
    return at == m_byId.end() ? nullptr : &m_entries[at->second].key;
}

void XoDbKeyedEntries::clear() {
    m_entries.clear();
    m_byKey.clear();
    m_byId.clear();
}
