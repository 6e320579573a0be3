// Describes each kind of style of the product family: the key of its dictionary in a drawing, and the classes of the
// styles, of the dictionary and of the objects that use them. Each module registers its own kinds.
#pragma once

#include "base/data/Dictionaries.h"
#include "base/session/RegDefs.h"

class XoRxLibraryRange;
class ZelDbEntity;

class ZelStyleRegisterData {
public:
    ZelStyleRegisterData() = default;
    // The record is only valid with a key, a style class and a dictionary class. The object class can be null.
    ZelStyleRegisterData(const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass, XoRxClass* dictionaryClass,
                         bool flag);
    virtual ~ZelStyleRegisterData() = default;

    virtual XoDbObjectId styleIdOf(const ZelDbEntity& object) const;

    bool isValid() const { return !m_key.isEmpty(); }
    const ZelRmCString& getKey() const { return m_key; }
    XoRxClass* objectClass() const { return m_objectClass; }
    XoRxClass* styleClass() const { return m_styleClass; }
    XoRxClass* dictionaryClass() const { return m_dictionaryClass; }
    bool flag() const { return m_flag; }  // passed to the dictionary when it is opened

private:
    ZelRmCString m_key;
    XoRxClass *m_objectClass = nullptr, *m_styleClass = nullptr, *m_dictionaryClass = nullptr;
    bool m_flag = false;
};

class ZelStyleRegister {
public:
    static ZelStyleRegister& theRegister();

    ZelStyleRegister() = default;
    virtual ~ZelStyleRegister() = default;
    ZelStyleRegister(const ZelStyleRegister&) = delete;
    ZelStyleRegister& operator=(const ZelStyleRegister&) = delete;

    // A new record replaces an earlier one with the same key, which is compared without regard to case, and moves to
    // the end of the order. Returns false without a change if the record is invalid. The classes are also added to the
    // group under which users find them; with `skipObjectClass`, the object class isn't.
    bool addStyle(const wchar_t* group, const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass,
                  XoRxClass* dictionaryClass, bool flag, bool skipObjectClass);
    // Takes ownership even if it fails.
    bool addStyleData(ZelStyleRegisterData* made, const wchar_t* group, bool skipObjectClass);
    void removeStyle(const wchar_t* key);
    void removeThoseOf(const XoRxLibraryRange& library);

    // Also finds a kind that was removed, but not by unloading its module. Returns null if there is none.
    const ZelStyleRegisterData* find(const wchar_t* key) const;
    int numStyles() const { return static_cast<int>(m_records.size()); }
    // Returns false if the index is out of range.
    bool getStyle(int index, ZelRmCString& key, XoRxClass*& objectClass, XoRxClass*& styleClass,
                  XoRxClass*& dictionaryClass, bool& flag) const;
    // The record is owned by the register, which keeps it until the library of its class is unloaded.
    bool getStyleData(int index, ZelStyleRegisterData*& record) const;

    // Marks styles that are being edited in place. Returns false if nothing changed; only styles can be marked.
    bool markStyle(XoDbObjectId id, bool unmark = false);
    bool isStyleUnmarked(XoDbObjectId id) const { return !m_marked.contains(id); }

private:
    using Records = std::vector<std::unique_ptr<ZelStyleRegisterData>>;
    Records m_records;
    Records m_removed;  // callers can still hold pointers to these records
    XoDbObjectIdArray m_marked;
};

// The prompt defaults of this library's application.
class ZelRegDefsUiBase : public ZelRegDefsUi {
public:
    ZelRegDefsUiBase(XoDbDatabase* db, const wchar_t* key);
};
