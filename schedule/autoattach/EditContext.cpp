/*
 * Tracks the state of a series of edits: whether a transaction runs, whether an object is being
 * edited, and whether the document is locked. Transactions and reference locks end together,
 * either saved or dropped. Editing an object locks its external reference only if the object lies
 * outside the document's drawing.
 */
#include "schedule/autoattach/EditContext.h"

#include "host/ap/Document.h"
#include "host/db/Database.h"
#include "host/db/TransactionManager.h"
#include "util/documents/DocLockWrite.h"

using Volo::ErrorStatus;

ZelScheduleDataEditContext::ZelScheduleDataEditContext(XoApDocument* document) : m_document(document) {
    m_ownLocks.setInTransaction(false);
}

// Defined here because the header only declares ZelDocLockWrite, and unique_ptr needs the full
// type to delete it.
ZelScheduleDataEditContext::~ZelScheduleDataEditContext() = default;

void ZelScheduleDataEditContext::startTransaction() {
    // Calls do not nest: a second start does nothing, and one end closes the transaction. If the
    // start fails the flag stays false, and ending or aborting has no effect.
    if (!m_isInTransaction && m_document)
        m_isInTransaction = m_document->database()->transactionManager()->start() == ErrorStatus::Ok;
}

void ZelScheduleDataEditContext::endTransaction() {
    if (!std::exchange(m_isInTransaction, false))
        return;
    m_document->database()->transactionManager()->end();
    // The references are written only after the transaction has ended, so the files receive its
    // finished changes.
    m_locks->saveAndReleaseAll();
}

void ZelScheduleDataEditContext::abortTransaction() {
    if (!std::exchange(m_isInTransaction, false))
        return;
    m_document->database()->transactionManager()->abort();
    m_locks->releaseAll();
}

ErrorStatus ZelScheduleDataEditContext::lockDocument() {
    if (m_documentLock)
        return ErrorStatus::InvalidInput;
    if (!m_document)
        return ErrorStatus::Ok;
    auto lock = std::make_unique<ZelDocLockWrite>(m_document);
    const ErrorStatus status = lock->lock(true);
    // The lock is kept only on success; otherwise the local pointer destroys it on return.
    if (status == ErrorStatus::Ok)
        m_documentLock = std::move(lock);
    return status;
}

ErrorStatus ZelScheduleDataEditContext::unlockDocument() {
    if (m_document && !m_documentLock)
        return ErrorStatus::InvalidInput;
    m_documentLock.reset();
    return ErrorStatus::Ok;
}

bool ZelScheduleDataEditContext::liesInReference(XoDbObjectId object) const {
    // The mode is tested first, which also keeps a null document from being used in kAnyDrawing
    // mode.
    return m_mode != kAnyDrawing && object.database() != m_document->database();
}

ZelXrefWriteLock::Result ZelScheduleDataEditContext::beginXrefEdit(XoDbObjectId object) {
    if (!object.isValid() || m_isEditing || (m_mode != kAnyDrawing && !m_document))
        return ZelXrefWriteLock::kRefused;
    const ZelXrefWriteLock::Result result =
        liesInReference(object) ? m_locks->beginEdit(object.database()->xrefBlockId()) : ZelXrefWriteLock::kDone;
    // Set even when no reference had to be locked, so every successful begin needs its endXrefEdit
    // before the next one.
    m_isEditing = result == ZelXrefWriteLock::kDone;
    return result;
}

void ZelScheduleDataEditContext::endXrefEdit(XoDbObjectId object) {
    if (object.isNull() || !m_isEditing || (m_mode != kAnyDrawing && !m_document))
        return;
    // Works out anew whether a lock was taken. Pass the same object as at the start and leave the
    // mode unchanged in between, or the reference's edit stays open.
    if (liesInReference(object))
        m_locks->endEdit();
    m_isEditing = false;
}
