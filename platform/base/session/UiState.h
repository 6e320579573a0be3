// The state of the user interface for a layout of a drawing.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "base/session/Archive.h"
#include "host/db/ObjectId.h"
#include "system/text/Text.h"

class ZelUiState : public ZelArchivable {
public:
    struct ViewportState {
        XoDbObjectId displayConfiguration;
        double viewHeight = 0;
        bool operator==(const ViewportState&) const = default;
    };

    void serialize(ZelArchive& archive) override;  // an incomplete archive changes nothing
    void reset() { *this = ZelUiState(); }
    bool operator==(const ZelUiState&) const = default;

    std::map<int32_t, ViewportState> viewports;  // by number
    std::map<std::wstring, std::wstring> texts;
    std::vector<uint8_t> bytes;
};
