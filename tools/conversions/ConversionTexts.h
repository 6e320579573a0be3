// The numbers of the texts and menus of the linework conversions, which are stored in conversions.txt under
// resources/strings/ZelCore80 and resources/menus/ZelCore80.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelConversion {

enum Text : int32_t {
    CurveUsedAlready = 8593,
    AskInsertionPoint = 8637,
    AskNewOrExisting = 8638,
    ChooserLabel = 9101,
    DefaultMaskName = 10207,
    NoDefinitions = 10216,
    NoRing = 10254,
    CurvesRejected = 10257,
    SelectCurve = 10258,
    RingCrossesOther = 10591,
    SelectFurtherCurve = 10610,
    AskProfileName = 10804,
    ChooserTitle = 10806,
    SelectMaskCurves = 11724,
};

// The local names of commands.
namespace Command {
enum : int32_t {
    kEditMline = 7843,
    kToProfile = 7920,
    kExtrude = 7951,
    kEditPolyline = 8002,
    kEditLeader = 8014,
    kEditSpline = 8044,
    kToMask = 10764,
};
}

namespace Keyword {
constexpr ZelKeywordTexts kAdd{8262, 8258};
constexpr ZelKeywordTexts kCentroid{8263, 8259};
constexpr ZelKeywordTexts kExisting{8264, 8260};
constexpr ZelKeywordTexts kNew{8265, 8261};
}  // namespace Keyword

namespace Menu {
enum : int32_t { kClosedSpline = 8314, kSpline = 8315, kCircle = 8331, kPolyline = 8345, kClosedPolyline = 8346 };
}

namespace MenuItem {
enum : int32_t {
    kEditPolyline = 8536,
    kEditLeader = 8541,
    kEditMline = 8543,
    kEditSpline = 8547,
    kExtrude = 8590,
    kToProfile = 8591,
    kToMask = 11328,
};
}

}  // namespace ZelConversion
