// Locks a drawing for writing for the length of a scope, whichever document is current. What is changed meanwhile is
// one undo step of that drawing, or a part of the command that is running in it:
//
//   ZelDocLockWrite access(database);
//   if (access.lockAndSetCurrent(true) == Volo::ErrorStatus::Ok) ...   // restored at the end of the scope
#pragma once

#include <memory>

#include "host/rx/ErrorStatus.h"

class XoApDocument;
class XoDbDatabase;
class ZelUndoController;

class ZelDocLockWriteBase {
public:
    virtual ~ZelDocLockWriteBase() = default;
    virtual Volo::ErrorStatus lock(XoDbDatabase* database, bool prompt) = 0;
    virtual Volo::ErrorStatus lock(bool prompt) = 0;
    virtual Volo::ErrorStatus lockAndSetCurrent(bool prompt) = 0;
    virtual Volo::ErrorStatus unlock() = 0;
};

// The target is a drawing and its document. A drawing without a document needs no lock; making it current only makes it
// the working database. Failures to lock, unlock or restore are printed. Once the drawing has been closed, locking
// returns NullPointer, and unlocking has nothing to do.
class ZelDocLockWrite : public ZelDocLockWriteBase {
public:
    // The constructors don't lock yet. Without a target, every operation does nothing and returns Ok.
    ZelDocLockWrite() : ZelDocLockWrite(static_cast<XoDbDatabase*>(nullptr)) {}
    explicit ZelDocLockWrite(XoDbDatabase* database);
    explicit ZelDocLockWrite(XoApDocument* document);
    ZelDocLockWrite(const ZelDocLockWrite&) = delete;
    ZelDocLockWrite& operator=(const ZelDocLockWrite&) = delete;
    ~ZelDocLockWrite() override;  // calls unlockAndRestore

    // Does nothing if the document is already locked for writing, for example by a running command. That lock is then
    // also kept at the end.
    Volo::ErrorStatus lock(bool prompt) override;
    // Also makes the document the current one, but doesn't activate its window. For the current document, `prompt` is
    // always treated as true.
    Volo::ErrorStatus lockAndSetCurrent(bool prompt) override;
    Volo::ErrorStatus unlock() override;

    // These switch to another target. The old one is unlocked first; if that fails, it remains the target.
    Volo::ErrorStatus lock(XoDbDatabase* database, bool prompt) override;
    virtual Volo::ErrorStatus lock(XoApDocument* document, bool prompt);
    virtual Volo::ErrorStatus lockAndSetCurrent(XoApDocument* document, bool prompt);
    virtual Volo::ErrorStatus lockAndSetCurrent(XoDbDatabase* database, bool prompt);

    // Also restores the document and working database that were current when this object was created, unless unlocking
    // fails.
    virtual Volo::ErrorStatus unlockAndRestore();

    static void displayError(Volo::ErrorStatus status);  // prints the status; does nothing for Ok

private:
    bool isTargetClosed() const;
    Volo::ErrorStatus retarget(XoDbDatabase* database, XoApDocument* document);
    Volo::ErrorStatus restore();

    XoDbDatabase* m_database;
    XoApDocument* m_document;
    uint32_t m_drawingNumber;                                                               // 0 without a target
    std::unique_ptr<ZelUndoController> m_undoStep;                                          // while it is locked
    bool m_isLocked = false, m_isMadeCurrent = false, m_isWorkingDatabaseSwitched = false;  // what must be undone
    XoApDocument* m_previousDocument;
    XoDbDatabase* m_previousWorkingDatabase;
};
