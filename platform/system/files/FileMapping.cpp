#include "system/files/FileMapping.h"

#include <fcntl.h>
#include <sys/mman.h>

#include "system/process/Faults.h"

bool XoFileMapping::grow(uint64_t size) {
    const uint64_t present = m_file.size();
    if (!m_file.isOpen() || size <= present)
        return m_file.isOpen();
    const uint64_t added = size - present;
    if (XoFaults::takeWriting(added) < added)
        return false;
    if (posix_fallocate(m_file.m_descriptor, static_cast<off_t>(present), static_cast<off_t>(added)) == 0)
        return true;
    m_file.setSize(present);  // gives back what was reserved before the disk was full
    return false;
}

uint8_t* XoFileMapping::map(uint64_t offset, size_t length) {
    unmap();
    const uint64_t size = m_file.size();
    if (length == 0 || offset % kViewStep != 0 || offset > size || length > size - offset)
        return nullptr;
    void* const view =
        mmap(nullptr, length, PROT_READ | PROT_WRITE, MAP_SHARED, m_file.m_descriptor, static_cast<off_t>(offset));
    if (view == MAP_FAILED)
        return nullptr;
    m_view = view;
    m_length = length;
    return static_cast<uint8_t*>(view);
}

void XoFileMapping::unmap() {
    if (m_view)
        munmap(std::exchange(m_view, nullptr), m_length);
}
