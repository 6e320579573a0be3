// The numbers of the texts of profile definitions, which are stored in resources/strings/ZelCore80/profile-defs.txt.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelProfileDef {

// Unscoped, so that a value passes without a cast where an int32_t is asked for, as in the message
// of askProfileInsertionPoint.
enum Text : int32_t {
    NoDefinitions = 8927,
    ChooserTitle = 8928,
    AskWhereToPlace = 8929,
    ChooserLabel = 8930,
    SeveralOuterRings = 9184,
    ShapeRefused = 9243,
    AskNewOrExisting = 10295,
    AskPolygonInsertionPoint = 10378,
    ProfileKeywords = 10534,
    EditKeywords = 10540,
    AskNewName = 10667,
    AskForAnotherRing = 11704,
    AskWhetherHole = 11705,
    NoValidOutline = 11732,
    AskInsertionPoint = 11827,
    SelectCurve = 12029,
    CurvePickedTwice = 12030,
    CurveIsNoRing = 12031,
    CurveCrossesOther = 12032,
};

// The local names of commands.
namespace Command {
// kProfile is also declared in Keyword and MenuItem with other numbers, so the namespace in front
// of the name decides which number is meant.
enum : int32_t { kDefineCommandLine = 7846, kProfile = 8015, kAsPolyline = 8016, kDefine = 8017 };
}

namespace Keyword {
// The distance between the two numbers varies, 433 for kDefinitions, 434 for kName and 5 for
// kCentroid, so neither can be worked out from the other.
constexpr ZelKeywordTexts kDefinitions{9847, 9414};
constexpr ZelKeywordTexts kPolyline{9848, 9415};
constexpr ZelKeywordTexts kPolygonCentroid{9870, 9436};
constexpr ZelKeywordTexts kProfile{9873, 9439};
constexpr ZelKeywordTexts kExisting{9874, 9440};
constexpr ZelKeywordTexts kNew{9875, 9441};
constexpr ZelKeywordTexts kDescription{10012, 9578};
constexpr ZelKeywordTexts kGraphics{10014, 9580};
constexpr ZelKeywordTexts kName{10015, 9581};
constexpr ZelKeywordTexts kCentroid{11789, 11784};
}  // namespace Keyword

namespace MenuItem {
enum : int32_t { kProfile = 7572, kDefine = 7573 };
}

}  // namespace ZelProfileDef
