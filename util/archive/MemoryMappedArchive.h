#pragma once

#include "base/session/Archive.h"
#include "system/files/FileMapping.h"

// An archive in a file that is mapped into memory in steps of 2 MiB. The file holds only the written bytes, after a
// header if the object writes one:
//
//   F0 C0 00 00   header()
//   ...           write(bytes, count)
//
// If the file can't be opened or the disk is full, every transfer returns false.
class ZelMemoryMappedArchive : public ZelArchive {
public:
    ZelMemoryMappedArchive(std::wstring_view fileName, Mode mode);  // locks the file
    ~ZelMemoryMappedArchive() override;                             // cuts a written file to its length

    void header() override;  // throws ZelArchiveException if a file being read doesn't begin with it
    // Both return false for a count of 0. A read past the end copies the remaining bytes and returns false.
    bool write(const void* bytes, uint32_t count) override;
    bool read(void* buffer, uint32_t count) override;

private:
    template <class Copy>
    bool transfer(uint32_t count, Copy copy);
    bool nextView();

    XoFile m_file;
    XoFileMapping m_mapping{m_file};
    uint8_t* m_view = nullptr;
    uint64_t m_viewStart = 0, m_mappedSize = XoFileMapping::kViewStep;
    size_t m_viewSize = 0, m_position = 0;  // of the next byte in the view
};
