#include "host/rx/LinkedLibraries.h"

#include <link.h>

#include <algorithm>
#include <cstring>
#include <fstream>

#include "system/text/Text.h"

namespace {

// Reads parts of an ELF file, the format of libraries.
class ElfFile {
public:
    explicit ElfFile(const std::string& file) : m_stream(file, std::ios::binary) {
        ElfW(Ehdr) header;
        if (!read(0, header) || std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0)
            return;
        ElfW(Phdr) segment;
        for (int i = 0; i < header.e_phnum && read(header.e_phoff + i * sizeof segment, segment); ++i)
            m_segments.push_back(segment);
    }

    std::vector<ElfW(Dyn)> dynamicEntries() {
        std::vector<ElfW(Dyn)> entries;
        for (const ElfW(Phdr) & segment : m_segments) {
            ElfW(Dyn) entry;
            for (uint64_t at = segment.p_offset; segment.p_type == PT_DYNAMIC && read(at, entry); at += sizeof entry) {
                if (entry.d_tag == DT_NULL)
                    break;
                entries.push_back(entry);
            }
        }
        return entries;
    }
    // Returns where the file contains what is loaded at an address, or 0.
    uint64_t offsetOf(uint64_t address) const {
        for (const ElfW(Phdr) & segment : m_segments)
            if (segment.p_type == PT_LOAD && address - segment.p_vaddr < segment.p_filesz)
                return address - segment.p_vaddr + segment.p_offset;
        return 0;
    }
    std::string textAt(uint64_t offset) {
        std::string text;
        m_stream.seekg(static_cast<std::streamoff>(offset));
        std::getline(m_stream, text, '\0');
        return text;
    }

private:
    template <class Value>
    bool read(uint64_t offset, Value& value) {
        m_stream.seekg(static_cast<std::streamoff>(offset));
        return m_stream.read(reinterpret_cast<char*>(&value), sizeof value).good();
    }

    std::ifstream m_stream;
    std::vector<ElfW(Phdr)> m_segments;
};

}  // namespace

std::vector<std::wstring> xorxLinkedLibraries(const std::string& realFile) {
    ElfFile file(realFile);
    const std::vector<ElfW(Dyn)> entries = file.dynamicEntries();
    const auto names = std::ranges::find(entries, DT_STRTAB, &ElfW(Dyn)::d_tag);
    std::vector<std::wstring> libraries;
    for (const ElfW(Dyn) & entry : entries)
        if (entry.d_tag == DT_NEEDED && names != entries.end())
            libraries.push_back(xoFromUtf8(file.textAt(file.offsetOf(names->d_un.d_ptr) + entry.d_un.d_val)));
    return libraries;
}
