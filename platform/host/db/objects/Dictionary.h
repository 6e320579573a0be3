// A dictionary of drawing objects. Keys compare without case and keep their spelling.
#pragma once

#include <memory>

#include "host/db/Object.h"
#include "host/db/OpenObject.h"
#include "host/db/tables/KeyedEntries.h"

class XoDbDictionaryIterator;

class XoDbDictionary : public XoDbObject {
    XO_CLASS(XoDbDictionary)

public:
    Volo::ErrorStatus find(const wchar_t* key, XoDbObjectId& id) const;  // KeyNotFound, the id untouched
    bool has(const wchar_t* key) const;
    bool has(XoDbObjectId id) const;
    std::wstring nameOf(XoDbObjectId id) const;  // empty when it is not here
    int size() const;                            // live entries

    // DuplicateKey when the key is taken. A free object enters the drawing and stays open for write; one that lives
    // there moves here. "*" in the dictionary of groups gives the next free "*G<n>".
    Volo::ErrorStatus add(const wchar_t* key, XoDbObject* object, XoDbObjectId& id);
    // The object is not erased and loses its owner: put elsewhere or erased, else the next save drops it.
    Volo::ErrorStatus remove(const wchar_t* key);
    Volo::ErrorStatus remove(XoDbObjectId id);
    Volo::ErrorStatus rename(const wchar_t* oldKey, const wchar_t* newKey);  // KeyNotFound, DuplicateKey

    std::wstring freeName(const std::wstring& stem) const;  // with the next free number

    bool isHardOwner() const { return m_isHardOwner; }
    Volo::ErrorStatus setHardOwner(bool isHardOwner);

    // Live entries in order of entry. It outlives the closing of the dictionary. The caller owns it.
    XoDbDictionaryIterator* newIterator() const;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    Volo::ErrorStatus subErase(bool erasing) override;  // those that every drawing has stay
    void subRestored() override;

private:
    friend class XoDbDictionaryIterator;
    friend class XoDbBlockAccess;

    XoDbKeyedEntries m_entries;
    std::unique_ptr<XoDbKeyedEntries> m_beforeRestore;  // entries made meanwhile are not lost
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
