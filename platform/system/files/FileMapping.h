#pragma once

#include "system/files/File.h"

// One view at a time into an open file. The file must outlive it.
class XoFileMapping {
public:
    static constexpr uint64_t kViewStep = 2 * 1024 * 1024;  // views begin at multiples of this

    explicit XoFileMapping(XoFile& file) : m_file(file) {}
    ~XoFileMapping() { unmap(); }
    XoFileMapping(const XoFileMapping&) = delete;
    XoFileMapping& operator=(const XoFileMapping&) = delete;

    // Lengthens the file and reserves its space first, so that writing to a view can't run into a full disk. False when
    // there isn't enough.
    bool grow(uint64_t size);
    // Takes the place of the earlier view. Null when there is nothing to map: no length, or not all within the file.
    uint8_t* map(uint64_t offset, size_t length);
    void unmap();

private:
    XoFile& m_file;
    void* m_view = nullptr;
    size_t m_length = 0;
};
