/*
 * Erases product objects from a drawing, then the product dictionaries that are empty afterwards,
 * and gives access to the manager that lists the purgers. The purger here refuses while an edit is
 * under way, erases the ids it is given one by one and stops at the first failure. It undoes
 * nothing itself, so a failed run leaves earlier objects erased until the caller aborts its
 * transaction.
 */
#include "base/purge/Purger.h"

#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/objects/Dictionary.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

constexpr std::wstring_view kPrefix = L"ZEL_";  // of the product's dictionaries

// Erases the product's dictionaries that are now empty, including those of single objects.
ErrorStatus eraseEmptyDictionaries(XoDbDatabase& db) {
    // Candidates are gathered first and erased in a second loop, when this function no longer has
    // them open for reading. Emptiness is judged before the first one is erased: a dictionary
    // whose single entry is an empty dictionary has size 1 here and stays.
    XoDbObjectIdArray empty;
    for (const XoDbObjectId id : Zel::objectsOfClass(&db, XoDbDictionary::desc())) {
        const XoDbOpened<XoDbDictionary> dictionary(id);
        // The name is kept by the owner, so a dictionary whose owner can't be opened as a
        // dictionary has no name to test and stays.
        const XoDbOpened<XoDbDictionary> owner(dictionary ? dictionary->ownerId() : XoDbObjectId());
        if (owner && dictionary->size() == 0 && owner->nameOf(id).starts_with(kPrefix))
            empty.append(id);
    }
    for (const XoDbObjectId id : empty) {
        const XoDbOpened<XoDbDictionary> dictionary(id, XoDb::OpenMode::ForWrite);
        const ErrorStatus status = dictionary ? dictionary->erase() : dictionary.status();
        if (status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

// Removes the objects whose classes derive from those of the base library.
class ObjectPurger : public ZelPurger {
public:
    ErrorStatus check(XoDbDatabase* db, const XoDbObjectIdArray&, bool) override {
        if (!db)
            return ErrorStatus::InvalidInput;
        bool isEdited = zelBaseInPlaceEditActive(db);
        db->forEachObject(XoDbLongTransaction::desc(), [&](XoDbObjectId) { isEdited = true; });
        return isEdited ? ErrorStatus::NotDone : ErrorStatus::Ok;
    }
    ErrorStatus purge(XoDbDatabase* db, const XoDbObjectIdArray& ids, bool verbose) override {
        int erased = 0;
        for (const XoDbObjectId id : ids) {
            if (id.isErased())
                continue;  // it was erased with another object
            const XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
            const ErrorStatus status = object ? object->erase() : object.status();
            if (status != ErrorStatus::Ok)
                return status;
            // Objects that went together with another one were skipped above and are not in this
            // number.
            ++erased;
        }
        if (verbose)
            xoutPrintf(L"\n\t %s product object(s) erased.", erased);
        // This comes last because erasing the objects can be what empties their dictionaries.
        return eraseEmptyDictionaries(*db);
    }
    bool isAvailable() override { return true; }
    void collect(XoDbDatabase* db, XoDbObjectIdArray& ids) override {
        for (const XoRxClass* productClass : {ZelDbEntity::desc(), ZelDbObject::desc()})
            ids.append(Zel::objectsOfClass(db, productClass));
    }
};

}  // namespace

// The result is a snapshot of pointers. A purger that is added later is not in it, and one that is
// destroyed later leaves its pointer behind.
XoArray<ZelPurger*> ZelPurgerManager::purgers() {
    XoArray<ZelPurger*> all;
    m_purgers.notify([&](ZelPurger& purger) { all.append(&purger); });
    return all;
}

ZelPurgerManager* zelBasePurgerManager() {
    // Declared before the manager, so it is destroyed after it and the manager's pointer to it
    // stays valid for the manager's whole life.
    static ObjectPurger own;
    static ZelPurgerManager manager;
    manager.add(&own);
    return zelBaseSession() ? &manager : nullptr;
}
