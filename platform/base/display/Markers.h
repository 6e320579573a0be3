#pragma once

#include <cstdint>

// Numbers that identify the parts of an object's graphics. They are unique within the object; 0 means no part.
namespace ZelMarker {
enum : int64_t {
    kFirstComponent = 1,
    kLastComponent = 999,
    // Body edges that are not drawn as lines: those within a curved surface and those where a section cuts the body.
    kFirstHiddenEdge = 1001,
    kLastHiddenEdge = 1998,
    kWarningSymbol = 1999,
    // Parts that keep their marker when other parts are removed.
    kFirstKeyedPart = 2000,
    kLastKeyedPart = 49999,
    kFirstSectionLine = 50000,
};
}
