/*
 * Copies in two steps: the entities are written from the source into a temporary drawing, which is
 * then inserted into the target. The other objects aren't passed to wblock; they go to the
 * session's copy context, which is prepared before the writing and reset when the copy is over. In
 * replacing mode, a third step clones the blocks and materials that those other objects use.
 * copyObjectsToDatabase does all this in one call, and ZelObjectCopier adds optional transactions,
 * the current document and the pausing of updates.
 */
#include "util/transfer/ObjectCopier.h"

#include "base/data/CopyContext.h"
#include "base/relations/Updates.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/OwnSymbolsScope.h"
#include "host/db/TransactionScope.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/tables/Styles.h"
#include "util/documents/DocLockWrite.h"
#include "util/documents/Documents.h"
#include "util/text/CoreTexts.h"
#include "util/transfer/References.h"

using Volo::ErrorStatus;

namespace {

constexpr int kCouldNotInsert = 11719, kCouldNotWrite = 11720;
constexpr uint32_t kReplacingMode = 1;

struct SortedIds {
    XoDbObjectIdArray entities, others;
};
// Keeps the order of the ids within each list. Ids whose object can't be opened are left out
// without an error.
SortedIds sortOut(const XoDbObjectIdArray& ids) {
    SortedIds sorted;
    for (const XoDbObjectId id : ids)
        if (const XoDbOpened<XoDbObject> object(id); object)
            (object->isKindOf(XoDbEntity::desc()) ? sorted.entities : sorted.others).append(id);
    return sorted;
}

// Prepares the product's copy context for the objects to copy, and resets it after the copy. The context can be null.
class PreparedContext {
public:
    PreparedContext(const XoDbObjectIdArray& ids, const XoRxClass* objectClass, uint32_t mode, bool cloneFlag)
        : m_context(zelBaseSession() ? zelBaseSession()->copyContext() : nullptr) {
        if (!m_context)
            return;
        // Reset before as well as after the copy, so that nothing from an earlier use is mixed in.
        m_context->reset();
        m_context->prepare(ids, objectClass, mode, cloneFlag);
    }
    // Runs on every way out. Both callers create this object before they insert, so the context
    // stays prepared until the insertion and the replacement are over.
    ~PreparedContext() {
        if (m_context)
            m_context->reset();
    }
    // The destructor of a copy would reset the context while the first object still needs it.
    PreparedContext(const PreparedContext&) = delete;
    PreparedContext& operator=(const PreparedContext&) = delete;

    explicit operator bool() const { return m_context != nullptr; }

    ErrorStatus write(XoDbDatabase* source, const XoDbObjectIdArray& entities, bool flag,
                      std::unique_ptr<XoDbDatabase>& written) const {
        // The flag is changed only for the writing and then put back, even if the writing fails.
        // Without a context, `flag` has no effect.
        const bool formerFlag = m_context && m_context->flag();
        if (m_context)
            m_context->setFlag(flag);
        const XoDbOwnSymbolsScope originalNames(*source);
        XoDbDatabase* made = nullptr;
        const ErrorStatus status = source->wblock(made, entities, XoGePoint3d());
        // Takes ownership before anyone looks at the status, so that a drawing handed over by a
        // failed call is deleted too.
        written.reset(made);
        if (m_context)
            m_context->setFlag(formerFlag);
        return status;
    }

private:
    ZelCopyContext* m_context;
};

// Marks the target's data as `inserting` just for the duration of the call, whether it succeeds or
// not. If the session has no data for the target, the insertion runs unmarked.
ErrorStatus insertQuietly(XoDbDatabase* target, XoDbDatabase* written) {
    ZelDatabaseDataZelBase* const data = zelBaseSession() ? zelBaseSession()->databaseData(target) : nullptr;
    if (data)
        data->inserting = true;
    const ErrorStatus status = target->insert(XoGeMatrix3d(), written, false);
    if (data)
        data->inserting = false;
    return status;
}

// The mode, the caller's option and the user's setting must all agree. If the application isn't
// found, the setting counts as on.
bool mayReplace(uint32_t mode, bool allowOverwrite) {
    const ZelAppVrk* const app = zelBaseFindApp(kZelCoreName);
    return mode == kReplacingMode && allowOverwrite &&
           (!app || app->userSettings()->getBool(L"Preferences", L"AllowXoDbObjectOverwriting", true));
}

ErrorStatus replaceBlocksAndMaterials(XoDbDatabase* target, const XoDbObjectIdArray& ids) {
    Zelu::IdsByOwner found;
    ErrorStatus status = Zelu::collectBlocksAndMaterials(target, ids, found);
    // A clone call takes a single owner, so blocks and materials are cloned separately. A failure
    // doesn't stop the other group, and the first error is the one returned.
    for (const auto& [owner, needed] : found) {
        XoDbIdMapping mapping;
        const ErrorStatus cloned = target->wblockCloneObjects(needed, owner, mapping, XoDbDatabase::kReplaceExisting);
        if (status == ErrorStatus::Ok)
            status = cloned;
    }
    return status;
}

}  // namespace

// The keys of `found` are ids in the target, while the ids below them are those of the objects to
// clone. The search starts from what the given objects refer to, not from the objects themselves.
// New ids are added to whatever `found` already holds.
ErrorStatus Zelu::collectBlocksAndMaterials(XoDbDatabase* target, const XoDbObjectIdArray& ids, IdsByOwner& found) {
    if (!target)
        return ErrorStatus::InvalidInput;
    XoDbIdMapping reachable;
    for (const XoDbObjectId id : ids) {
        XoDbObjectIdArray references;
        collectReferences(id, references);  // ignored: an unreadable object has no references
        for (const XoDbObjectId reference : references)
            addReachableObjects(reference, reachable);
    }
    for (const XoDbIdPair& pair : reachable) {
        const XoDbOpened<XoDbObject> object(pair.key);
        const auto* const block = xoCast<XoDbBlockTableRecord>(object.get());
        if (block && !block->isLayout() &&
            !block->isAnonymous())  // layouts and anonymous blocks are never replaced by name
            found[target->tableId(XoDbTable::Blocks)].append(pair.key);
        else if (xoCast<XoDbMaterial>(object.get()))
            found[target->dictionaryId(XoDbHostDictionary::Materials)].append(pair.key);
    }
    return ErrorStatus::Ok;
}

ErrorStatus Zelu::copyObjectsToDatabase(XoDbDatabase* source, const XoDbObjectIdArray& ids,
                                        const XoRxClass* objectClass, uint32_t mode, XoDbDatabase* target,
                                        bool allowOverwrite, bool contextFlag, bool cloneFlag) {
    if (!source || !target)
        return ErrorStatus::InvalidInput;
    ZelDocLockWrite access(source);
    if (access.lock(true) != ErrorStatus::Ok)
        return ErrorStatus::LockFailed;
    const SortedIds sorted = sortOut(ids);
    const PreparedContext context(sorted.others, objectClass, mode, cloneFlag);
    std::unique_ptr<XoDbDatabase> written;
    ErrorStatus status = context.write(source, sorted.entities, contextFlag, written);
    if (status != ErrorStatus::Ok) {
        zelPrint(kCouldNotWrite);
        zelBaseReportStatus(status);
        return status;
    }
    // The target is locked only after the source has been written, so a failure up to here leaves
    // it unchanged.
    status = access.lock(target, true);
    if (status != ErrorStatus::Ok)
        return status;
    status = insertQuietly(target, written.get());
    if (status != ErrorStatus::Ok) {
        // A refused insertion gets no general message, only the report of its status.
        if (status != ErrorStatus::InsertRefused)
            zelPrint(kCouldNotInsert);
        zelBaseReportStatus(status);
        return status;
    }
    return mayReplace(mode, allowOverwrite) ? replaceBlocksAndMaterials(target, sorted.others) : status;
}

ErrorStatus ZelObjectCopier::copyObjects(XoDbDatabase* source, XoDbDatabase* target, const XoDbObjectIdArray& ids,
                                         const XoRxClass* objectClass, bool cloneFlag) {
    if (!source || !target || !objectClass)
        return ErrorStatus::InvalidInput;
    if (ids.isEmpty())
        return ErrorStatus::NotApplicable;
    const SortedIds sorted = sortOut(ids);
    const PreparedContext context(sorted.others, objectClass, m_mode, cloneFlag);
    // Unlike copyObjectsToDatabase, this can't go on without a context. insert() relies on the
    // check, because it uses the session without testing it for null.
    if (!context)
        return ErrorStatus::InvalidInput;

    // Declared outside the block, because it must outlive the source's lock and transaction, which
    // end before the target is locked.
    std::unique_ptr<XoDbDatabase> written;
    {
        std::optional<XoDbTransactionScope> reading;
        if (m_useTransactions && reading.emplace(*source).status() != ErrorStatus::Ok)
            return ErrorStatus::InvalidInput;
        ZelDocLockWrite access(source);
        if (access.lock(true) != ErrorStatus::Ok)
            return ErrorStatus::LockFailed;
        const ErrorStatus status = context.write(source, sorted.entities, m_contextFlag, written);
        if (status != ErrorStatus::Ok)
            return status;
    }

    ZelDocLockWrite access(target);
    // A database without a document is only locked, as there is nothing to make current.
    ErrorStatus status = Zelu::findDocumentOfDatabase(target) ? access.lockAndSetCurrent(true) : access.lock(true);
    if (status != ErrorStatus::Ok)
        return status;
    // Declared after `access`, so it is destroyed first: on a return before end(), the insertion
    // is undone while the target is still locked.
    std::optional<XoDbTransactionScope> writing;
    if (m_useTransactions && writing.emplace(*target).status() != ErrorStatus::Ok)
        return ErrorStatus::InvalidInput;
    status = insert(target, written.get());
    if (status == ErrorStatus::InsertRefused)
        zelBaseReportStatus(status);
    if (status != ErrorStatus::Ok)
        return status;
    // A failed replacement is returned to the caller but doesn't undo the insertion, since end()
    // is called all the same.
    if (mayReplace(m_mode, m_allowOverwrite))
        status = replaceBlocksAndMaterials(target, sorted.others);
    if (writing)
        writing->end();
    return status;
}

ErrorStatus ZelObjectCopier::insert(XoDbDatabase* target, XoDbDatabase* written) const {
    // Null if the flag is on; the updates then run as usual.
    ZelUpdateController* const updates = m_contextFlag ? nullptr : zelBaseSession()->updates(target);
    if (updates)
        updates->pause();
    const ErrorStatus status = insertQuietly(target, written);
    // notify is called only after a success, and while the updates are still paused. resume must
    // also follow a failure, or they would stay paused.
    if (updates && status == ErrorStatus::Ok)
        updates->notify();
    if (updates)
        updates->resume();
    return status;
}
