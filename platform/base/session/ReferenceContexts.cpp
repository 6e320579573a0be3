/*
 * Finds the drawings behind external reference blocks, and ends and makes the contexts that say
 * which operation is running.
 */
#include "base/session/ReferenceContexts.h"

#include "base/app/Decorators.h"
#include "host/db/Opened.h"
#include "host/db/tables/BlockTableRecord.h"

ZEL_CLASS_BODY(ZelDbRefPlaceholderContext, XoRxObject, nullptr)

void ZelDbRefPlaceholderContext::resolve(const XoDbObjectIdArray& items, XoArray<XoDbDatabase*>& databases) {
    for (XoDbObjectId item : items) {
        const XoDbOpened<XoDbBlockTableRecord> block(item);
        XoDbDatabase* db = block ? block->referenceDatabase() : nullptr;
        // The list may already hold drawings from the caller, and those are not added again
        // either.
        if (db && !databases.contains(db))
            databases.append(db);
    }
}

void ZelReferenceContextManager::endContext(bool) {
    if (!m_stack.empty())
        m_stack.pop_back();
}

// Both arguments are ignored, and the caller owns the result.
ZelDbRefPlaceholderContext* zelBaseNewDatabaseContext(void*, XoDbDatabase*) {
    return new ZelDbRefPlaceholderContext(ZelDbRefPlaceholderContext::kDatabaseKind);
}
