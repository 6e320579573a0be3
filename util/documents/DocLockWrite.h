// Write access to a drawing for the length of a scope, whatever document the host is busy with:
//
//   ZelDocLockWrite access(database);
//   if (access.lockAndSetCurrent(true) == Volo::ErrorStatus::Ok) ...   // the end of the scope brings everything back
#pragma once

#include "host/rx/ErrorStatus.h"

class XoApDocument;
class XoDbDatabase;

class ZelDocLockWriteBase {
public:
    virtual ~ZelDocLockWriteBase() = default;
    virtual Volo::ErrorStatus lock(XoDbDatabase* database, bool prompt) = 0;
    virtual Volo::ErrorStatus lock(bool prompt) = 0;
    virtual Volo::ErrorStatus lockAndSetCurrent(bool prompt) = 0;
    virtual Volo::ErrorStatus unlock() = 0;
};

// The target is a drawing with its document. One that is in no document needs no lock; it is made the working database
// instead. Failures to lock, unlock and go back are printed.
class ZelDocLockWrite : public ZelDocLockWriteBase {
public:
    // Nothing is locked yet. Without a target everything answers Ok and does nothing.
    ZelDocLockWrite() : ZelDocLockWrite(static_cast<XoDbDatabase*>(nullptr)) {}
    explicit ZelDocLockWrite(XoDbDatabase* database);
    explicit ZelDocLockWrite(XoApDocument* document);
    ZelDocLockWrite(const ZelDocLockWrite&) = delete;
    ZelDocLockWrite& operator=(const ZelDocLockWrite&) = delete;
    ~ZelDocLockWrite() override;  // as unlockAndRestore

    // A document that is locked for writing already, as by a running command, is left alone, also at the end.
    Volo::ErrorStatus lock(bool prompt) override;
    // Locks, and makes the document the current one; its window stays where it is. For the current document `prompt`
    // counts as true.
    Volo::ErrorStatus lockAndSetCurrent(bool prompt) override;
    Volo::ErrorStatus unlock() override;

    // The same for another target from now on. The old one is unlocked first; if that fails it stays the target.
    Volo::ErrorStatus lock(XoDbDatabase* database, bool prompt) override;
    virtual Volo::ErrorStatus lock(XoApDocument* document, bool prompt);
    virtual Volo::ErrorStatus lockAndSetCurrent(XoApDocument* document, bool prompt);
    virtual Volo::ErrorStatus lockAndSetCurrent(XoDbDatabase* database, bool prompt);

    // Also makes current again what was current when the object was made. Nothing of that happens while the document
    // can't be unlocked.
    virtual Volo::ErrorStatus unlockAndRestore();

    static void displayError(Volo::ErrorStatus status);  // prints its text; nothing for Ok

private:
    Volo::ErrorStatus retarget(XoDbDatabase* database, XoApDocument* document);
    Volo::ErrorStatus restore();

    XoDbDatabase* m_database;
    XoApDocument* m_document;
    bool m_isLocked = false, m_isMadeCurrent = false, m_isWorkingDatabaseSwitched = false;  // what is to be undone
    XoApDocument* m_previousDocument;
    XoDbDatabase* m_previousWorkingDatabase;
};
