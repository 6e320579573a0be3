// Drawings shown as external references, held for writing while their objects are changed from the drawing that shows
// them, and then saved back into their files.
//
//   ZelXrefWriteLockSet references;
//   if (references.beginEdit(id.database()->xrefBlockId()) == 0) { ...change it...; references.endEdit(); }
//   references.saveAndReleaseAll();
//
// Refusals are told to the user here, once.
#pragma once

#include <map>
#include <memory>

#include "host/ed/XrefFileLock.h"
#include "system/text/Text.h"

// How the drawing's preview picture comes about when it is saved back.
enum class ZelXrefPreview : uint32_t { KeepStored = 0, MakeByDialog = 1, LeaveToHost = 2 };

// One reference, named by the block that stands for it.
class ZelXrefWriteLock {
public:
    // What all operations answer. NothingToDo: no reference, already locked, or not locked.
    enum Result : int { kDone = 0, kRefused = 1, kNothingToDo = 2, kBlockGone = 3, kNoBackup = 4 };

    ZelXrefWriteLock() = default;
    explicit ZelXrefWriteLock(XoDbObjectId xrefBlock) { setXrefBlockId(xrefBlock); }
    ~ZelXrefWriteLock();  // releases without saving, and without a word
    ZelXrefWriteLock(const ZelXrefWriteLock&) = delete;
    ZelXrefWriteLock& operator=(const ZelXrefWriteLock&) = delete;

    Result setXrefBlockId(XoDbObjectId xrefBlock);  // kRefused for anything but a block, kNothingToDo while locked
    XoDbObjectId xrefBlockId() const { return m_block; }
    // Returns null if the block shows no drawing. Reloading or unloading the reference invalidates the pointer.
    XoDbDatabase* xrefDatabase() const;
    bool isLocked() const { return m_isLocked; }

    // Whether what is changed while the file is held is one transaction of the current document: kept by `save`, taken
    // back by `releaseFile`. On at first; ignored while locked.
    bool inTransaction() const { return m_inTransaction; }
    void setInTransaction(bool on);
    // Whether the reference's symbols have their own names ("Wall", not "Plan|Wall") meanwhile. Off at first.
    bool restoreXrefSymbols() const { return m_restoresSymbols; }
    void setRestoreXrefSymbols(bool on) { m_restoresSymbols = on; }
    void setPreviewMode(ZelXrefPreview mode) { m_preview = mode; }

    Result lockFile();
    // Also releases the file. Returns kBlockGone if the reference was reloaded or unloaded while it was locked.
    Result save();
    Result releaseFile();  // without saving
    void reset();          // releases as well, and forgets the reference and all settings

    // Who holds a drawing, from the file that hosts leave beside it. False when that doesn't tell.
    static bool readLockOwner(const ZelRmCString& drawing, ZelRmCString& user, ZelRmCString& machine);

private:
    bool mayRaiseVersion() const;
    void forwardSymbols();
    Result lockCheckedFile();
    Result release(bool saving);
    void endTransaction(bool keepChanges);

    XoDbObjectId m_block;
    XoDbObjectId m_lockedSpace;  // The locked drawing's model space; it becomes invalid when that drawing is destroyed.
    XoEdXrefFileLock m_file;
    bool m_isLocked = false, m_inTransaction = true, m_restoresSymbols = false, m_areSymbolsRestored = false;
    ZelXrefPreview m_preview = ZelXrefPreview::KeepStored;
    XoDbTransactionManager* m_transaction = nullptr;  // where one was started
};

// The references that one operation changes. One of them is being edited at a time; the others stay held until all are
// saved or released. A reference that was refused isn't asked for again.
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

    // kDone: ready to be changed. kRefused also while another reference is being edited; kNothingToDo for a null id.
    ZelXrefWriteLock::Result beginEdit(XoDbObjectId xrefBlock);
    void endEdit();         // the reference stays held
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
    std::unique_ptr<ZelXrefWriteLock> m_new;  // locked for the present edit, not held yet
    ZelXrefWriteLock* m_edited = nullptr;     // that one, or one of the held
    XoDbObjectIdArray m_refused;
    bool m_inTransaction = true, m_restoresSymbols = false, m_areSymbolsRestored = false;
    ZelXrefPreview m_preview = ZelXrefPreview::KeepStored;
};
