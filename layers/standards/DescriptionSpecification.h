// Says how the description of a layer is composed. Each entry names a descriptive field by its index (the entry's
// "code") and holds the text that is put before that field's description.
#pragma once

#include "system/objects/Collections.h"

// The operations that a specification and a copy of its entries share. A bad index throws CInvalidArgException.
class ZelDescriptionEntries {
public:
    int getCount() const { return m_entries.getSize(); }
    int getCode(int index) const { return m_hasSource ? m_entries[index].code : 0; }
    ZelRmCString getText(int index) const { return m_hasSource ? m_entries[index].text : ZelRmCString(); }
    void setCode(int index, int code);
    void setText(int index, const ZelRmCString& text);

    void add(const ZelRmCString& text, int code) { insertAt(getCount(), text, code); }
    // An index beyond the end fills the gap with empty entries.
    void insertAt(int index, const ZelRmCString& text, int code);
    void removeAt(int index);
    void removeAll() { m_entries.removeAll(); }

    // These two follow the insertion and the removal of a descriptive field.
    void raiseCodesFrom(int code);
    void removeCode(int code);

protected:
    struct Entry {
        ZelRmCString text{};
        int8_t code = 0;
    };
    CArray<Entry> m_entries;
    bool m_hasSource = true;
};

class DescriptionSpecification : public CObject, public ZelDescriptionEntries {
    XO_SERIAL(DescriptionSpecification)

public:
    // A copy of the entries with a cursor. Without a source it stays empty and ignores all changes.
    class Table : public ZelDescriptionEntries {
    public:
        explicit Table(const DescriptionSpecification* source);
        void copyFrom();          // Copies the source's entries again and rewinds the cursor.
        const wchar_t* next();    // Returns the text of the next entry, or null after the last.
        int currentCode() const;  // Returns the code of the entry that `next` returned last, or -1.

    private:
        const DescriptionSpecification* m_source;
        int m_cursor = 0;
    };

    void Serialize(CArchive& archive) override;
};
