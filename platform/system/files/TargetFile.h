// The file that a command is going to write.
#pragma once

#include <optional>

#include "system/files/File.h"

// Takes a new name at once with an empty file, so that no other program can use the name in the meantime. That file is
// removed if nothing was written. If a program is killed before that, its empty file is left, but no longer open, and
// the next one takes it like a new name.
class XoTargetFile {
public:
    explicit XoTargetFile(std::wstring_view path);
    ~XoTargetFile();
    XoTargetFile(const XoTargetFile&) = delete;
    XoTargetFile& operator=(const XoTargetFile&) = delete;

    const std::wstring& path() const { return m_path; }
    bool isNew() const { return m_taken.isOpen(); }  // false if writing would replace something, or can't succeed
    bool isTakenByOther() const;                     // Another program is going to write it.
    bool isChanged() const;                          // Others have written it since this object was created.

private:
    bool isEmpty() const;
    std::optional<XoFileFacts> factsNow() const;  // none without a file

    std::wstring m_path;
    bool m_isMade;
    std::optional<XoFileFacts> m_seen;
    XoFile m_taken;  // open for reading, which does not keep this program from replacing the file
};
