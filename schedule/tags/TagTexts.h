// The numbers of the texts and keywords of tag placement, which are stored in "schedule.txt" under resources/strings.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelTag {

// Gives tag placement's prompts and messages int32_t values, so an enumerator converts implicitly
// wherever a plain number is expected. Each value is written out because the numbers have gaps,
// and a new entry must not shift those after it. A number missing here can still be taken: 18382
// and 18383, between CurrentStyleWord and LastObjectWord, belong to keywords in the namespace
// below.
enum Text : int32_t {
    AskEditData = 18323,
    CurrentStyleWord = 18381,
    LastObjectWord = 18384,
    DefinitionDoesNotApply = 18403,
    SymbolNotFound = 18406,
    NoSymbolSet = 18409,
    AnchorRefused = 18420,
    DrawingNotFound = 18421,
    LastNotAllowed = 18422,
    SelectObjectsToTag = 18435,
    PickObjectOrKeyword = 18436,
    SeveralAreTagged = 18561,
    OneIsTagged = 18562,
    AskDimstyle = 18598,
    LeaderSecondPoint = 18599,
    LeaderNextPoint = 18600,
    LeaderFirstSegment = 18601,
    LeaderNewStart = 18602,
    AskLeaderType = 18603,
    FreeLeaderSecondPoint = 18604,
    FreeLeaderNextPoint = 18605,
    FreeLeaderStart = 18606,
    TagLocation = 18609,
    TagLocationOrKeyword = 18610,
    LeaderTooShort = 18613,
    AskDataDrawing = 18642,
    AskSymbol = 18659,
    DimstyleNotFound = 18704,
    LibraryUnreadable = 18722,
    AskConstrained = 18739,
    AskRotation = 18744,
    DimstyleDrawingUnreadable = 18761,
    PickObject = 18762,
    SelectObjectsForData = 18768,
};

namespace Keyword {
// Each keyword has two numbers, and neither follows from the other: the first is 13 higher than
// the second in kCentered, 15 higher in kYes and 1 lower in kConstrained. A new keyword needs both
// written out.
constexpr ZelKeywordTexts kCentered{18380, 18367}, kDimstyle{18382, 18368}, kEdit{18383, 18369}, kLeader{18385, 18370},
    kMultiple{18386, 18371}, kNew{18387, 18372}, kNo{18388, 18373}, kNone{18389, 18374}, kSpline{18390, 18375},
    kStraight{18391, 18376}, kSymbol{18392, 18377}, kType{18393, 18378}, kYes{18394, 18379}, kConstrained{18737, 18738},
    kRotation{18740, 18741}, kObject{18742, 18743};
}  // namespace Keyword

}  // namespace ZelTag
