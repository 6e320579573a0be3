/*
 * When a block reference is appended to the watched drawing and its block stands for another
 * drawing, notes the current display configuration of that other drawing under the id of the
 * reference. The notes wait in the drawing's data: the start of XATTACH empties them, and the end
 * of XATTACH or -XATTACH applies them.
 */
#include "app/reactors/BlockRefDatabaseReactor.h"

#include "app/documents/CoreDatabaseData.h"
#include "base/data/Dictionaries.h"
#include "base/display/DisplayManager.h"
#include "base/display/DisplayObjects.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelBlockRefDatabaseReactor, XoDbDatabaseReactor, nullptr)

namespace {

XoDbDatabase* drawingBehind(const XoDbBlockReference& reference) {
    const XoDbOpened<XoDbBlockTableRecord> block(reference.blockTableRecord());
    return block ? block->referenceDatabase() : nullptr;
}

// Whether the drawing has more than the one configuration that every drawing gets.
bool hasOwnConfigurations(XoDbDatabase* db) {
    const XoDbObjectId id = Zel::namedDictionaryId(ZelDbDispRepConfig::kDictionary, db);
    if (id.isErased())
        return false;
    const XoDbOpened<XoDbDictionary> configurations(id);
    // A dictionary that can't be opened counts as having own configurations, so nothing is noted.
    // With one entry the result is false, with two it is true.
    return !configurations || configurations->size() >= 2;
}

}  // namespace

ZelBlockRefDatabaseReactor::ZelBlockRefDatabaseReactor(XoDbDatabase* db) {
    if (db)
        db->addReactor(this);
}

void ZelBlockRefDatabaseReactor::objectAppended(XoDbDatabase* db, const XoDbObject* object) {
    const auto* reference = xoCast<XoDbBlockReference>(object);
    XoDbDatabase* source = reference ? drawingBehind(*reference) : nullptr;
    ZelDatabaseDataZelCore* data = source ? ZelDatabaseDataZelCore::of(db) : nullptr;
    if (data && !hasOwnConfigurations(db))
        data->pendingXrefDisplayConfigurations[reference->id()] = zelBaseCurrentDisplayConfiguration(source);
}
