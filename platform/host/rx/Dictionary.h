// Maps names to objects, and keeps the order in which they were added. Keys are case-sensitive.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "host/rx/Class.h"

class XoRxDictionary : public XoRxObject {
    XO_CLASS(XoRxDictionary)
public:
    struct Entry {
        std::wstring key;
        XoRxObject* object;
    };

    // With an element class, put() accepts only objects of that class. A dictionary that owns its entries deletes them
    // in its destructor.
    explicit XoRxDictionary(XoRxClass* elementClass = nullptr, bool ownsEntries = false);
    XoRxDictionary(const XoRxDictionary&) = delete;
    XoRxDictionary& operator=(const XoRxDictionary&) = delete;
    ~XoRxDictionary() override;

    XoRxObject* at(const wchar_t* key) const;  // null if not found
    // An object with the same key is replaced and returned through `old`. If `old` is null, an owning dictionary
    // deletes the replaced object. Returns NullObject or WrongClass, without a change, for an unsuitable object.
    Volo::ErrorStatus put(const wchar_t* key, XoRxObject* object, XoRxObject** old = nullptr);
    // Returns the removed object, which an owning dictionary hands over to the caller; null if not found.
    XoRxObject* remove(const wchar_t* key);

    const std::vector<Entry>& entries() const { return m_entries; }
    size_t size() const { return m_entries.size(); }
    XoRxClass* elementClass() const { return m_elementClass; }
    bool ownsEntries() const { return m_ownsEntries; }

private:
    // Lets the map be searched without a copy of the key. Services are also looked up when there is no memory left.
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::wstring_view key) const { return std::hash<std::wstring_view>()(key); }
    };

    std::vector<Entry> m_entries;
    std::unordered_map<std::wstring, size_t, Hash, std::equal_to<>> m_places;
    XoRxClass* m_elementClass;
    bool m_ownsEntries;
};
