/*
 * Keeps the pairs in a vector in order of insertion, and a hash map from each key to its place
 * there.
 */
#include "host/db/cloning/IdMapping.h"

const XoDbIdPair* XoDbIdMapping::find(XoDbObjectId key) const {
    const auto at = m_places.find(key);
    return at == m_places.end() ? nullptr : &m_pairs[at->second];
}

XoDbObjectId XoDbIdMapping::valueOf(XoDbObjectId key) const {
    const XoDbIdPair* pair = find(key);
    return pair ? pair->value : XoDbObjectId();
}

void XoDbIdMapping::assign(const XoDbIdPair& pair) {
    const auto [at, isNew] = m_places.try_emplace(pair.key, m_pairs.size());
    if (isNew)
        m_pairs.push_back(pair);
    else
        m_pairs[at->second] = pair;
}

void XoDbIdMapping::remove(XoDbObjectId key) {
    const auto at = m_places.find(key);
    if (at == m_places.end())
        return;
    const size_t place = at->second;
    m_places.erase(at);
    m_pairs.erase(m_pairs.begin() + static_cast<ptrdiff_t>(place));
    // The pairs behind the gap have moved down by one. If place 1 of 0, 1 and 2 is removed, the
    // entry with place 2 now gets 1.
    for (auto& entry : m_places)
        entry.second -= entry.second > place;
}

void XoDbIdMapping::clear() {
    m_pairs.clear();
    m_places.clear();
}
