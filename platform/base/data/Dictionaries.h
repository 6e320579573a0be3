// The product's dictionaries of styles and definitions. They are stored in a drawing's root dictionary under keys that
// begin with "ZEL_". A missing dictionary counts as empty and is created by the first `add`.
#pragma once

#include "base/data/DbObject.h"
#include "host/db/objects/Dictionary.h"
#include "host/rx/UndoRecorder.h"
#include "system/process/Memory.h"

class ZelStrObjIdListIterator;

// An ordered list of names with object ids.
class ZelStrObjIdList {
public:
    using Iterator = ZelStrObjIdListIterator;

    void append(const ZelRmCString& name, XoDbObjectId id) { m_entries.push_back({name, id}); }
    int length() const { return static_cast<int>(m_entries.size()); }
    bool isEmpty() const { return m_entries.empty(); }
    const ZelRmCString& nameAt(int index) const { return m_entries[static_cast<size_t>(index)].name; }
    XoDbObjectId idAt(int index) const { return m_entries[static_cast<size_t>(index)].id; }
    // Both ignore case. `find` looks for the exact name first, then for the one without blanks around it, and returns
    // null if neither is in the list.
    bool has(const std::wstring& name) const;
    XoDbObjectId find(const wchar_t* name) const;
    void removeAt(int index) { m_entries.erase(m_entries.begin() + index); }
    void clear() { m_entries.clear(); }

private:
    struct Entry {
        ZelRmCString name;
        XoDbObjectId id;
    };
    std::vector<Entry> m_entries;
};

class ZelStrObjIdListIterator {
public:
    explicit ZelStrObjIdListIterator(const ZelStrObjIdList& list) : m_list(list) {}
    void start() { m_at = 0; }
    bool done() const { return m_at >= m_list.length(); }
    void next() { ++m_at; }
    const ZelRmCString& name() const { return m_list.nameAt(m_at); }
    XoDbObjectId id() const { return m_list.idAt(m_at); }

private:
    const ZelStrObjIdList& m_list;
    int m_at = 0;
};

// Gives access to one dictionary of a drawing. Nothing stays open between calls.
class ZelDict : public XoRxObject {
    XO_CLASS(ZelDict)

public:
    ZelDict() = default;
    ZelDict(const wchar_t* key, XoRxClass* styleClass, XoDbDatabase* db) { set(key, styleClass, nullptr, false, db); }
    void set(const wchar_t* key, XoRxClass* styleClass, XoRxClass* objectClass, bool flag, XoDbDatabase* db);

    // Creates the entries that every drawing has, such as "Standard". Commands call this before they list the entries.
    // Returns false only without a drawing.
    bool open();
    bool isValid() const { return m_database != nullptr; }
    bool exists() const { return !dictionaryId().isNull(); }
    XoDbObjectId dictionaryId() const;  // null if the drawing has no such dictionary yet

    const ZelRmCString& key() const { return m_key; }
    XoDbDatabase* database() const { return m_database; }
    XoRxClass* styleClass() const { return m_styleClass; }
    XoRxClass* objectClass() const { return m_objectClass; }
    bool flag() const { return m_flag; }

    // Names are compared without regard to case. The exact name is looked for first, and then the one without blanks
    // around it, because people type such blanks. The functions that fill a list append to it.
    bool has(const wchar_t* name) const { return !idOf(name).isNull(); }
    XoDbObjectId idOf(const wchar_t* name) const;                         // null if there is no such entry
    Volo::ErrorStatus idOf(const wchar_t* name, XoDbObjectId& id) const;  // KeyNotFound if there is no such entry
    ZelRmCString nameOf(XoDbObjectId id) const;                           // empty if it is not an entry
    void names(ZelRmCStringArray& out) const;
    void ids(XoDbObjectIdArray& out) const;
    Volo::ErrorStatus fill(ZelStrObjIdList& out) const;

    // On success the object belongs to the drawing and stays open for write. New names lose the blanks around them.
    // Returns InvalidInput if the name is empty and DuplicateKey if it is in use. After a failure the caller still owns
    // the object.
    Volo::ErrorStatus add(const wchar_t* name, ZelDbDictRecord* object, XoDbObjectId* id = nullptr);
    // Returns a new object of the style class, which the caller owns, or null if the class cannot create objects.
    ZelDbDictRecord* newEntry() const;
    Volo::ErrorStatus copy(XoDbObjectId source, const wchar_t* name, XoDbObjectId& id);  // with its property data
    bool rename(const wchar_t* oldName, const wchar_t* newName);
    Volo::ErrorStatus remove(const wchar_t* name);           // erases the record
    void purgeable(XoDbObjectIdArray& ids) const;            // removes the ids of objects that are in use from the list
    virtual bool protectsStandard() const { return false; }  // whether renaming and removing "Standard" is refused

    // Adds an entry that every drawing has. This is not recorded for undo and doesn't mark the drawing as modified.
    // Takes ownership of the object even on failure.
    Volo::ErrorStatus addStandard(const wchar_t* name, ZelDbDictRecord* object);

protected:
    // Adds missing standard entries through addStandard. By default "Standard", if the style class has one.
    virtual void makeStandardEntries();

private:
    ZelRmCString m_key;
    XoDbDatabase* m_database = nullptr;
    XoRxClass *m_styleClass = nullptr, *m_objectClass = nullptr;
    bool m_flag = false;
};

// The base class of dictionaries for one kind of definition, such as ZelDbMvBlockDefDictionary.
class ZelDbDefDictionary : public ZelDict {
    XO_CLASS(ZelDbDefDictionary)

public:
    using ZelDict::ZelDict;
};

namespace Zel {

inline constexpr const wchar_t* kStandardName = L"Standard";

// Within its scope, changes to the drawing are not recorded for undo and don't mark the drawing as modified. They can
// use the memory reserve, since nothing takes them back if they are half done.
class Unrecorded {
public:
    explicit Unrecorded(XoDbDatabase* db);
    ~Unrecorded();
    Unrecorded(const Unrecorded&) = delete;
    Unrecorded& operator=(const Unrecorded&) = delete;

private:
    XoDbDatabase* m_database;
    XoUnrecorded m_unrecorded;
    XoMemoryReserve::Scope m_memory{XoMemoryReserve::Use::Allowed};
};

// Returns the dictionary with this key in the root dictionary, or null. With `make`, creates it if it is missing.
XoDbObjectId namedDictionaryId(const wchar_t* key, XoDbDatabase* db, bool make = false);

}  // namespace Zel
