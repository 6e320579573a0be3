// What is known of every kind of style of the product family: where its styles lie in a drawing, and the classes of the
// styles, of their dictionary and of the objects that use them. Each module enters its own.
#pragma once

#include "base/data/Dictionaries.h"
#include "base/session/RegDefs.h"

class ZelDbEntity;

class ZelStyleRegisterData {
public:
    ZelStyleRegisterData() = default;
    // Valid with a key, a class of styles and a class of dictionaries; otherwise it stays empty. The class of the
    // objects may be null.
    ZelStyleRegisterData(const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass, XoRxClass* dictionaryClass,
                         bool flag);
    virtual ~ZelStyleRegisterData() = default;

    virtual XoDbObjectId styleIdOf(const ZelDbEntity& object) const;

    bool isValid() const { return !m_key.isEmpty(); }
    const ZelRmCString& getKey() const { return m_key; }
    XoRxClass* objectClass() const { return m_objectClass; }
    XoRxClass* styleClass() const { return m_styleClass; }
    XoRxClass* dictionaryClass() const { return m_dictionaryClass; }
    bool flag() const { return m_flag; }  // for the dictionary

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

    // Keys are compared without case: a new record takes the place of an earlier one, at the end of the order. False,
    // and nothing changed, for an invalid record. The classes also enter the group under which users find them; with
    // `skipObjectClass` that of the objects doesn't.
    bool addStyle(const wchar_t* group, const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass,
                  XoRxClass* dictionaryClass, bool flag, bool skipObjectClass);
    bool addStyleData(ZelStyleRegisterData* made, const wchar_t* group, bool skipObjectClass);  // takes it in any case
    void removeStyle(const wchar_t* key);

    int numStyles() const { return static_cast<int>(m_records.size()); }
    // False for an index outside.
    bool getStyle(int index, ZelRmCString& key, XoRxClass*& objectClass, XoRxClass*& styleClass,
                  XoRxClass*& dictionaryClass, bool& flag) const;
    bool getStyleData(int index, ZelStyleRegisterData*& record) const;  // the record lives as long as the register

    // Styles that an edit in place is changing. False when nothing changed; only styles can be marked.
    bool markStyle(XoDbObjectId id, bool unmark = false);
    bool isStyleUnmarked(XoDbObjectId id) const { return !m_marked.contains(id); }

private:
    using Records = std::vector<std::unique_ptr<ZelStyleRegisterData>>;
    Records m_records;
    Records m_removed;  // whoever showed a style's kind may still point to its record
    XoDbObjectIdArray m_marked;
};

// Prompt defaults of this library's application.
class ZelRegDefsUiBase : public ZelRegDefsUi {
public:
    ZelRegDefsUiBase(XoDbDatabase* db, const wchar_t* key);
};
