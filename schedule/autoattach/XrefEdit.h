#pragma once

#include "host/rx/ErrorStatus.h"

class XoDbDatabase;
class ZelXrefWriteLockSet;

// Makes the drawing of an external reference the one that a lock set edits, for the length of a scope. Any other
// drawing needs no lock, and neither does a null lock set.
//
//   ZelXrefEdit edit(&locks, id.database());
//   return edit.isRefused() ? ErrorStatus::LockFailed : edit.finish(change(id));
//
// Unless `finish` is given Ok, a file that was locked for this edit is released without saving. Files that hold earlier
// edits stay locked either way.
class ZelXrefEdit {
public:
    ZelXrefEdit(ZelXrefWriteLockSet* locks, const XoDbDatabase* drawing);
    ~ZelXrefEdit();
    ZelXrefEdit(const ZelXrefEdit&) = delete;
    ZelXrefEdit& operator=(const ZelXrefEdit&) = delete;

    bool isRefused() const { return m_isRefused; }
    Volo::ErrorStatus finish(Volo::ErrorStatus status);  // returns the status
    void leaveOpen() { m_locks = nullptr; }              // the caller ends the edit on the lock set

private:
    ZelXrefWriteLockSet* m_locks = nullptr;  // null unless this scope has begun an edit
    bool m_isRefused = false;
};
