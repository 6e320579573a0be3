/*
 * Keeps names in two maps: m_values from the exact spelling to its number, and m_index from the
 * upper-case form to a stored spelling. Lookups and removals go through the index first, so a
 * change to one map needs the matching change to the other. m_cursor marks the name that getNext
 * returns next.
 */
#include "util/text/StringIntMap.h"

XO_SERIAL_BODY(ZelStringIntMap, CObject, 1)

void ZelStringIntMap::store(const ZelRmCString& name, int32_t value) {
    m_values.setAt(name, value);
    m_index.setAt(xoUpper(name), name);
}

bool ZelStringIntMap::isSet(const ZelRmCString& name) const {
    const ZelRmCString* const stored = m_index.find(xoUpper(name));
    const int32_t* const value = stored ? m_values.find(*stored) : nullptr;
    return value && *value != 0;
}

void ZelStringIntMap::remove(const ZelRmCString& name) {
    const ZelRmCString upperCase = xoUpper(name);
    const ZelRmCString* const stored = m_index.find(upperCase);
    if (!stored)
        return;
    if (m_cursor != kNoPosition) {  // an iteration at this name continues with the next one
        POSITION behind = m_cursor;
        if (m_values.next(behind).first == *stored)
            m_cursor = behind;
    }
    // The value goes first, because `stored` belongs to the index entry that the next line
    // removes.
    m_values.removeKey(*stored);
    m_index.removeKey(upperCase);
}

void ZelStringIntMap::removeAll() {
    m_values.removeAll();
    m_index.removeAll();
    // A position in the emptied map would no longer be valid.
    m_cursor = kNoPosition;
}

bool ZelStringIntMap::getNext(ZelRmCString& name) {
    if (m_cursor == kNoPosition)
        return false;
    name = m_values.next(m_cursor).first;
    return true;
}

// The cursor is stored as 32 bits. Only its two special values are still valid when read back.
void ZelStringIntMap::Serialize(CArchive& archive) {
    xoSerialize(archive, m_values);
    if (archive.isStoring()) {
        archive << static_cast<int32_t>(m_cursor);
    } else {
        int32_t cursor = 0;
        archive >> cursor;
        m_cursor = cursor == kBeforeStart ? m_values.startPosition() : kNoPosition;
    }
    // The index isn't in the archive, so it is rebuilt from the names.
    m_index.removeAll();
    for (const auto& [name, value] : m_values)
        m_index.setAt(xoUpper(name), name);
}
