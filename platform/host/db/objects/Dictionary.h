// A dictionary of drawing objects. Keys are compared without regard to case, but keep their spelling.
#pragma once

#include <memory>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"
#include "host/db/tables/KeyedEntries.h"

class XoDbDictionaryIterator;

class XoDbDictionary : public XoDbObject {
    XO_CLASS(XoDbDictionary)

public:
    Volo::ErrorStatus find(const wchar_t* key, XoDbObjectId& id) const;  // KeyNotFound if there is none
    bool has(const wchar_t* key) const;
    bool has(XoDbObjectId id) const;
    std::wstring nameOf(XoDbObjectId id) const;  // its key; empty if it is not an entry
    int size() const;                            // the number of entries that are not erased

    // Adds an entry. A new object is added to the drawing and stays open for write. An object of the drawing moves here
    // from its previous owner. Returns DuplicateKey if the key is used. In the dictionary of groups, the key "*" is
    // replaced by the next free "*G<n>".
    Volo::ErrorStatus add(const wchar_t* key, XoDbObject* object, XoDbObjectId& id);
    // Removes the entry but doesn't erase the object, which has no owner afterwards. The caller must erase it or give
    // it another owner; otherwise it is not saved.
    Volo::ErrorStatus remove(const wchar_t* key);
    Volo::ErrorStatus remove(XoDbObjectId id);
    Volo::ErrorStatus rename(const wchar_t* oldKey, const wchar_t* newKey);
    std::wstring freeName(const std::wstring& stem) const;  // the stem with a number that makes an unused key

    bool isHardOwner() const { return m_isHardOwner; }
    Volo::ErrorStatus setHardOwner(bool isHardOwner);

    // Iterates over the entries that are not erased, in the order in which they were added. The caller owns the
    // iterator, which remains valid when the dictionary is closed.
    XoDbDictionaryIterator* newIterator() const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;  // refuses the dictionaries that every drawing needs
    void subRestored() override;

private:
    friend class XoDbDictionaryIterator;
    friend class XoDbBlockAccess;

    XoDbKeyedEntries m_entries;
    std::unique_ptr<XoDbKeyedEntries> m_beforeRestore;  // used to keep entries that undo doesn't know
    bool m_isHardOwner = false;
};

class XoDbDictionaryIterator {
public:
    explicit XoDbDictionaryIterator(const XoDbDictionary& dictionary);

    bool done() const { return m_at >= m_end; }
    void next();
    const wchar_t* name() const;
    XoDbObjectId objectId() const;
    Volo::ErrorStatus getObject(XoDbObject*& object, XoDb::OpenMode mode) const;

private:
    void skipDead();
    const XoDbKeyedEntries& m_entries;
    size_t m_at = 0, m_end;
};
