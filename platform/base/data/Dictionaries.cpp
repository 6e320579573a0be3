/*
 * Finds, adds, copies, renames and erases records in the named dictionaries of a drawing. A
 * ZelDict holds only a key, two classes, a flag and the drawing, and looks its dictionary up by
 * the key in each call, so it has no id that could become stale. Lookups do not create a
 * dictionary; `add` has `namedDictionaryId` make a missing one. `open` adds standard entries
 * through `addStandard`, which runs `add` within an Unrecorded scope.
 */
#include "base/data/Dictionaries.h"

#include "base/properties/ScheduleDataUtils.h"
#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelDict, XoRxObject, xorxMake<ZelDict>)
ZEL_CLASS_BODY(ZelDbDefDictionary, ZelDict, xorxMake<ZelDbDefDictionary>)

namespace {

// The dictionary stays open while `visit` runs, so the callers here only collect names and ids.
template <class Visit>
void forEachEntry(XoDbObjectId dictionaryId, Visit visit) {
    const XoDbOpened<XoDbDictionary> dictionary(dictionaryId);
    if (!dictionary)
        return;
    const std::unique_ptr<XoDbDictionaryIterator> entries(dictionary->newIterator());
    for (; !entries->done(); entries->next())
        visit(entries->name(), entries->objectId());
}

}  // namespace

bool ZelStrObjIdList::has(const std::wstring& name) const {
    return std::ranges::any_of(m_entries, [&](const Entry& entry) { return entry.name.equalsNoCase(name); });
}

XoDbObjectId ZelStrObjIdList::find(const wchar_t* name) const {
    // With only "Wall" in the list, " wall " has no exact match, is trimmed to "wall" and finds
    // it. If " Wall " is in the list as well, the blanks are kept and that entry is found.
    const std::wstring exact = ZelRmCString(name), wanted = has(exact) ? exact : xoTrimmed(exact);
    // `append` does not check for duplicates, so the first of several equal names wins.
    for (const Entry& entry : m_entries)
        if (entry.name.equalsNoCase(wanted))
            return entry.id;
    return {};
}

void ZelDict::set(const wchar_t* key, XoRxClass* styleClass, XoRxClass* objectClass, bool flag, XoDbDatabase* db) {
    m_key = ZelRmCString(key);
    m_styleClass = styleClass;
    m_objectClass = objectClass;
    m_flag = flag;
    m_database = db;
}

bool ZelDict::open() {
    if (m_database)
        makeStandardEntries();
    return isValid();
}

void ZelDict::makeStandardEntries() {
    // `hasStandard` is virtual, so an object has to be made just to ask it. If the answer is no,
    // the unique pointer deletes the object. If "Standard" exists or the class creates no record,
    // the pointer is null and nothing is added.
    std::unique_ptr<ZelDbDictRecord> entry(has(Zel::kStandardName) ? nullptr : newEntry());
    if (const auto* const style = xoCast<ZelDbStyle>(entry.get()); style && style->hasStandard())
        addStandard(Zel::kStandardName, entry.release());
}

XoDbObjectId ZelDict::dictionaryId() const {
    return Zel::namedDictionaryId(m_key.c_str(), m_database);
}

XoDbObjectId ZelDict::idOf(const wchar_t* name) const {
    XoDbObjectId id;
    idOf(name, id);
    return id;
}

ErrorStatus ZelDict::idOf(const wchar_t* name, XoDbObjectId& id) const {
    const XoDbOpened<XoDbDictionary> dictionary(dictionaryId());
    if (!dictionary || !name)
        return ErrorStatus::KeyNotFound;
    const ErrorStatus status = dictionary->find(name, id);
    // Trying the name as given first keeps entries reachable whose keys do have blanks around
    // them.
    return status == ErrorStatus::Ok ? status : dictionary->find(xoTrimmed(name).c_str(), id);
}

ZelRmCString ZelDict::nameOf(XoDbObjectId id) const {
    const XoDbOpened<XoDbDictionary> dictionary(dictionaryId());
    return dictionary ? ZelRmCString(dictionary->nameOf(id)) : ZelRmCString();
}

void ZelDict::names(ZelRmCStringArray& out) const {
    forEachEntry(dictionaryId(), [&](const wchar_t* name, XoDbObjectId) { out.append(name); });
}

void ZelDict::ids(XoDbObjectIdArray& out) const {
    forEachEntry(dictionaryId(), [&](const wchar_t*, XoDbObjectId id) { out.append(id); });
}

ErrorStatus ZelDict::fill(ZelStrObjIdList& out) const {
    forEachEntry(dictionaryId(), [&](const wchar_t* name, XoDbObjectId id) { out.append(name, id); });
    return ErrorStatus::Ok;
}

ErrorStatus ZelDict::add(const wchar_t* typedName, ZelDbDictRecord* object, XoDbObjectId* id) {
    if (!m_database)
        return ErrorStatus::NoDatabase;
    if (!object)
        return ErrorStatus::NullObject;
    // Trimmed before the checks, so " Door " is refused as a duplicate if "Door" exists.
    const ZelRmCString name = xoTrimmed(ZelRmCString(typedName));
    if (name.isEmpty())
        return ErrorStatus::InvalidInput;
    if (m_styleClass && !object->isKindOf(m_styleClass))
        return ErrorStatus::WrongClass;
    if (has(name.c_str()))
        return ErrorStatus::DuplicateKey;
    // The dictionary is created only after the checks above, so a refused call does not leave an
    // empty one behind.
    const XoDbOpened<XoDbDictionary> dictionary(Zel::namedDictionaryId(m_key.c_str(), m_database, true),
                                                XoDb::OpenMode::ForWrite);
    if (!dictionary)
        return dictionary.status();
    // A local id leaves the caller's value alone if adding fails.
    XoDbObjectId added;
    const ErrorStatus status = dictionary->add(name.c_str(), object, added);
    if (status == ErrorStatus::Ok && id)
        *id = added;
    return status;
}

ZelDbDictRecord* ZelDict::newEntry() const {
    XoRxObject* made = m_styleClass ? m_styleClass->create() : nullptr;
    auto* record = xoCast<ZelDbDictRecord>(made);
    // The class may create an object that is not a dictionary record. It is deleted here, as
    // nobody else would own it.
    if (!record)
        delete made;
    return record;
}

ErrorStatus ZelDict::copy(XoDbObjectId source, const wchar_t* name, XoDbObjectId& id) {
    const XoDbOpened<ZelDbDictRecord> original(source);
    if (!original)
        return original.status();
    std::unique_ptr<ZelDbDictRecord> twin(xoCast<ZelDbDictRecord>(original->clone()));
    if (!twin)
        return ErrorStatus::NotApplicable;
    ErrorStatus status = add(name, twin.get(), &id);
    if (status != ErrorStatus::Ok)
        return status;
    status = ZelScheduleDataUtils::copyPropertySets(*original, *twin);
    // The drawing has owned the twin since `add`, so it is released and closed even if copying the
    // property sets failed. The new record then remains in the dictionary, and the status tells of
    // the failure.
    twin.release()->close();
    return status;
}

bool ZelDict::rename(const wchar_t* oldName, const wchar_t* typedName) {
    const std::wstring newName = xoTrimmed(ZelRmCString(typedName));
    if (newName.empty() || (protectsStandard() && xoEqualNoCase(oldName, Zel::kStandardName)))
        return false;
    const XoDbOpened<XoDbDictionary> dictionary(dictionaryId(), XoDb::OpenMode::ForWrite);
    return dictionary && dictionary->rename(oldName, newName.c_str()) == ErrorStatus::Ok;
}

ErrorStatus ZelDict::remove(const wchar_t* name) {
    XoDbObjectId id;
    if (const ErrorStatus status = idOf(name, id); status != ErrorStatus::Ok)
        return status;
    // Tests the stored name, not the typed one: `idOf` also accepts " Standard ", which would not
    // equal the protected name.
    if (protectsStandard() && nameOf(id).equalsNoCase(Zel::kStandardName))
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbObject> record(id, XoDb::OpenMode::ForWrite);
    return record ? record->erase() : record.status();
}

void ZelDict::purgeable(XoDbObjectIdArray& ids) const {
    if (m_database)
        m_database->purge(ids);
}

ErrorStatus ZelDict::addStandard(const wchar_t* name, ZelDbDictRecord* object) {
    // Declared before `owned` so that it is destroyed after it. If adding fails, the object is
    // thus deleted while recording is still off.
    const Zel::Unrecorded unrecorded(m_database);
    std::unique_ptr<ZelDbDictRecord> owned(object);
    const ErrorStatus status = add(name, object);
    if (status == ErrorStatus::Ok)
        owned.release()->close();
    return status;
}

// Needs a drawing, since `db` is dereferenced at once.
Zel::Unrecorded::Unrecorded(XoDbDatabase* db) : m_database(db), m_unrecorded(*db->journal()) {
    m_database->pushDbmod();
}

Zel::Unrecorded::~Unrecorded() {
    m_database->popDbmod();
}

XoDbObjectId Zel::namedDictionaryId(const wchar_t* key, XoDbDatabase* db, bool make) {
    XoDbObjectId id;
    if (!db)
        return id;
    const XoDbOpened<XoDbDictionary> root(db->rootDictionaryId());
    // Three cases end here: the root cannot be opened, the key was found, or it is missing and
    // must not be created.
    if (!root || root->find(key, id) == ErrorStatus::Ok || !make)
        return id;
    // The root is opened for write only when something must be added, so a plain lookup needs no
    // write access.
    if (root->upgradeOpen() != ErrorStatus::Ok)
        return id;
    auto dictionary = std::make_unique<XoDbDictionary>();
    // On success the root owns the dictionary, which must be closed here so that `ZelDict::add`
    // can open it for write. On failure the unique pointer deletes it.
    if (root->add(key, dictionary.get(), id) == ErrorStatus::Ok)
        dictionary.release()->close();
    return id;
}
