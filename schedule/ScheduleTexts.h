// The numbers of the texts, keywords and menu items of the property data commands, which are stored in the
// "schedule.txt" files under resources/. Those of tag placement are in tags/TagTexts.h.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelSchedule {

// The values are the keys of the stored texts, so a number can change only together with the
// resource files. Gaps are not necessarily free: 18585 is Command::kDefineTag, and 18592 to 18595
// belong to the keywords kTrue and kFalse. Check the whole header before adding a number.
enum Text : int32_t {
    SelectTagLinework = 12662,
    UnnamedDrawing = 12774,
    SameDefinition = 18404,
    NoDefinitionMatches = 18410,
    ValuesFailed = 18411,
    ValuesRefused = 18412,
    ValuesSet = 18413,
    MergeOverwrites = 18414,
    MergeDeletesSource = 18415,
    Cleaning = 18416,
    Cleaned = 18417,
    MergeSource = 18418,
    MergeTarget = 18419,
    DefinitionPattern = 18423,
    IntegerValue = 18430,
    PropertyName = 18431,
    RealValue = 18432,
    TextValue = 18433,
    TrueFalseValue = 18434,
    TagAnchored = 18509,
    HostIsTag = 18532,
    PropertyIsAutomatic = 18533,
    AccessShows = 18535,
    AccessEdits = 18536,
    NoDefinitionNamed = 18539,
    ObjectLacksSet = 18546,
    ObjectsLeftOut = 18558,
    TagNotAnchored = 18563,
    SetNotAttached = 18578,
    ObjectNotNumbered = 18579,
    PickToNumber = 18580,
    NothingToNumber = 18581,
    NoWritableLevel = 18582,
    NumberAgain = 18583,
    EmptyPropertyName = 18587,
    EmptyDefinitionName = 18588,
    NotAPropertyName = 18589,
    AnchorNotMade = 18618,
    SyncDeclined = 18621,
    AccessUnknownDefinition = 18626,
    AccessDefinition = 18627,
    ConfirmSync = 18643,
    TrueFalsePrompt = 18644,
    MainKeywords = 18645,
    AnchorKeywordNames = 18647,
    NoNumberableProperty = 18649,
    PickForExternalData = 18651,
    PickToDump = 18652,
    PickTagHost = 18653,
    SelectTag = 18654,
    AnchorKeywordTexts = 18655,
    AnchorKeywords = 18658,
    NoSuchProperty = 18683,
    NoSuchDefinition = 18684,
    NewTagName = 18690,
    TagContainsItself = 18691,
    AskRotateWithObject = 18770,
    AskConstrained = 18771,
    TagSettingsUnreadable = 18784,
    ValuesUnfit = 30451,
};

// The local names of the commands.
namespace Command {
// The numbers 18300 to 18320 run without a gap, and the other four lie outside that block. The
// enum has no name, so its values are written Command::kEdit and convert to int32_t without a
// cast.
enum : int32_t {
    kApplyTool = 12607,
    kReleaseAnchor = 18300,  // a command of the anchor group
    kFormatDefine = 18301,
    kMain = 18302,
    kBrowse = 18303,
    kEdit = 18304,
    kExternalData = 18305,
    kReferenced = 18306,
    kEditCommandLine = 18307,
    kSetDefine = 18308,
    kAccess = 18309,
    kDefinitionDump = 18310,
    kMerge = 18311,
    kSync = 18312,
    kClean = 18313,
    kSetDump = 18314,
    kPurge = 18315,
    kRenumber = 18316,
    kTagAnchor = 18317,
    kTagAnchorAdd = 18318,
    kTagAnchorRelease = 18319,
    kTagAnchorSet = 18320,
    kDefineTag = 18585,
    kScheduleTag = 18755,
    kTagAddSelected = 18783,
};
}  // namespace Command

namespace Keyword {
// Each keyword has two text numbers, and their order matters. In the first seven pairs the second
// number is 7 below the first, as in 18715 and 18708. In kTrue and kFalse it is 2 below, as in
// 18595 and 18593.
constexpr ZelKeywordTexts kAnchor{18715, 18708}, kBrowse{18716, 18709}, kEdit{18717, 18710}, kFormats{18718, 18711},
    kHardwire{18719, 18712}, kRenumber{18720, 18713}, kSets{18721, 18714}, kTrue{18595, 18593}, kFalse{18594, 18592};
}  // namespace Keyword

constexpr int32_t kTagMenu = 18402;
namespace MenuItem {
// The namespace keeps these names apart from the commands: MenuItem::kReleaseAnchor is 18251,
// while Command::kReleaseAnchor is 18300.
enum : int32_t { kEditData = 18250, kReleaseAnchor = 18251, kSetAnchor = 18252 };
}  // namespace MenuItem

}  // namespace ZelSchedule
