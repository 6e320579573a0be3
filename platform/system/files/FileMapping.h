#pragma once

#include "system/files/File.h"

// Maps one part of an open file at a time into memory. The file must outlive the mapping.
class XoFileMapping {
public:
    static constexpr uint64_t kViewStep = 2 * 1024 * 1024;  // offsets must be multiples of this

    explicit XoFileMapping(XoFile& file) : m_file(file) {}
    ~XoFileMapping() { unmap(); }
    XoFileMapping(const XoFileMapping&) = delete;
    XoFileMapping& operator=(const XoFileMapping&) = delete;

    // Extends the file to `size` and reserves the disk space, so that writing to mapped memory can't fail. Returns
    // false if the disk is full.
    bool grow(uint64_t size);
    // Unmaps the previous part. Returns null if `length` is 0 or the part is not completely within the file.
    uint8_t* map(uint64_t offset, size_t length);
    void unmap();

private:
    XoFile& m_file;
    void* m_view = nullptr;
    size_t m_length = 0;
};
