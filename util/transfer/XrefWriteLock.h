// Locks the files of external references while their objects are changed from the host drawing, and then saves the
// changes to these files.
//
//   ZelXrefWriteLockSet references;
//   if (references.beginEdit(id.database()->xrefBlockId()) == 0) { ...change it...; references.endEdit(); }
//   references.saveAndReleaseAll();
//
// These classes tell the user if a reference can't be locked; callers need not report it again.
#pragma once

#include <map>
#include <memory>

#include "host/ed/XrefFileLock.h"
#include "system/text/Text.h"

// How the drawing's preview picture is created when the reference is saved.
enum class ZelXrefPreview : uint32_t { KeepStored = 0, MakeByDialog = 1, LeaveToHost = 2 };

// Locks a single reference, identified by its block.
class ZelXrefWriteLock {
public:
    // Returned by all operations. kNothingToDo means that there is no reference, or that it is already locked or
    // released.
    enum Result : int { kDone = 0, kRefused = 1, kNothingToDo = 2, kBlockGone = 3, kNoBackup = 4 };

    ZelXrefWriteLock() = default;
    explicit ZelXrefWriteLock(XoDbObjectId xrefBlock) { setXrefBlockId(xrefBlock); }
    ~ZelXrefWriteLock();  // releases without saving or printing
    ZelXrefWriteLock(const ZelXrefWriteLock&) = delete;
    ZelXrefWriteLock& operator=(const ZelXrefWriteLock&) = delete;

    Result setXrefBlockId(XoDbObjectId xrefBlock);  // kRefused for anything but a block, kNothingToDo while locked
    XoDbObjectId xrefBlockId() const { return m_block; }
    // Returns null if the block shows no drawing. Reloading or unloading the reference invalidates the pointer.
    XoDbDatabase* xrefDatabase() const;
    bool isLocked() const { return m_isLocked; }

    // Whether the changes are made in a transaction of the current document, which save() ends and releaseFile()
    // aborts. On by default. Can't be changed while locked.
    bool inTransaction() const { return m_inTransaction; }
    void setInTransaction(bool on);
    // Whether the reference's symbols have their original names ("Wall", not "Plan|Wall") while locked. Off by default.
    bool restoreXrefSymbols() const { return m_restoresSymbols; }
    void setRestoreXrefSymbols(bool on) { m_restoresSymbols = on; }
    void setPreviewMode(ZelXrefPreview mode) { m_preview = mode; }

    Result lockFile();
    // Also releases the file. Returns kBlockGone if the reference was reloaded or unloaded while it was locked. If the
    // file can't be written, the reference is reloaded, so that it shows what is in the file.
    Result save();
    Result releaseFile();  // without saving
    void reset();          // also releases the file, forgets the reference and turns all options off

    // Reads who has a drawing open from the ".dwl" file beside it. Returns false if that file is missing or incomplete.
    static bool readLockOwner(const ZelRmCString& drawing, ZelRmCString& user, ZelRmCString& machine);

private:
    bool mayRaiseVersion() const;
    void forwardSymbols();
    Result lockCheckedFile();
    Result release(bool saving);
    void endTransaction(bool keepChanges);

    XoDbObjectId m_block;
    XoDbObjectId m_lockedSpace;  // the locked drawing's model space; becomes invalid when that drawing is destroyed
    XoEdXrefFileLock m_file;
    bool m_isLocked = false, m_inTransaction = true, m_restoresSymbols = false, m_areSymbolsRestored = false;
    ZelXrefPreview m_preview = ZelXrefPreview::KeepStored;
    XoDbTransactionManager* m_transaction = nullptr;  // that of the started transaction; null if there is none
};

// The references that one operation changes. Only one is edited at a time, but all stay locked until they are saved or
// released together. A reference that could not be locked is not tried again.
class ZelXrefWriteLockSet {
public:
    ZelXrefWriteLockSet() = default;
    ~ZelXrefWriteLockSet();  // releases what is left without saving
    ZelXrefWriteLockSet(const ZelXrefWriteLockSet&) = delete;
    ZelXrefWriteLockSet& operator=(const ZelXrefWriteLockSet&) = delete;

    // Passed on to the references locked from now on; the symbols are restored only for the one being edited.
    bool inTransaction() const { return m_inTransaction; }
    void setInTransaction(bool on) { m_inTransaction = on; }
    bool restoreXrefSymbols() const { return m_restoresSymbols; }
    void setRestoreXrefSymbols(bool on) { m_restoresSymbols = on; }
    void setPreviewMode(ZelXrefPreview mode) { m_preview = mode; }

    // Returns kDone if the reference can now be changed, kRefused also while another one is being edited, and
    // kNothingToDo for a null id.
    ZelXrefWriteLock::Result beginEdit(XoDbObjectId xrefBlock);
    void endEdit();         // keeps the reference locked
    void releaseCurrent();  // ends the edit; a reference that was locked for it is released without saving
    bool isEditing() const { return m_edited != nullptr; }

    void saveAndReleaseAll();
    void releaseAll();
    void clearRefused() { m_refused.clear(); }

private:
    void restoreSymbols(bool wasHeld);
    void forwardSymbols();
    void endHeldEdit();

    std::map<XoDbObjectId, std::unique_ptr<ZelXrefWriteLock>> m_held;
    std::unique_ptr<ZelXrefWriteLock> m_new;  // locked for the current edit, not yet in m_held
    ZelXrefWriteLock* m_edited = nullptr;     // m_new or one of m_held; null if none is being edited
    XoDbObjectIdArray m_refused;
    bool m_inTransaction = true, m_restoresSymbols = false, m_areSymbolsRestored = false;
    ZelXrefPreview m_preview = ZelXrefPreview::KeepStored;
};
