/*
 * Locks the files of references, lets them be changed, and writes or drops the changes. A single
 * lock goes from lockFile() to save() or releaseFile(), which both end in release(): the file
 * first, then the symbol names, then the transaction. The set builds on this: beginEdit() finds or
 * makes a lock, endEdit() moves a new one to the held locks, and the whole set is saved or
 * released at the end. Symbol names are restored by the set itself during an edit, not by its
 * locks.
 */
#include "util/transfer/XrefWriteLock.h"

#include "base/relations/Updates.h"
#include "base/session/DrawingEvents.h"
#include "base/session/Session.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/TransactionManager.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "host/ed/WinMsg.h"
#include "system/files/File.h"
#include "system/process/Failures.h"
#include "system/ui/TaskDialog.h"
#include "util/dialogs/HostDialogs.h"
#include "util/dialogs/NoticeDialogs.h"
#include "util/documents/SysVarStack.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace {

enum LockText : int {
    kNotReleased = 23838,
    kNoBackupKept,
    kNotChecked,
    kInUse,
    kInUseBy,
    kFileChanged,
    kVersionWarning = 23870,
    kOldVersion = 24251,
    kChangeIt,
    kLeaveIt
};

// Returns the path of the reference's file, or an empty text if the file no longer exists.
ZelRmCString fileOf(XoDbDatabase* reference) {
    std::wstring path;
    const bool isKnown = xodbOriginalXrefFullPathFor(reference, path) == ErrorStatus::Ok && XoFile::exists(path);
    return isKnown ? ZelRmCString(path) : ZelRmCString();
}

void printLockOwner(const ZelRmCString& path) {
    ZelRmCString user, machine;
    if (ZelXrefWriteLock::readLockOwner(path, user, machine))
        zelPrintFailure(kInUseBy, path, user, machine);
    else
        zelPrintFailure(kInUse, path);
}

// Updates all drawings that use the reference.
void updateHostDrawings(XoDbObjectId block) {
    for (XoDbDatabase* const database : zelBaseDatabasesUsing(block))
        if (ZelUpdateController* const updates = zelBaseSession() ? zelBaseSession()->updates(database) : nullptr)
            updates->recordReference(block);
}

}  // namespace

bool ZelXrefWriteLock::readLockOwner(const ZelRmCString& drawing, ZelRmCString& user, ZelRmCString& machine) {
    constexpr size_t kLargest = 1023;  // bytes
    // For "C:\Plans\House.dwg" this opens "C:\Plans\House.DWL".
    const size_t dot = drawing.rfind(L'.');
    XoFile file;
    if (dot == std::wstring::npos ||
        file.open(drawing.substr(0, dot) + L".DWL", XoFileMode::Read) != XoFileStatus::Ok || file.size() > kLargest)
        return false;
    // Room for 511 characters, or 1022 bytes; then cut to the characters really read.
    std::u16string bytes(kLargest / sizeof(char16_t), u'\0');
    bytes.resize(file.read(bytes.data(), bytes.size() * sizeof(char16_t)) / sizeof(char16_t));
    const std::wstring text = xoFromUtf16(bytes);
    // The first line is the user, the second the machine, and both must end in a line feed. In
    // "USER1\nPC7\n", first is 5 and second is 9, so the machine is the 3 characters from position
    // 6.
    const size_t first = text.find(L'\n');
    const size_t second = first == std::wstring::npos ? first : text.find(L'\n', first + 1);
    if (second == std::wstring::npos)
        return false;
    ZelRmCString foundUser(text.substr(0, first)), foundMachine(text.substr(first + 1, second - first - 1));
    foundUser.trim();
    foundMachine.trim();
    if (foundUser.isEmpty() || foundMachine.isEmpty())
        return false;
    // Assigned only when both were found, so the caller's texts are unchanged if the result is
    // false.
    user = foundUser;
    machine = foundMachine;
    return true;
}

// Doesn't call release(), because that prints messages and may reload the reference, but keeps its
// order of steps.
ZelXrefWriteLock::~ZelXrefWriteLock() {
    int result = 0;
    if (!m_isLocked)
        return;
    m_file.releaseFile(false, result);
    forwardSymbols();
    endTransaction(false);
}

// If the id is refused, the earlier block is kept. The constructor drops this result; the block is
// then null and lockFile() returns kNothingToDo.
ZelXrefWriteLock::Result ZelXrefWriteLock::setXrefBlockId(XoDbObjectId xrefBlock) {
    const XoDbOpened<XoDbBlockTableRecord> block(xrefBlock);
    if (!block)
        return kRefused;
    if (m_isLocked)
        return kNothingToDo;
    m_block = xrefBlock;
    return kDone;
}

// Looked up on each call instead of stored, since the block can get another drawing or lose it
// between calls.
XoDbDatabase* ZelXrefWriteLock::xrefDatabase() const {
    const XoDbOpened<XoDbBlockTableRecord> block(m_block);
    return block ? block->referenceDatabase() : nullptr;
}

// Undoes only what this lock restored. The flag is cleared first, so a second call does nothing.
void ZelXrefWriteLock::forwardSymbols() {
    if (std::exchange(m_areSymbolsRestored, false) && xrefDatabase())
        xrefDatabase()->restoreForwardingXrefSymbols();
}

void ZelXrefWriteLock::setInTransaction(bool on) {
    if (!m_isLocked)
        m_inTransaction = on;
}

// The file must be released before the block is forgotten, because release() needs it. Afterwards
// the transaction option is off, whereas a new lock has it on.
void ZelXrefWriteLock::reset() {
    if (m_isLocked)
        releaseFile();
    m_block = {};
    m_inTransaction = m_restoresSymbols = m_areSymbolsRestored = false;
    m_preview = ZelXrefPreview::KeepStored;
}

void ZelXrefWriteLock::endTransaction(bool keepChanges) {
    if (XoDbTransactionManager* const manager = std::exchange(m_transaction, nullptr))
        keepChanges ? manager->end() : manager->abort();
}

// --- Locking ---

ZelXrefWriteLock::Result ZelXrefWriteLock::lockFile() {
    if (m_block.isNull() || !xrefDatabase() || m_isLocked)
        return kNothingToDo;
    m_areSymbolsRestored = false;
    // Asked before the transaction starts, so a refusal leaves nothing to undo.
    if (!mayRaiseVersion())
        return kRefused;
    // The transaction belongs to the current document's drawing, not to the reference. It starts
    // before the file is locked, so that it covers all later changes, and is aborted if locking
    // fails.
    if (m_inTransaction) {
        const XoApDocument* const document = xoapDocManager()->curDocument();
        XoDbTransactionManager* const manager = document ? document->database()->transactionManager() : nullptr;
        if (!manager || manager->start() != ErrorStatus::Ok)
            return kRefused;
        m_transaction = manager;
    }
    const Result result = lockCheckedFile();
    if (result != kDone) {
        endTransaction(false);
        return result;
    }
    m_areSymbolsRestored = m_restoresSymbols && xrefDatabase()->restoreOriginalXrefSymbols() == ErrorStatus::Ok;
    // Lets save() notice that the drawing it locked has been replaced.
    m_lockedSpace = xrefDatabase()->modelSpaceId();
    m_isLocked = true;
    if (zelBaseSession())
        zelBaseSession()->updates(xrefDatabase());  // records the changes, so that dependent objects can be updated
    return kDone;
}

// Saving converts an older file to the current version, so the user is asked first, once for each reference.
bool ZelXrefWriteLock::mayRaiseVersion() const {
    constexpr int kChange = 1000, kLeave = 1001;
    // A reference that has been saved before is not asked about again.
    if (xrefDatabase()->originalFileVersion() == XoDb::kCurrentVersion || xrefDatabase()->hasBeenSaved())
        return true;
    WqHostTaskDialog dialog(nullptr, VoloGetCurrentDwgView());
    dialog.setMainText(zelText(kOldVersion));
    dialog.setContentText(zelText(kVersionWarning));
    dialog.setCommonButtons(WqHostTaskDialog::kCancel);
    dialog.addButton(kChange, zelText(kChangeIt));
    dialog.addButton(kLeave, zelText(kLeaveIt));
    dialog.setDefaultButton(kLeave);
    // Cancelling counts as leaving the file alone.
    return dialog.show() == kChange;
}

ZelXrefWriteLock::Result ZelXrefWriteLock::lockCheckedFile() {
    int result = 0;
    // `result` tells what the check found, the status whether the call worked. Only a consistent
    // file goes on to be locked.
    const ErrorStatus checked = m_file.checkConsistency(m_block, result);
    if (result == XoEdXrefFileLock::kConsistent) {
        if (checked != ErrorStatus::Ok)
            return kRefused;
        const ErrorStatus locked = m_file.lockFile(m_block, result);
        if (locked == ErrorStatus::Ok && result == 0)
            return kDone;
        // Damage has nothing to do with other users; other failures are reported as a file in use,
        // with its owner if that can be read.
        if (locked == ErrorStatus::DamagedDrawing)
            zelBaseReportStatus(locked);
        else
            printLockOwner(fileOf(xrefDatabase()));
    } else if (result == XoEdXrefFileLock::kFileChanged) {
        zelPrintFailure(kFileChanged, fileOf(xrefDatabase()));
    } else {
        zelPrintFailure(kNotChecked);
    }
    return kRefused;
}

// --- Releasing ---

ZelXrefWriteLock::Result ZelXrefWriteLock::save() {
    if (!m_isLocked)
        return kNothingToDo;
    // After a reload the block has a drawing again, so a drawing alone proves nothing; the model
    // space id of the locked one must still be valid too.
    if (!xrefDatabase() || !m_lockedSpace.isValid()) {  // the changes were lost with the drawing
        release(false);
        xoutReportFailure(zelText(kNotReleased));
        return kBlockGone;
    }
    // Remembered because KeepStored overrides this setting for the save only; it is put back
    // below.
    const bool keptStored = xrefDatabase()->keepsStoredPreview();
    int wantsPreviews = 0;
    // If the variable can't be read, previews count as wanted. With LeaveToHost, neither branch
    // applies.
    if (Zelu::getSysVar(L"RASTERPREVIEW", wantsPreviews) != ErrorStatus::Ok || wantsPreviews == 1) {
        if (m_preview == ZelXrefPreview::KeepStored) {
            xrefDatabase()->keepStoredPreview();
        } else if (m_preview == ZelXrefPreview::MakeByDialog) {
            m_file.setPreviewHandling(false);
            xodbMakeXrefDrawingPreviewParams record;
            record.database = xrefDatabase();
            record.xrefBlock = m_block;
            XoApHostDialogxodbMakeXrefDrawingPreview::instance()->showDialog(
                &record);  // without that dialog, the stored preview is kept
        }
    }
    const Result result = release(true);
    // Checked again, because release() may have reloaded the reference or found it gone.
    if (m_preview == ZelXrefPreview::KeepStored && xrefDatabase())
        xrefDatabase()->keepStoredPreview(keptStored);
    return result;
}

ZelXrefWriteLock::Result ZelXrefWriteLock::releaseFile() {
    return m_isLocked ? release(false) : kNothingToDo;
}

ZelXrefWriteLock::Result ZelXrefWriteLock::release(bool saving) {
    // Cleared whatever the outcome, so that the destructor doesn't release the file a second time.
    m_isLocked = false;
    int result = 0;
    // The file is written while the symbols still have their restored names; forwarding them comes
    // after.
    const ErrorStatus status = m_file.releaseFile(saving, result);
    forwardSymbols();
    endTransaction(saving);

    switch (result) {
        case XoEdXrefFileLock::kReleased:
            // A release that reports success with a failing status is treated like a failed write.
            if (status == ErrorStatus::Ok) {
                // Also done after a release without saving.
                updateHostDrawings(m_block);
                return kDone;
            }
            [[fallthrough]];
        case XoEdXrefFileLock::kWriteFailed:
            xoutReportFailure(zelText(kNotReleased));
            if (saving)
                zelBaseReportStatus(xodbReloadReference(m_block));  // it must not show what is not in the file
            return kRefused;
        case XoEdXrefFileLock::kNotLocked:
            return kNothingToDo;
        case XoEdXrefFileLock::kBlockGone:
            return kBlockGone;
        case XoEdXrefFileLock::kNoBackup:
            if (saving)
                zelPrint(kNoBackupKept);
            return kNoBackup;
        default:
            return kRefused;
    }
}

// --- The set ---

ZelXrefWriteLockSet::~ZelXrefWriteLockSet() {
    // Must happen here, while the edited lock still exists; the members, and with them the locks,
    // are destroyed after this body.
    forwardSymbols();
}

// Needs m_edited to be set. If the names were already restored, that counts as done only for a
// held reference; for a new one the flag stays false, and forwardSymbols() leaves the names as
// they were found.
void ZelXrefWriteLockSet::restoreSymbols(bool wasHeld) {
    if (!m_restoresSymbols || m_areSymbolsRestored || !m_edited->xrefDatabase())
        return;
    const ErrorStatus status = m_edited->xrefDatabase()->restoreOriginalXrefSymbols();
    m_areSymbolsRestored = status == ErrorStatus::Ok || (wasHeld && status == ErrorStatus::AlreadyInState);
}

// m_edited is not tested for null: the flag is true only during an edit, and whatever clears
// m_edited calls this first.
void ZelXrefWriteLockSet::forwardSymbols() {
    if (std::exchange(m_areSymbolsRestored, false) && m_edited->xrefDatabase())
        m_edited->xrefDatabase()->restoreForwardingXrefSymbols();
}

ZelXrefWriteLock::Result ZelXrefWriteLockSet::beginEdit(XoDbObjectId xrefBlock) {
    using Lock = ZelXrefWriteLock;
    if (xrefBlock.isNull())
        return Lock::kNothingToDo;
    // Edits don't nest: beginning the same one twice needs a single endEdit().
    if (m_edited)
        return m_edited->xrefBlockId() == xrefBlock ? Lock::kDone : Lock::kRefused;
    // Already locked by an earlier edit, so the user is not asked again. It keeps the transaction
    // and preview options it was locked with.
    if (const auto held = m_held.find(xrefBlock); held != m_held.end()) {
        m_edited = held->second.get();
        restoreSymbols(true);
        return Lock::kDone;
    }
    // Spares the user the same questions and messages for each further object, until
    // clearRefused() is called.
    if (m_refused.contains(xrefBlock))
        return Lock::kRefused;

    auto made = std::make_unique<Lock>(xrefBlock);
    made->setInTransaction(m_inTransaction);
    made->setPreviewMode(m_preview);
    const Lock::Result result = made->lockFile();
    // Whatever the reason, later calls for this block return kRefused; only this one returns the
    // actual result.
    if (result != Lock::kDone) {
        m_refused.append(xrefBlock);
        return result;
    }
    // Kept apart from m_held so that releaseCurrent() can drop just what this edit locked.
    m_new = std::move(made);
    m_edited = m_new.get();
    restoreSymbols(false);
    return Lock::kDone;
}

void ZelXrefWriteLockSet::endEdit() {
    forwardSymbols();
    m_edited = nullptr;
    if (m_new) {
        const XoDbObjectId block = m_new->xrefBlockId();
        m_held[block] = std::move(m_new);
    }
}

// A reference held since an earlier edit stays locked and keeps the changes of this edit too, to
// be saved or dropped with the rest.
void ZelXrefWriteLockSet::releaseCurrent() {
    forwardSymbols();
    m_edited = nullptr;
    if (m_new)
        m_new->releaseFile();
    m_new.reset();
}

// Ends the edit of a reference in m_held, before these are released. An edit of m_new continues.
void ZelXrefWriteLockSet::endHeldEdit() {
    if (!m_new)
        endEdit();
}

void ZelXrefWriteLockSet::saveAndReleaseAll() {
    // Otherwise m_edited would point to a lock that clear() destroys.
    endHeldEdit();
    // The results are ignored, so one failed save doesn't keep the others from being saved.
    for (const auto& [block, lock] : m_held)
        lock->save();
    m_held.clear();
}

void ZelXrefWriteLockSet::releaseAll() {
    endHeldEdit();
    for (const auto& [block, lock] : m_held)
        lock->releaseFile();
    m_held.clear();
}
