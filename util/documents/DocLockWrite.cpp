/*
 * Holds a write lock on a document, together with an undo controller, and can make the document or
 * its database current for a while. An object remembers the document and working database found at
 * the start; its destructor unlocks and then switches back to them. Targets can be given as a
 * database or a document, and a change of target passes through retarget, which first releases the
 * old lock. Because a drawing can be closed in the meantime, locking and unlocking first compare
 * the stored target with the living drawings.
 */
#include "util/documents/DocLockWrite.h"

#include "base/app/Messages.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "system/process/Memory.h"
#include "util/documents/UndoController.h"

using Volo::ErrorStatus;

namespace {

constexpr int kWriteModes = XoApLock::AutoWrite | XoApLock::Write | XoApLock::ExclusiveWrite;

ErrorStatus reported(ErrorStatus status) {
    ZelDocLockWrite::displayError(status);
    return status;
}

XoApDocument* documentOf(XoDbDatabase* database) {
    return database && xoapDocManager() ? xoapDocManager()->ownDocument(database) : nullptr;
}

// Drawing numbers are never reused, but addresses are.
uint32_t numberOf(const XoDbDatabase* database) {
    return database ? database->number() : 0;
}

bool isLiving(const XoDbDatabase* database) {
    return std::ranges::find(xodbLivingDatabases(), database) != xodbLivingDatabases().end();
}

}  // namespace

ZelDocLockWrite::ZelDocLockWrite(XoDbDatabase* database)
    : m_database(database),
      m_document(documentOf(database)),
      m_drawingNumber(numberOf(database)),
      m_previousDocument(xoapCurrentDocument()),
      m_previousWorkingDatabase(xodbHostApplicationServices()->workingDatabase()) {}

ZelDocLockWrite::ZelDocLockWrite(XoApDocument* document) : ZelDocLockWrite() {
    m_document = document;
    m_database = document ? document->database() : nullptr;
    m_drawingNumber = numberOf(m_database);
}

ZelDocLockWrite::~ZelDocLockWrite() {
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);
    // If unlocking fails, nothing is switched back.
    if (ZelDocLockWrite::unlock() == ErrorStatus::Ok)
        restore();
}

void ZelDocLockWrite::displayError(ErrorStatus status) {
    zelBaseReportStatus(status);
}

bool ZelDocLockWrite::isTargetClosed() const {
    // The order matters: number() may be read only after the address was found among the living
    // drawings, since the pointer may dangle. If drawing 7 was closed and drawing 9 now has its
    // address, the numbers differ and the target counts as closed. Without a database this is
    // never the case.
    return m_database &&
           !(isLiving(m_database) && m_database->number() == m_drawingNumber && documentOf(m_database) == m_document);
}

ErrorStatus ZelDocLockWrite::lock(bool prompt) {
    if (isTargetClosed())
        return ErrorStatus::NullPointer;
    // A drawing without a document needs no lock. If a write mode is already held, m_isLocked
    // stays as it is, so unlock won't release a lock that this object didn't take.
    if (!m_document || (m_document->ownLockMode() & kWriteModes))
        return ErrorStatus::Ok;
    const ErrorStatus status = xoapDocManager()->lockDocument(m_document, XoApLock::Write, nullptr, nullptr, prompt);
    if (status == ErrorStatus::Ok) {
        m_isLocked = true;
        // Created only once the lock is held; unlock destroys it before giving the lock back.
        m_undoStep = std::make_unique<ZelUndoController>(m_database);
    }
    return reported(status);
}

ErrorStatus ZelDocLockWrite::lockAndSetCurrent(bool prompt) {
    if (isTargetClosed())
        return ErrorStatus::NullPointer;
    if (!m_document) {
        // There is no document to lock or activate here, so only the working database changes.
        if (m_database) {
            xodbHostApplicationServices()->setWorkingDatabase(m_database);
            m_isWorkingDatabaseSwitched = true;
        }
        return ErrorStatus::Ok;
    }
    if (m_document == xoapDocManager()->curDocument())
        return lock(true);
    ErrorStatus status = lock(prompt);
    if (status != ErrorStatus::Ok)
        return status;
    status = xoapDocManager()->setCurDocument(m_document);
    // An earlier successful switch stays recorded even if this one fails, so that restore still
    // goes back.
    m_isMadeCurrent = m_isMadeCurrent || status == ErrorStatus::Ok;
    return status;
}

ErrorStatus ZelDocLockWrite::unlock() {
    m_undoStep.reset();
    // For a closed target the lock is simply forgotten, because m_document may no longer be valid,
    // and the result is Ok.
    m_isLocked = m_isLocked && !isTargetClosed();
    if (!m_document || !m_isLocked)
        return ErrorStatus::Ok;
    const ErrorStatus status = xoapDocManager()->unlockDocument(m_document);
    // After a failure the lock stays recorded, so a later call tries again.
    m_isLocked = status != ErrorStatus::Ok;
    return reported(status);
}

// Changes the target only if the old lock could be released. The remembered previous document and
// working database stay untouched, so restore returns to the state before the first target.
ErrorStatus ZelDocLockWrite::retarget(XoDbDatabase* database, XoApDocument* document) {
    const ErrorStatus status = unlock();
    if (status == ErrorStatus::Ok) {
        m_isLocked = false;
        m_database = database;
        m_document = document;
        m_drawingNumber = numberOf(database);
    }
    return status;
}

ErrorStatus ZelDocLockWrite::lock(XoDbDatabase* database, bool prompt) {
    // With the same target, a lock already held stays in place.
    const ErrorStatus status = database == m_database ? ErrorStatus::Ok : retarget(database, documentOf(database));
    return status == ErrorStatus::Ok ? lock(prompt) : status;
}
ErrorStatus ZelDocLockWrite::lock(XoApDocument* document, bool prompt) {
    const ErrorStatus status =
        document == m_document ? ErrorStatus::Ok : retarget(document ? document->database() : nullptr, document);
    return status == ErrorStatus::Ok ? lock(prompt) : status;
}
ErrorStatus ZelDocLockWrite::lockAndSetCurrent(XoDbDatabase* database, bool prompt) {
    const ErrorStatus status = database == m_database ? ErrorStatus::Ok : retarget(database, documentOf(database));
    return status == ErrorStatus::Ok ? lockAndSetCurrent(prompt) : status;
}
ErrorStatus ZelDocLockWrite::lockAndSetCurrent(XoApDocument* document, bool prompt) {
    const ErrorStatus status =
        document == m_document ? ErrorStatus::Ok : retarget(document ? document->database() : nullptr, document);
    return status == ErrorStatus::Ok ? lockAndSetCurrent(prompt) : status;
}

ErrorStatus ZelDocLockWrite::unlockAndRestore() {
    const ErrorStatus status = unlock();
    return status == ErrorStatus::Ok ? restore() : status;
}

// After a change of target, both the document and the working database may need to be restored. The working database
// comes last, because changing the document sets it. If the previous document was closed, the active one becomes
// current.
ErrorStatus ZelDocLockWrite::restore() {
    ErrorStatus status = ErrorStatus::Ok;
    // Read before m_isMadeCurrent is cleared below.
    const bool restoresWorkingDatabase = m_isMadeCurrent || m_isWorkingDatabaseSwitched;
    if (XoApDocManager* const manager = xoapDocManager(); manager && m_isMadeCurrent) {
        XoApDocument* const previous =
            manager->isOpen(m_previousDocument) ? m_previousDocument : manager->activeDocument();
        status = previous ? manager->setCurDocument(previous) : ErrorStatus::Ok;
        // Stays set after a failure, so restore can be repeated; the working database is then left
        // alone too.
        m_isMadeCurrent = status != ErrorStatus::Ok;
    }
    if (restoresWorkingDatabase && status == ErrorStatus::Ok) {
        // The previous database may have been closed, in which case the present one stays.
        if (isLiving(m_previousWorkingDatabase))
            xodbHostApplicationServices()->setWorkingDatabase(m_previousWorkingDatabase);
        m_isWorkingDatabaseSwitched = false;
    }
    return reported(status);
}
