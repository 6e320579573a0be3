/*
 * Reads style drawings into memory once and hands out the same database for later requests.
 * getDatabase looks a path up and has readStyleFile load it on a miss, which also makes the
 * hatches in its blocks non-associative. The single instance registers as an editor reactor, so
 * that quitWillStart can drop the databases before the host goes away. Callers get plain pointers
 * that stay owned by the cache and end with quitWillStart or release.
 */
#include "styles/browser/DatabaseCache.h"

#include "base/data/Access.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Hatch.h"
#include "host/ed/Editor.h"

using Volo::ErrorStatus;

namespace {

std::unique_ptr<ZelDiImpDatabaseCache> theCache;

// An entity that cannot be opened ends the work with its status. A hatch that cannot be upgraded
// for writing is skipped and stays associative.
ErrorStatus detachHatches(XoDbObjectId blockId) {
    const XoDbOpened<XoDbBlockTableRecord> block(blockId);
    if (!block)
        return block.status();
    for (const XoDbObjectId id : block->entityIds()) {
        const XoDbOpened<XoDbEntity> entity(id);
        if (!entity)
            return entity.status();
        auto* const hatch = xoCast<XoDbHatch>(entity.get());
        if (hatch && hatch->isAssociative() && hatch->upgradeOpen() == ErrorStatus::Ok)
            hatch->setAssociative(false);
    }
    return ErrorStatus::Ok;
}

}  // namespace

ZelDiImpDatabaseCache& ZelDiImpDatabaseCache::instance() {
    if (!theCache)
        theCache = std::make_unique<ZelDiImpDatabaseCache>();
    return *theCache;
}

void ZelDiImpDatabaseCache::release() {
    theCache.reset();
}

ZelDiImpDatabaseCache::ZelDiImpDatabaseCache() {
    if (XoEditor* editor = xoedEditor())
        editor->addReactor(this);
}

ZelDiImpDatabaseCache::~ZelDiImpDatabaseCache() = default;

void ZelDiImpDatabaseCache::quitWillStart() {
    m_databases.clear();
    xoedEditor()->removeReactor(this);
}

XoDbDatabase* ZelDiImpDatabaseCache::getDatabase(const ZelRmCString& path) {
    // Paths that differ only in case share one entry. A hit is returned without looking at the
    // file, so later changes on disk do not show.
    const std::wstring key = xoUpper(path);
    if (const auto found = m_databases.find(key); found != m_databases.end())
        return found->second.get();
    auto db = std::make_unique<XoDbDatabase>(XoDbDatabaseOptions{.defaultContents = false, .withoutDocument = true});
    // A failed read is not stored, so the next request for the path tries again.
    if (readStyleFile(db.get(), path) != ErrorStatus::Ok)
        return nullptr;
    return m_databases.emplace(key, std::move(db)).first->second.get();
}

// Returns the first failure and skips the remaining steps. The hatches come last, because the
// blocks exist only after the drawing has been read. On failure the database may be partly
// processed, and getDatabase discards it.
ErrorStatus ZelDiImpDatabaseCache::readStyleFile(XoDbDatabase* db, const ZelRmCString& path) {
    if (!db)
        return ErrorStatus::NoDatabase;
    if (path.isEmpty())
        return ErrorStatus::EmptyPath;
    ErrorStatus status = db->readDwgFile(path.c_str());
    if (status == ErrorStatus::Ok)
        status = db->closeInput();
    if (status != ErrorStatus::Ok)
        return status;
    for (const XoDbObjectId block : Zel::objectsOfClass(db, XoDbBlockTableRecord::desc()))
        if (status = detachHatches(block); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}
