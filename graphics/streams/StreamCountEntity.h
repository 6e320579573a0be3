#pragma once

#include <map>
#include <string>

#include "base/display/StreamVolo.h"

// Counts the entities that are streamed into it by the name of their class, and draws nothing.
class ZelStreamCountEntity : public ZelStreamVolo {
    XO_CLASS(ZelStreamCountEntity)

public:
    using ZelStreamVolo::ZelStreamVolo;

    void streamEntity(XoDbEntity* entity, bool flag = false) override;
    void polygon(const XoGePoint3d*, const uint8_t*, int) override {}

    // Counts what a block reference shows instead of the reference. Otherwise references to other drawings are listed
    // apart, with "  As XRef" after the class name.
    bool expandBlocks = true;
    std::map<std::wstring, int32_t> counts;
};
