#include "util/documents/OpenDocuments.h"

#include "base/units/Units.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/LongTransactionManager.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "util/documents/Documents.h"

void getOpenDocuments(std::vector<XoApDocument*>& documents) {
    if (const XoApDocManager* manager = xoapDocManager())
        for (XoApDocument* document : manager->documents())
            documents.push_back(document);
}

// Returns the block of the reference that is being edited in the document; null if there is none.
static XoDbObjectId editedReference(const XoApDocument* document) {
    const XoApLongTransactionManager* manager = xoapLongTransactionManagerPtr();
    const XoDbOpened<XoDbLongTransaction> edit(manager ? manager->current(document) : XoDbObjectId());
    return edit && edit->type() == XoDbLongTransaction::kExternalReference ? edit->originBlock() : XoDbObjectId();
}

bool isExternalReferenceEditActive(const XoDbDatabase* database) {
    std::vector<XoApDocument*> documents;
    getOpenDocuments(documents);
    return std::ranges::any_of(documents, [&](const XoApDocument* document) {
        return (!database || document->database() == database) && !editedReference(document).isNull();
    });
}

XoDbDatabase* getReferenceEditDatabase() {
    const XoApDocManager* manager = xoapDocManager();
    XoDbDatabase* edited = manager ? editedReference(manager->curDocument()).database() : nullptr;
    return edited ? edited : xodbWorkingDatabase();
}

template <class Item>
static void makeUnique(std::vector<Item>& items) {
    std::ranges::sort(items, std::less<Item>());
    items.erase(std::unique(items.begin(), items.end()), items.end());
}

void getUniqueDatabases(const XoDbObjectIdArray& ids, std::vector<XoDbDatabase*>& databases) {
    for (const XoDbObjectId id : ids)
        databases.push_back(id.database());
    makeUnique(databases);
}
void getUniqueClasses(const XoDbObjectIdArray& ids, std::vector<XoRxClass*>& classes) {
    for (const XoDbObjectId id : ids)
        classes.push_back(id.runtimeClass());
    makeUnique(classes);
}

bool isUnitCode30Or31(const XoDbDatabase* database) {
    const int unit = zelBaseUnitCode(database ? database : xodbWorkingDatabase());
    return unit == Zel::kFoot || unit == Zel::kInch;
}
bool currentFileIsNotDxf(const XoDbDatabase* database) {
    return Zelu::isNotDxfDocument(database);
}
