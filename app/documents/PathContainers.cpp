/*
 * Renames the container's entry in the root dictionary from one key to another, so setting it
 * aside and putting it back don't touch the container or its entries. A merge tries the plain
 * rename back first. Only if the usual key is taken does it open both containers, move or erase
 * the former entries one by one and then erase the former container.
 */
#include "app/documents/PathContainers.h"

#include "base/data/BlockRefPaths.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

namespace {

using Container = ZelDbBlockRefPathContainer;

// Returns NotApplicable if there is no entry `from`.
ErrorStatus renameEntry(XoDbDatabase* db, const wchar_t* from, const wchar_t* to) {
    if (!db)
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbDictionary> look(db->rootDictionaryId());
    if (!look)
        return ErrorStatus::KeyNotFound;
    if (!look->has(from))
        return ErrorStatus::NotApplicable;
    const ErrorStatus status = look->upgradeOpen();
    // OpenForWrite means that the dictionary was already open for writing, so the rename can go
    // ahead as after Ok.
    return status == ErrorStatus::Ok || status == ErrorStatus::OpenForWrite ? look->rename(from, to)
                                                                            : ErrorStatus::KeyNotFound;
}

// The holder goes first. If it can't be opened or erased, the entry stays and the caller gets that
// status.
ErrorStatus eraseWithHolder(ZelDbBlockRefPath& entry) {
    const XoDbOpened<XoDbObject> holder(entry.holder(), XoDb::OpenMode::ForWrite);
    const ErrorStatus status = holder ? holder->erase() : holder.status();
    return status == ErrorStatus::Ok ? entry.erase() : status;
}

ErrorStatus moveEntries(Container& former, Container& present) {
    for (const XoDbObjectId id : former.entries()) {
        const XoDbOpened<ZelDbBlockRefPath> entry(id, XoDb::OpenMode::ForWrite);
        if (!entry)
            return entry.status();
        // The present container wins: a former entry for a place that it already has is erased,
        // not moved.
        const bool isCovered = !present.find(entry->place()).isNull();
        const ErrorStatus status = isCovered ? eraseWithHolder(*entry) : present.add(entry.get());
        if (status != ErrorStatus::Ok)
            return status;
    }
    // Reached only when each entry has been moved or erased. An earlier failure leaves the former
    // container in the drawing.
    return former.erase();
}

}  // namespace

ErrorStatus setContainerAside(XoDbDatabase* db) {
    return renameEntry(db, Container::kKey, Container::kSetAsideKey);
}

ErrorStatus restoreContainer(XoDbDatabase* db) {
    return renameEntry(db, Container::kSetAsideKey, Container::kKey);
}

ErrorStatus mergeContainers(XoDbDatabase* db) {
    const ErrorStatus status = restoreContainer(db);
    // A null drawing ends here with InvalidInput, so `db` can be dereferenced below.
    if (status != ErrorStatus::DuplicateKey)
        return status;
    XoDbObjectId formerId, presentId;
    if (const XoDbOpened<XoDbDictionary> root(db->rootDictionaryId()); root) {
        root->find(Container::kSetAsideKey, formerId);
        root->find(Container::kKey, presentId);
    }
    const XoDbOpened<Container> former(formerId, XoDb::OpenMode::ForWrite),
        present(presentId, XoDb::OpenMode::ForWrite);
    if (!former || !present)
        return former ? present.status() : former.status();
    return moveEntries(*former, *present);
}
