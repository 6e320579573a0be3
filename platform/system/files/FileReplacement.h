// Writes a new version of a file beside it and then puts it in place, so that a failure leaves the old version as it
// was.
#pragma once

#include "system/files/File.h"

class XoFileReplacement {
public:
    // If the path is a symbolic link, the file that it leads to is replaced.
    explicit XoFileReplacement(std::wstring_view path);
    XoFileReplacement(const XoFileReplacement&) = delete;
    XoFileReplacement& operator=(const XoFileReplacement&) = delete;
    ~XoFileReplacement();  // removes the new version, unless finish() has put it in place

    const std::wstring& path() const { return m_path; }  // of the file that is replaced
    // After a failure, write() and finish() do nothing but return it.
    XoFileStatus write(const void* bytes, size_t count);
    // See XoFile::replace, but also replaces the file if its old version can't be kept as the backup.
    XoFileStatus finish(std::wstring_view backup = {}, XoFile* own = nullptr);
    XoFileStatus backupStatus() const { return m_backupStatus; }  // why there is no backup; Ok if none was wanted

    // Removes new versions that a process was writing when it was killed.
    static void removeUnfinished(std::wstring_view path);

private:
    std::wstring m_path, m_temporary;
    XoFile m_file;
    XoFileStatus m_status, m_backupStatus = XoFileStatus::Ok;
};

// Replaces the whole file.
XoFileStatus xoReplaceFile(std::wstring_view path, const void* bytes, size_t count);
