// Carries a document, a transaction and the locked external references through a series of changes to property sets.
//
// The caller either brackets the series with a transaction, or saves `xrefLocks()` at its end. References that the
// context's own lock set still holds when the context is destroyed are released without saving.
#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "util/transfer/XrefWriteLock.h"

class XoApDocument;
class ZelDocLockWrite;

class ZelScheduleDataEditContext {
public:
    // The values are those that zelIsNestedLevelEligible takes. In every mode but the last, changes are limited to the
    // document's drawing and its external references.
    enum Mode : int32_t { kWhereHeld = 1, kAnyDrawing = 3 };

    explicit ZelScheduleDataEditContext(XoApDocument* document);
    ~ZelScheduleDataEditContext();
    ZelScheduleDataEditContext(const ZelScheduleDataEditContext&) = delete;
    ZelScheduleDataEditContext& operator=(const ZelScheduleDataEditContext&) = delete;

    XoApDocument* document() const { return m_document; }
    int32_t mode() const { return m_mode; }
    void setMode(int32_t mode) { m_mode = mode; }

    ZelXrefWriteLockSet& xrefLocks() { return *m_locks; }
    void useXrefLocks(ZelXrefWriteLockSet& locks) { m_locks = &locks; }  // not owned

    void startTransaction();
    void endTransaction();    // also saves and releases the references
    void abortTransaction();  // also releases them without saving

    // Without a document both do nothing. They return InvalidInput if the lock is already, or is not, held.
    Volo::ErrorStatus lockDocument();
    Volo::ErrorStatus unlockDocument();

    // For callers that change an object themselves. Only one edit runs at a time.
    ZelXrefWriteLock::Result beginXrefEdit(XoDbObjectId object);
    void endXrefEdit(XoDbObjectId object);

private:
    bool liesInReference(XoDbObjectId object) const;

    XoApDocument* m_document;
    ZelXrefWriteLockSet m_ownLocks;
    ZelXrefWriteLockSet* m_locks = &m_ownLocks;
    int32_t m_mode = kWhereHeld;
    bool m_isInTransaction = false, m_isEditing = false;
    std::unique_ptr<ZelDocLockWrite> m_documentLock;
};
