#include "host/rx/LinkedLibraries.h"

#include <link.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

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

    // Returns the texts of the dynamic entries with these tags.
    std::vector<std::string> texts(std::initializer_list<decltype(ElfW(Dyn)::d_tag)> tags) {
        const std::vector<ElfW(Dyn)> entries = dynamicEntries();
        const auto table = std::ranges::find(entries, DT_STRTAB, &ElfW(Dyn)::d_tag);
        std::vector<std::string> found;
        for (const ElfW(Dyn) & entry : entries)
            if (table != entries.end() && std::ranges::find(tags, entry.d_tag) != tags.end())
                found.push_back(textAt(offsetOf(table->d_un.d_ptr) + entry.d_un.d_val));
        return found;
    }

private:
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
    std::vector<std::wstring> libraries;
    for (const std::string& name : ElfFile(realFile).texts({DT_NEEDED}))
        libraries.push_back(xoFromUtf8(name));
    return libraries;
}

std::string xorxFindLinkedLibrary(const std::string& realFile, const std::wstring& name) {
    const std::string ownFolder = std::filesystem::absolute(realFile).parent_path().string();
    for (const std::string& list : ElfFile(realFile).texts({DT_RUNPATH, DT_RPATH})) {
        std::istringstream folders(list);
        for (std::string folder; std::getline(folders, folder, ':');) {
            for (const std::string_view origin : {"$ORIGIN", "${ORIGIN}"})
                if (folder.starts_with(origin))
                    folder.replace(0, origin.size(), ownFolder);
            const std::filesystem::path file = std::filesystem::path(folder) / xoToUtf8(name);
            if (std::error_code ignored; !folder.empty() && std::filesystem::is_regular_file(file, ignored))
                return file.lexically_normal().string();
        }
    }
    return {};
}
