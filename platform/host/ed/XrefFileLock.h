#pragma once

#include <memory>

#include "host/db/Database.h"

// Holds the file of an external reference for writing while its objects are edited from the host drawing.
class XoEdXrefFileLock {
public:
    enum Consistency : int { kConsistent = 0, kFileChanged = 1, kNoReference = 2 };
    enum Release : int { kReleased = 0, kWriteFailed = 1, kNotLocked = 2, kBlockGone = 3, kNoBackup = 4 };

    XoEdXrefFileLock();
    ~XoEdXrefFileLock();  // releases without saving
    XoEdXrefFileLock(const XoEdXrefFileLock&) = delete;
    XoEdXrefFileLock& operator=(const XoEdXrefFileLock&) = delete;

    Volo::ErrorStatus checkConsistency(XoDbObjectId block, int& result) const;
    // Sets `result` to 1 if the file can't be written: returns FileHeld if another program or another document has it
    // open for writing, or else FileReadOnly or FileNotFound. Returns DamagedDrawing if the file is damaged, so that
    // the reference could not be saved.
    Volo::ErrorStatus lockFile(XoDbObjectId block, int& result);
    // If `save` is true, first writes the reference to its file, with its original symbol names. Returns why that
    // failed.
    Volo::ErrorStatus releaseFile(bool save, int& result);
    void setPreviewHandling(bool makesPreview);
    void setReplacesChanges(bool replacesChanges);  // saves the file even if others have changed it; false by default
    bool isLocked() const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};
