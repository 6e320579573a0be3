// The numbers of the names and descriptions of the edit modes, which are stored in
// resources/strings/ZelCore80/profiles.txt.
#pragma once

#include <cstdint>

namespace ZelProfileGripText {

enum : int32_t {
    kBend = 24002,
    kOffset = 24003,
    kMove = 24004,
    kStraighten = 24005,
    kMakeArc = 24006,
    kAddVertex = 24007,
    kRemove = 24014,
    kInvalidOutline = 24069,
    kOffsetAllEdges = 24071,
    kMoveWithEdges = 24072,

    // Each description says what Ctrl switches to.
    kToRemoveOrMoveWithEdges = 24461,
    kToMoveAlone = 24462,
    kArcToBend = 24466,
    kLineToAddVertex = 24468,
    kLineToMakeArc = 24469,
    kLineToOffsetAllEdges = 24470,
    kToOffsetOneEdge = 24471,
    kArcToStraightenOrAddVertex = 24472,
    kArcToOffsetAllEdges = 24473,
};

}  // namespace ZelProfileGripText
