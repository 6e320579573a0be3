#pragma once

#include "base/session/Archive.h"
#include "system/files/FileMapping.h"

// An archive in a file, through views of 2 MiB that follow one another. Nothing in the file but what was written, and
// its mark at the start if the object asks for one:
//
//   F0 C0 00 00   header()
//   ...           write(bytes, count)
//
// A file that can't be opened, or a full disk, makes every transfer answer false.
class ZelMemoryMappedArchive : public ZelArchive {
public:
    ZelMemoryMappedArchive(std::wstring_view fileName, Mode mode);  // nobody else may use the file meanwhile
    ~ZelMemoryMappedArchive() override;                             // a file that was written ends with the last byte

    void header() override;  // throws ZelArchiveException when a file doesn't begin with the mark
    // Nothing to transfer is false too. A read past the end gives what is there first.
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
