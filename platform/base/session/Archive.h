// Streams through which what the user interface keeps is put away and read again.
#pragma once

#include <cstdint>
#include <typeinfo>

// A stream of bytes in one direction.
class ZelArchive {
public:
    enum Mode : uint32_t { kStoring = 0, kLoading = 1 };
    explicit ZelArchive(Mode mode) : m_mode(mode) {}

    Mode mode() const { return m_mode; }
    virtual void header() = 0;                                  // a mark at the start; throws when it isn't there
    virtual bool write(const void* bytes, uint32_t count) = 0;  // false: the transfer wasn't done
    virtual bool read(void* buffer, uint32_t count) = 0;
    virtual ~ZelArchive() = default;

private:
    Mode m_mode;
};

struct ZelArchiveException {
    enum Code : int32_t { kNotArchivable = 0, kNoHeader = 1 };
    int32_t code;
};

// Objects that go through an archive, in both directions by one operation.
class ZelArchivable {
public:
    virtual ~ZelArchivable() = default;
    bool operator==(const ZelArchivable&) const { return true; }  // has no state of its own
    virtual void serialize(ZelArchive& archive) = 0;
};

namespace Zel {

// Only registered types are put away.
void registerArchivable(const std::type_info& type, bool isArchivable = true);
bool isArchivable(const ZelArchivable& object);

}  // namespace Zel
