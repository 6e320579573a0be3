#include "util/archive/MemoryMappedArchive.h"

namespace {

constexpr uint8_t kMark[] = {0xF0, 0xC0, 0x00, 0x00};

}  // namespace

ZelMemoryMappedArchive::ZelMemoryMappedArchive(std::wstring_view fileName, Mode mode) : ZelArchive(mode) {
    if (m_file.open(fileName, XoFileMode::OpenOrCreate, XoFileShare::Nothing) == XoFileStatus::Ok)
        nextView();
}

ZelMemoryMappedArchive::~ZelMemoryMappedArchive() {
    m_mapping.unmap();
    if (m_file.isOpen() && mode() == kStoring)
        m_file.setSize(m_viewStart + m_position);
}

void ZelMemoryMappedArchive::header() {
    uint8_t mark[sizeof kMark] = {};
    if (mode() == kStoring)
        write(kMark, sizeof kMark);
    else if (!read(mark, sizeof mark) || std::memcmp(mark, kMark, sizeof mark) != 0)
        throw ZelArchiveException{ZelArchiveException::kNoHeader};
}

// A file being written grows by doubling, so that a large object needs few steps.
bool ZelMemoryMappedArchive::nextView() {
    m_viewStart += m_viewSize;
    m_position = 0;
    m_viewSize = 0;
    size_t size = XoFileMapping::kViewStep;
    if (mode() == kLoading) {
        const uint64_t fileSize = m_file.size();
        size = static_cast<size_t>(std::min<uint64_t>(size, fileSize > m_viewStart ? fileSize - m_viewStart : 0));
    } else if (m_viewStart == 0 || m_viewStart + size > m_mappedSize) {
        m_mappedSize *= 2;
        if (!m_mapping.grow(m_mappedSize))
            return false;
    }
    m_view = m_mapping.map(m_viewStart, size);
    m_viewSize = m_view ? size : 0;
    return m_view;
}

template <class Copy>
bool ZelMemoryMappedArchive::transfer(uint32_t count, Copy copy) {
    if (count == 0)
        return false;
    for (uint32_t done = 0; done < count;) {
        if (m_position == m_viewSize && (m_viewSize == 0 || !nextView()))
            return false;
        const auto part = static_cast<uint32_t>(std::min<size_t>(count - done, m_viewSize - m_position));
        copy(m_view + m_position, done, part);
        m_position += part;
        done += part;
    }
    return true;
}

bool ZelMemoryMappedArchive::write(const void* bytes, uint32_t count) {
    return mode() == kStoring && transfer(count, [bytes](uint8_t* at, uint32_t done, uint32_t part) {
               std::memcpy(at, static_cast<const uint8_t*>(bytes) + done, part);
           });
}

bool ZelMemoryMappedArchive::read(void* buffer, uint32_t count) {
    return mode() == kLoading && transfer(count, [buffer](const uint8_t* at, uint32_t done, uint32_t part) {
               std::memcpy(static_cast<uint8_t*>(buffer) + done, at, part);
           });
}
