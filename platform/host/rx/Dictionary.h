// Objects by name, in order of entry. Keys compare exactly.
#pragma once

#include <string>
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

    // With an element class only its objects are taken. A dictionary that owns its entries deletes them at its end.
    explicit XoRxDictionary(XoRxClass* elementClass = nullptr, bool ownsEntries = false);
    XoRxDictionary(const XoRxDictionary&) = delete;
    XoRxDictionary& operator=(const XoRxDictionary&) = delete;
    ~XoRxDictionary() override;

    XoRxObject* at(const wchar_t* key) const;  // null without an entry
    // Replaces an earlier entry in its place and hands that one to the caller through `old`; an owning dictionary
    // deletes it when the caller takes none. WrongClass or NullObject leave everything as it was.
    Volo::ErrorStatus put(const wchar_t* key, XoRxObject* object, XoRxObject** old = nullptr);
    XoRxObject* remove(const wchar_t* key);  // answers the old entry, which the caller now owns; null without one

    const std::vector<Entry>& entries() const { return m_entries; }
    size_t size() const { return m_entries.size(); }
    XoRxClass* elementClass() const { return m_elementClass; }
    bool ownsEntries() const { return m_ownsEntries; }

private:
    std::vector<Entry> m_entries;
    std::unordered_map<std::wstring, size_t> m_places;
    XoRxClass* m_elementClass;
    bool m_ownsEntries;
};
