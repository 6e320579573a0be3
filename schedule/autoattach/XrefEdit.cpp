/*
 * Begins an edit of an external reference's file and ties its end or release to a scope.
 */
#include "schedule/autoattach/XrefEdit.h"

#include "host/db/Database.h"
#include "util/transfer/XrefWriteLock.h"

ZelXrefEdit::ZelXrefEdit(ZelXrefWriteLockSet* locks, const XoDbDatabase* drawing) {
    if (!locks || !drawing || drawing->xrefBlockId().isNull())
        return;
    // Read before beginEdit changes it. An edit already under way is not this scope's to end or
    // release, so m_locks stays null.
    const bool wasEditing = locks->isEditing();
    m_isRefused = locks->beginEdit(drawing->xrefBlockId()) != ZelXrefWriteLock::kDone;
    if (!m_isRefused && !wasEditing)
        m_locks = locks;
}

ZelXrefEdit::~ZelXrefEdit() {
    if (m_locks)
        m_locks->releaseCurrent();
}

Volo::ErrorStatus ZelXrefEdit::finish(Volo::ErrorStatus status) {
    if (m_locks && status == Volo::ErrorStatus::Ok)
        std::exchange(m_locks, nullptr)->endEdit();
    return status;
}
