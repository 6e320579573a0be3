/*
 * Works out which addresses a loaded library occupies and uses them to tell whether functions,
 * objects and classes belong to it. A range is built from the loader's list of libraries, so it
 * must be taken while the library is still loaded. It is then handed to the registered checks,
 * which ask it about their entries and remove those that match.
 */
#include "host/rx/LibraryRange.h"

#include <link.h>

#include <algorithm>

#include "host/rx/Class.h"

namespace {

// Never destroyed, because checks of other libraries can outlive this library's statics.
std::vector<const XoRxLeftoverCheck*>& leftoverChecks() {
    // Created on first use, so a check that is constructed before this file's statics can already
    // register.
    static auto* checks = new std::vector<const XoRxLeftoverCheck*>;
    return *checks;
}

using Segments = std::vector<std::pair<uintptr_t, uintptr_t>>;

Segments segmentsOf(const dl_phdr_info& library) {
    Segments segments;
    for (int i = 0; i < library.dlpi_phnum; ++i)
        if (library.dlpi_phdr[i].p_type == PT_LOAD) {
            // Segment addresses are relative to where the library was loaded: base 0x70000000 and
            // p_vaddr 0x1000 give 0x70001000. The size in memory is used because it includes
            // zero-initialized statics, which take no space in the file.
            const uintptr_t start = library.dlpi_addr + library.dlpi_phdr[i].p_vaddr;
            segments.emplace_back(start, start + library.dlpi_phdr[i].p_memsz);
        }
    return segments;
}

// The libraries with which the program is linked, modules among them in a test program. They stay in memory when they
// are unloaded, and other modules can use their code. Never destroyed either.
const std::vector<Segments>& linkedLibraries = *[] {
    auto* libraries = new std::vector<Segments>;
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* data) {
            static_cast<std::vector<Segments>*>(data)->push_back(segmentsOf(*info));
            return 0;
        },
        libraries);
    return libraries;
}();

}  // namespace

// Returns an empty range, which contains nothing, if no loaded library holds the address.
XoRxLibraryRange XoRxLibraryRange::around(const void* addressInside) {
    struct Search {
        uintptr_t address;
        XoRxLibraryRange range;
    } search{reinterpret_cast<uintptr_t>(addressInside), {}};
    dl_iterate_phdr(
        [](dl_phdr_info* info, size_t, void* data) {
            auto& wanted = *static_cast<Search*>(data);
            XoRxLibraryRange range;
            range.m_segments = segmentsOf(*info);
            if (!range.contains(reinterpret_cast<const void*>(wanted.address)))
                return 0;
            wanted.range = std::move(range);
            // A nonzero result ends the iteration.
            return 1;
        },
        &search);
    return std::move(search.range);
}

bool XoRxLibraryRange::contains(const void* address) const {
    const auto place = reinterpret_cast<uintptr_t>(address);
    return std::any_of(m_segments.begin(), m_segments.end(),
                       [&](const auto& segment) { return place >= segment.first && place < segment.second; });
}

// A std::function begins with two words for what it holds. Pointers to the code that copies and calls it follow.
bool XoRxLibraryRange::containsCode(const void* function, size_t size) const {
    // Equal segments mean the same library. False only skips the test of the words below; the
    // calling template still looks at the target itself.
    if (std::ranges::find(linkedLibraries, m_segments) != linkedLibraries.end())
        return false;
    // Words that aren't filled stay null and match nothing. With a 32-byte function and 8-byte
    // pointers, words 2 and 3 are tested.
    const void* words[8] = {};
    std::memcpy(words, function, std::min(size, sizeof words));
    return std::any_of(words + 2, std::end(words), [&](const void* word) { return contains(word); });
}

bool XoRxLibraryRange::owns(const void* object) const {
    // The first word of a polymorphic object points to its class's virtual table, which lies in
    // the library that defines it.
    return object && (contains(object) || contains(*static_cast<void* const*>(object)));
}

bool XoRxLibraryRange::owns(const XoRxClass* record) const {
    const auto classes = xorxClassesOf([&](const void* address) { return contains(address); });
    return std::ranges::find(classes, record) != classes.end();
}

XoRxLeftoverCheck::XoRxLeftoverCheck(Remove remove) : m_remove(remove) {
    leftoverChecks().push_back(this);
}

XoRxLeftoverCheck::XoRxLeftoverCheck(const wchar_t* what, Count remove)
    : m_remove([what, remove](const XoRxLibraryRange& library) {
          // Three removals give three equal names, so each is reported. `what` is kept as a
          // pointer and must outlive the check.
          const size_t count = remove(library);
          return what ? std::vector<std::wstring>(count, what) : std::vector<std::wstring>();
      }) {
    leftoverChecks().push_back(this);
}

XoRxLeftoverCheck::~XoRxLeftoverCheck() {
    std::erase(leftoverChecks(), this);
}

void XoRxLeftoverCheck::runAll(const XoRxLibraryRange& library, void (*report)(const std::wstring&)) {
    // Iterates over a copy, so the list may change while a check removes things. A check's own
    // address shows which library it is part of.
    for (const XoRxLeftoverCheck* check : std::vector(leftoverChecks()))
        if (!library.contains(check))
            std::ranges::for_each(check->m_remove(library), report);
}
