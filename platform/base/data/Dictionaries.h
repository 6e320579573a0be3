// The product's dictionaries of styles and definitions. They lie in a drawing's root dictionary under keys that begin
// with "ZEL_". Looking never makes one: a missing dictionary counts as empty, and the first `add` makes it.
#pragma once

#include "base/data/DbObject.h"
#include "host/db/objects/Dictionary.h"

class ZelStrObjIdListIterator;

// Names with the ids of what they name, in order.
class ZelStrObjIdList {
public:
    using Iterator = ZelStrObjIdListIterator;

    void append(const ZelRmCString& name, XoDbObjectId id) { m_entries.push_back({name, id}); }
    int length() const { return static_cast<int>(m_entries.size()); }
    bool isEmpty() const { return m_entries.empty(); }
    const ZelRmCString& nameAt(int index) const { return m_entries[static_cast<size_t>(index)].name; }
    XoDbObjectId idAt(int index) const { return m_entries[static_cast<size_t>(index)].id; }
    XoDbObjectId find(const wchar_t* name) const;  // without case; null without one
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

// Gives access to one dictionary of a drawing; keeps nothing open between calls.
class ZelDict : public XoRxObject {
    XO_CLASS(ZelDict)

public:
    ZelDict() = default;
    ZelDict(const wchar_t* key, XoRxClass* styleClass, XoRxClass* objectClass, bool flag, XoDbDatabase* db) {
        set(key, styleClass, objectClass, flag, db);
    }
    void set(const wchar_t* key, XoRxClass* styleClass, XoRxClass* objectClass, bool flag, XoDbDatabase* db);

    // True for every drawing. Called by commands before they offer the entries: those that are always there
    // ("Standard") are made now.
    bool open(bool = true, bool = false);
    bool isValid() const { return m_database != nullptr; }
    bool exists() const { return !dictionaryId().isNull(); }
    XoDbObjectId dictionaryId() const;  // null while there is none

    const ZelRmCString& key() const { return m_key; }
    XoDbDatabase* database() const { return m_database; }
    XoRxClass* styleClass() const { return m_styleClass; }
    XoRxClass* objectClass() const { return m_objectClass; }
    bool flag() const { return m_flag; }

    // Names are compared without case.
    bool has(const wchar_t* name) const { return !idOf(name).isNull(); }
    XoDbObjectId idOf(const wchar_t* name) const;                         // null without one
    Volo::ErrorStatus idOf(const wchar_t* name, XoDbObjectId& id) const;  // KeyNotFound
    ZelRmCString nameOf(XoDbObjectId id) const;                           // empty when it is not here
    void names(ZelRmCStringArray& out) const;                             // appended, in order of entry
    void ids(XoDbObjectIdArray& out) const;
    Volo::ErrorStatus fill(ZelStrObjIdList& out) const;

    // The object enters the drawing and stays open for write. InvalidInput for an empty name, DuplicateKey, and nothing
    // replaced, for a taken one; the object then still belongs to the caller.
    Volo::ErrorStatus add(const wchar_t* name, ZelDbDictRecord* object, XoDbObjectId* id = nullptr);
    ZelDbDictRecord* newEntry() const;  // a free object of the style class, for the caller; null without a maker
    Volo::ErrorStatus copy(XoDbObjectId source, const wchar_t* name, XoDbObjectId& id);
    bool rename(const wchar_t* oldName, const wchar_t* newName);
    Volo::ErrorStatus remove(const wchar_t* name);           // erases the record
    void purgeable(XoDbObjectIdArray& ids) const;            // takes out those that something needs
    virtual bool protectsStandard() const { return false; }  // "Standard" can be neither renamed nor removed

    // Makes an entry that a drawing simply has, as if it had always been there: no undo, no unsaved change. Takes the
    // object in any case.
    Volo::ErrorStatus addStandard(const wchar_t* name, ZelDbDictRecord* object);

protected:
    virtual void makeStandardEntries();  // through addStandard; by default what the style class wants

private:
    ZelRmCString m_key;
    XoDbDatabase* m_database = nullptr;
    XoRxClass *m_styleClass = nullptr, *m_objectClass = nullptr;
    bool m_flag = false;
};

// Parent of the accessors of one kind of definition: ZelDbMvBlockDefDictionary(db) and the like.
class ZelDbDefDictionary : public ZelDict {
    XO_CLASS(ZelDbDefDictionary)

public:
    using ZelDict::ZelDict;
};

namespace Zel {

inline constexpr const wchar_t* kStandardName = L"Standard";

// While it lives, changes of a drawing leave no undo step and no mark that it must be saved.
class Unrecorded {
public:
    explicit Unrecorded(XoDbDatabase* db);
    ~Unrecorded();
    Unrecorded(const Unrecorded&) = delete;
    Unrecorded& operator=(const Unrecorded&) = delete;

private:
    XoDbDatabase* m_database;
    bool m_wasRecording;
};

// The dictionary under a key of the root dictionary. With `make` a missing one is made.
XoDbObjectId namedDictionaryId(const wchar_t* key, XoDbDatabase* db, bool make = false);

}  // namespace Zel
