// Streams with which the state of the user interface is saved and restored.
#pragma once

#include <cstdint>
#include <typeinfo>

// A stream of bytes in one direction.
class ZelArchive {
public:
    enum Mode : uint32_t { kStoring = 0, kLoading = 1 };
    explicit ZelArchive(Mode mode) : m_mode(mode) {}

    Mode mode() const { return m_mode; }
    virtual void header() = 0;  // writes a header; when loading, throws if it is missing
    virtual bool write(const void* bytes, uint32_t count) = 0;  // returns false on failure, as does `read`
    virtual bool read(void* buffer, uint32_t count) = 0;
    virtual ~ZelArchive() = default;

private:
    Mode m_mode;
};

struct ZelArchiveException {
    enum Code : int32_t { kNotArchivable = 0, kNoHeader = 1 };
    int32_t code;
};

// An object that can be saved in an archive. The same function stores and loads it.
class ZelArchivable {
public:
    virtual ~ZelArchivable() = default;
    bool operator==(const ZelArchivable&) const { return true; }  // has no state of its own
    virtual void serialize(ZelArchive& archive) = 0;
};

namespace Zel {

// Only objects of registered types are saved.
void registerArchivable(const std::type_info& type, bool isArchivable = true);
bool isArchivable(const ZelArchivable& object);

}  // namespace Zel
