/*
 * Keeps the entries in a vector, in the order of their addition, and a map from each key to its
 * index there. Lookups go through the map, so whatever changes the vector must keep the indexes
 * right.
 */
#include "host/rx/Dictionary.h"

XO_HOST_CLASS_BODY(XoRxDictionary, XoRxObject, nullptr, nullptr)

XoRxDictionary::XoRxDictionary(XoRxClass* elementClass, bool ownsEntries)
    : m_elementClass(elementClass), m_ownsEntries(ownsEntries) {}

XoRxDictionary::~XoRxDictionary() {
    if (m_ownsEntries)
        for (const Entry& entry : m_entries)
            delete entry.object;
}

XoRxObject* XoRxDictionary::at(const wchar_t* key) const {
    const auto place = m_places.find(std::wstring_view(key ? key : L""));
    return place == m_places.end() ? nullptr : m_entries[place->second].object;
}

Volo::ErrorStatus XoRxDictionary::put(const wchar_t* key, XoRxObject* object, XoRxObject** old) {
    if (!key || !object)
        return Volo::ErrorStatus::NullObject;
    if (m_elementClass && !object->isKindOf(m_elementClass))
        return Volo::ErrorStatus::WrongClass;
    // For a new key, the size is the index that push_back fills next. A known key keeps its index,
    // so the new object takes over the old one's place.
    const auto [place, isNew] = m_places.try_emplace(key, m_entries.size());
    XoRxObject* replaced = nullptr;
    if (isNew)
        m_entries.push_back({key, object});
    else
        replaced = std::exchange(m_entries[place->second].object, object);
    // Putting the same object again must not delete it.
    if (old)
        *old = replaced;
    else if (m_ownsEntries && replaced != object)
        delete replaced;
    return Volo::ErrorStatus::Ok;
}

XoRxObject* XoRxDictionary::remove(const wchar_t* key) {
    const auto place = m_places.find(std::wstring_view(key ? key : L""));
    if (place == m_places.end())
        return nullptr;
    const size_t index = place->second;
    XoRxObject* object = m_entries[index].object;
    m_places.erase(place);
    m_entries.erase(m_entries.begin() + index);
    // Later entries have moved down by one: after removing index 1 of 4, indexes 2 and 3 become 1
    // and 2.
    for (size_t i = index; i < m_entries.size(); ++i)
        m_places[m_entries[i].key] = i;
    return object;
}
