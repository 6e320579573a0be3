/*
 * Opens the file of a loaded reference for update and keeps it open until the edit ends, when the
 * reference's drawing can be saved back into it. lockFile fills the shared State, where the open
 * file is the only sign that a lock is held. releaseFile works from the stored block id and path,
 * saves if asked, then closes the file and removes the lock file. The setters only store flags
 * that releaseFile reads, so they have to be called before it.
 */
#include "host/ed/XrefFileLock.h"

#include "host/ap/LockFile.h"
#include "host/db/DatabaseParts.h"
#include "host/db/EventSink.h"
#include "host/db/OwnSymbolsScope.h"
#include "host/db/filing/DrawingFile.h"
#include "host/db/xref/ReferenceFiles.h"
#include "host/db/xref/ShownChanges.h"
#include "system/process/Memory.h"

using Volo::ErrorStatus;

// The block and path mean something only while the file is open; releaseFile leaves their old
// values behind.
struct XoEdXrefFileLock::State {
    XoDbObjectId block;
    std::wstring path;
    XoFile file;
    bool makesPreview = true, replacesChanges = false;
};

namespace {

// Lets the drawing hold the open file, since it can replace only a file that it holds itself.
class LentFile {
public:
    LentFile(XoDbDatabase& drawing, XoFile& file) : m_drawing(drawing), m_file(file) { swap(); }
    ~LentFile() { swap(); }
    LentFile(const LentFile&) = delete;
    LentFile& operator=(const LentFile&) = delete;

private:
    void swap() { std::swap(m_drawing.parts().inputFile, m_file); }

    XoDbDatabase& m_drawing;
    XoFile& m_file;
};

}  // namespace

XoEdXrefFileLock::XoEdXrefFileLock() : m_state(std::make_unique<State>()) {}

XoEdXrefFileLock::~XoEdXrefFileLock() {
    int result = 0;
    releaseFile(false, result);
}

bool XoEdXrefFileLock::isLocked() const {
    return m_state->file.isOpen();
}
void XoEdXrefFileLock::setPreviewHandling(bool makesPreview) {
    m_state->makesPreview = makesPreview;
}
void XoEdXrefFileLock::setReplacesChanges(bool replacesChanges) {
    m_state->replacesChanges = replacesChanges;
}

ErrorStatus XoEdXrefFileLock::checkConsistency(XoDbObjectId block, int& result) const {
    const XoDbLoadedReference* loaded = xodbLoadedReference(block);
    XoFileFacts now;
    // A file whose facts can't be read, such as a deleted one, counts as changed.
    if (!loaded)
        result = kNoReference;
    else if (XoFile::facts(loaded->path, now) != XoFileStatus::Ok || now.size != loaded->facts.size ||
             now.written != loaded->facts.written)
        result = kFileChanged;
    else
        result = kConsistent;
    return ErrorStatus::Ok;
}

ErrorStatus XoEdXrefFileLock::lockFile(XoDbObjectId block, int& result) {
    const XoDbLoadedReference* loaded = xodbLoadedReference(block);
    result = kNoReference;
    // One object holds one file at a time, so a second lock is refused until releaseFile has run.
    if (!loaded || isLocked())
        return ErrorStatus::NotApplicable;
    if (loaded->drawing->parts().isPartlyRead)
        return ErrorStatus::DamagedDrawing;
    xodbEventSink()->xrefFileLockBegins();
    result = 1;
    // A missing file has to be found before the open, because a failed open is reported as
    // FileHeld.
    if (!XoFile::exists(loaded->path))
        return ErrorStatus::FileNotFound;
    if (XoFile::isReadOnly(loaded->path) || xodbIsBackup(loaded->path))
        return ErrorStatus::FileReadOnly;
    if (m_state->file.open(loaded->path, XoFileMode::Update, XoFileShare::Reading) != XoFileStatus::Ok)
        return ErrorStatus::FileHeld;
    xoapWriteLockFile(loaded->path);
    xodbTakeBackShownChanges(*loaded->drawing);
    m_state->block = block;
    m_state->path = loaded->path;
    result = 0;
    return ErrorStatus::Ok;
}

ErrorStatus XoEdXrefFileLock::releaseFile(bool save, int& result) {
    result = kNotLocked;
    if (!isLocked())
        return ErrorStatus::NotApplicable;
    const XoMemoryReserve::Scope memory(XoMemoryReserve::Use::Allowed);  // for all but the saving itself
    XoDbLoadedReference* loaded = xodbLoadedReference(m_state->block);
    // A vanished reference matters only if it was to be saved; without saving, the release still
    // succeeds.
    result = loaded || !save ? kReleased : kBlockGone;
    auto failure = ErrorStatus::Ok;
    if (loaded && save) {
        XoDbDatabase& drawing = *loaded->drawing;
        const XoDbOwnSymbolsScope originalNames(drawing);
        if (!m_state->makesPreview)
            drawing.keepStoredPreview();
        // Kept so that a failed save can put it back after the next lines have replaced it.
        const XoDbKnownFile known = drawing.parts().knownFile;
        if (m_state->replacesChanges)
            drawing.parts().knownFile = XoDbKnownFile(m_state->path);
        {
            const LentFile lent(drawing, m_state->file);
            const XoMemoryReserve::Scope saving(XoMemoryReserve::Use::ForExceptions);
            failure = drawing.saveAs(m_state->path.c_str(), true);
        }
        if (failure != ErrorStatus::Ok)
            result = kWriteFailed;
        else if (drawing.parts().lacksBackup)
            result = kNoBackup;
        // After a save, the new size and time are stored, or checkConsistency would report our own
        // write as a change.
        if (result == kWriteFailed)
            drawing.parts().knownFile = known;
        else
            XoFile::facts(m_state->path, loaded->facts);
    }
    // The lock ends even if the save failed, so a caller can't simply call releaseFile again.
    m_state->file.close();
    xoapRemoveLockFile(m_state->path);
    return result == kBlockGone ? ErrorStatus::NotDone : failure;
}
