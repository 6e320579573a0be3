// The class library's collections. They throw CInvalidArgException for an invalid index or position.
#pragma once

#include <map>

#include "system/objects/Archive.h"
#include "system/text/Text.h"

template <class T>
class CArray {
public:
    int getSize() const { return static_cast<int>(m_items.size()); }
    bool isEmpty() const { return m_items.empty(); }
    void setSize(int size) {
        if (size < 0)
            throw CInvalidArgException();
        m_items.resize(static_cast<size_t>(size));
    }

    T& operator[](int index) { return m_items[checkedIndex(index)]; }
    const T& operator[](int index) const { return m_items[checkedIndex(index)]; }
    int add(T item) {
        m_items.push_back(std::move(item));
        return getSize() - 1;
    }
    // Extends the array if the index is past its end.
    void insertAt(int index, T item) {
        grow(index);
        m_items.insert(m_items.begin() + index, std::move(item));
    }
    void removeAt(int index) { m_items.erase(m_items.begin() + static_cast<ptrdiff_t>(checkedIndex(index))); }
    void removeAll() { m_items.clear(); }

    auto begin() { return m_items.begin(); }
    auto end() { return m_items.end(); }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    size_t checkedIndex(int index) const {
        if (index < 0 || index >= getSize())
            throw CInvalidArgException();
        return static_cast<size_t>(index);
    }
    void grow(int size) {
        if (size < 0)
            throw CInvalidArgException();
        if (size > getSize())
            m_items.resize(static_cast<size_t>(size));
    }
    std::vector<T> m_items;
};

// The position of an iteration through a map. It stays valid while other entries are added or removed.
using POSITION = int64_t;
constexpr POSITION kNoPosition = 0, kBeforeStart = -1;

// Iterates in the order in which keys were added.
template <class Key, class Value>
class CMap {
public:
    int getCount() const { return static_cast<int>(m_entries.size()); }
    bool isEmpty() const { return m_entries.empty(); }

    Value* find(const Key& key) {  // null if not found
        const auto found = m_positions.find(key);
        return found == m_positions.end() ? nullptr : &m_entries.find(found->second)->second.second;
    }
    const Value* find(const Key& key) const { return const_cast<CMap*>(this)->find(key); }
    Value& operator[](const Key& key) {
        const auto [found, isNew] = m_positions.try_emplace(key, m_next);
        if (isNew)
            m_entries.emplace(m_next++, std::pair<Key, Value>(key, Value()));
        return m_entries.find(found->second)->second.second;
    }
    void setAt(const Key& key, Value value) { (*this)[key] = std::move(value); }
    bool removeKey(const Key& key) {
        const auto found = m_positions.find(key);
        if (found == m_positions.end())
            return false;
        m_entries.erase(found->second);
        m_positions.erase(found);
        return true;
    }
    void removeAll() {
        m_entries.clear();
        m_positions.clear();
    }

    POSITION startPosition() const { return isEmpty() ? kNoPosition : kBeforeStart; }
    // Returns the next entry and advances the position, which becomes kNoPosition after the last entry.
    std::pair<Key, Value>& next(POSITION& position) {
        auto entry = position == kBeforeStart ? m_entries.begin() : m_entries.find(position);
        if (entry == m_entries.end())
            throw CInvalidArgException();
        const auto following = std::next(entry);
        position = following == m_entries.end() ? kNoPosition : following->first;
        return entry->second;
    }

    // Dereferencing returns a pair of key and value.
    class Iterator {
    public:
        explicit Iterator(typename std::map<POSITION, std::pair<Key, Value>>::iterator at) : m_at(at) {}
        std::pair<Key, Value>& operator*() const { return m_at->second; }
        Iterator& operator++() {
            ++m_at;
            return *this;
        }
        bool operator==(const Iterator&) const = default;

    private:
        typename std::map<POSITION, std::pair<Key, Value>>::iterator m_at;
    };
    Iterator begin() { return Iterator(m_entries.begin()); }
    Iterator end() { return Iterator(m_entries.end()); }

private:
    std::map<POSITION, std::pair<Key, Value>> m_entries;
    std::map<Key, POSITION> m_positions;
    POSITION m_next = 1;
};

using CMapStringToPtr = CMap<ZelRmCString, void*>;  // keys are case-sensitive
using CMapStringToString = CMap<ZelRmCString, ZelRmCString>;

// Reads or writes a map of texts and numbers: the count, then key and value of each entry. Reading keeps the entries
// that the map already has.
template <class Key, class Value>
void xoSerialize(CArchive& archive, CMap<Key, Value>& map) {
    if (archive.isStoring()) {
        archive.writeCount(static_cast<size_t>(map.getCount()));
        for (const auto& [key, value] : map)
            archive << key << value;
        return;
    }
    for (size_t left = archive.readCount(); left > 0; --left) {
        Key key;
        Value value;
        archive >> key >> value;
        map.setAt(key, std::move(value));
    }
}

// Reads or writes an array of objects that are stored by value: the count, then each object without a tag.
template <std::derived_from<CObject> T>
void xoSerialize(CArchive& archive, CArray<T>& array) {
    if (archive.isStoring()) {
        archive.writeCount(static_cast<size_t>(array.getSize()));
    } else {
        array.removeAll();
        for (size_t left = archive.readCount(); left > 0; --left) {
            T item;
            item.Serialize(archive);
            array.add(std::move(item));
        }
        return;
    }
    for (T& item : array)
        item.Serialize(archive);
}

// Reads or writes an array of pointers to objects: the count, then each object with its tag.
template <std::derived_from<CObject> T>
void xoSerialize(CArchive& archive, CArray<std::unique_ptr<T>>& array) {
    if (archive.isStoring()) {
        archive.writeCount(static_cast<size_t>(array.getSize()));
        for (const std::unique_ptr<T>& item : array)
            archive.writeObject(item.get());
        return;
    }
    array.removeAll();
    for (size_t left = archive.readCount(sizeof(uint32_t)); left > 0; --left)
        array.add(archive.readObject<T>());
}
