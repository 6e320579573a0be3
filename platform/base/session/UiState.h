// What the user interface keeps for each layout of a drawing, and the stream through which it is put away.
#pragma once

#include <cstdint>
#include <map>
#include <typeinfo>
#include <vector>

#include "host/db/ObjectId.h"
#include "system/text/Text.h"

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

class ZelUiState : public ZelArchivable {
public:
    struct ViewportState {
        XoDbObjectId displayConfiguration;
        double viewHeight = 0;
        bool operator==(const ViewportState&) const = default;
    };

    void serialize(ZelArchive& archive) override;  // an incomplete one leaves everything as it was
    void reset() { *this = ZelUiState(); }
    bool operator==(const ZelUiState&) const = default;

    std::map<int32_t, ViewportState> viewports;  // by number
    std::map<std::wstring, std::wstring> texts;
    std::vector<uint8_t> bytes;
};
