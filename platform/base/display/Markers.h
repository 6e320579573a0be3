#pragma once

#include <cstdint>

// Names the parts that an object draws; unique within the object. 0 is none.
namespace ZelMarker {
enum : int64_t {
    kFirstComponent = 1,
    kLastComponent = 999,
    // Body edges that are never drawn as lines: within a curved surface, and where sections cut a body.
    kFirstHiddenEdge = 1001,
    kLastHiddenEdge = 1998,
    kWarningSymbol = 1999,
    // Parts that keep their marker when others go.
    kFirstKeyedPart = 2000,
    kLastKeyedPart = 49999,
    kFirstSectionLine = 50000,
};
}
