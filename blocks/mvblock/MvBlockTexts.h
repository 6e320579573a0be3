// The numbers of the multi-view block commands' texts and menu items, which are stored in the "mvblock.txt" files under
// resources/.
#pragma once

#include <cstdint>

#include "ui/cmd/keywords/KeywordTexts.h"

namespace ZelMvBlock {

// The local names of the commands.
namespace Command {
// These are text numbers, and kCommands joins them to global names and functions. Renumbering one
// means moving its text in the resource files as well.
enum : int32_t {
    kDefineCommandLine = 7845,
    kElevationLabelModify = 7944,
    kMvBlock = 8004,
    kAdd = 8005,
    kDefinitionEdit = 8006,
    kDefine = 8007,
    kProperties = 8010,
    kAddSelected = 8011,
    kElevationLabelModifyCommandLine = 8032,
    kAddCommandLine = 8033,
    kModifyCommandLine = 8034,
    kEditViewBlockOffsets = 11167,
    kExitEditViewBlockOffsets = 11168,
    kEditAttributes = 11169,
    kExitEditAttributes = 11170,
    // Has no row in kCommands. MvBlockMenu.cpp sends it in place of kAddSelected when a single
    // schedule tag is selected.
    kTagAddSelected = 24381,
};
}  // namespace Command

namespace Keyword {
// Each keyword has two text numbers, and neither can be worked out from the other: they lie 433
// apart here (9841 and 9408), 434 apart for kName (10006 and 9572) and 1 apart for kSettings.
constexpr ZelKeywordTexts kAdd{9841, 9408};
constexpr ZelKeywordTexts kModify{9844, 9411};
constexpr ZelKeywordTexts kProperties{9845, 9412};
constexpr ZelKeywordTexts kDefinitions{9842, 9409};
constexpr ZelKeywordTexts kHardwire{9843, 9410};
constexpr ZelKeywordTexts kUpdate{9846, 9413};
constexpr ZelKeywordTexts kSettings{24382, 24383};
constexpr ZelKeywordTexts kUpdateEffects{24385, 24386};
constexpr ZelKeywordTexts kUpdateWidth{24387, 24388};
constexpr ZelKeywordTexts kExitOptions{24389, 24390};
constexpr ZelKeywordTexts kName{10006, 9572};
constexpr ZelKeywordTexts kDescription{9999, 9565};
constexpr ZelKeywordTexts kGraphics{10002, 9568};
constexpr ZelKeywordTexts kAddSet{9994, 9560};
constexpr ZelKeywordTexts kModifySet{10004, 9570};
constexpr ZelKeywordTexts kRemoveSet{10008, 9574};
constexpr ZelKeywordTexts kAddViewBlock{9995, 9561};
constexpr ZelKeywordTexts kModifyViewBlock{10005, 9571};
constexpr ZelKeywordTexts kRemoveViewBlock{10009, 9575};
constexpr ZelKeywordTexts kClassName{9998, 9564};
constexpr ZelKeywordTexts kTop{10011, 9577};
constexpr ZelKeywordTexts kBottom{9997, 9563};
constexpr ZelKeywordTexts kFront{10001, 9567};
constexpr ZelKeywordTexts kBack{9996, 9562};
constexpr ZelKeywordTexts kLeft{10003, 9569};
constexpr ZelKeywordTexts kRight{10010, 9576};
constexpr ZelKeywordTexts kOther{10007, 9573};
}  // namespace Keyword

// Prompts and messages.
namespace Text {
// The order follows the numbers, not the commands, so texts used together may stand far apart.
enum : int32_t {
    kSetAdded = 8931,
    kSetExists = 8932,
    kBlockToAdd = 8936,
    // Used by cmdAdd; its counterpart cmdAddCommandLine prints kNoDefinitionsCommandLine (10602).
    kNoDefinitions = 8939,
    kListBlocks = 9232,
    kNoBlocks = 9233,
    kRepresentationClass = 9234,
    kRepresentationHeader = 9238,
    kNoRepresentations = 9239,
    kListViewBlocks = 9242,
    kAllBlocks = 10168,
    kBlockPattern = 10169,
    kBlockHeader = 10170,
    kAllViewBlocks = 10173,
    kViewBlockHeader = 10174,
    kViewBlockPattern = 10175,
    kSetMade = 10194,
    kViewBlockToModify = 10195,
    kSelectElevationLabels = 10197,
    // Asked by both cmdModifyCommandLine and cmdProperties, so the wording has to suit either.
    kSelectToModify = 10198,
    kViewBlockKeywords = 10516,
    // The prompt that goes with the kKeywords table in MvBlockCommands.cpp. A keyword added to one
    // has to be considered in the other.
    kMvBlockKeywords = 10517,
    kUpdatedAndSkipped = 10518,
    kUpdated = 10519,
    kSetKeywords = 10521,
    kUnknownClass = 10522,
    kViewBlockExists = 10523,
    kUnknownViewBlock = 10524,
    kUnknownBlock = 10525,
    kRepresentationNumber = 10526,
    kDirections = 10527,
    kDefinitionKeywords = 10538,
    kDirectionKeywords = 10539,
    kSetRemoved = 10586,
    kSetMissing = 10587,
    kViewBlockRemoved = 10589,
    kViewBlockToRemove = 10590,
    kNoDefinitionsCommandLine = 10602,
    kSelectPattern = 10618,
    kDirectionOff = 10628,
    kAskDirection = 10629,
    kDirectionOn = 10630,
    kAskUpdateEffects = 10693,
    // Shared by cmdDefEdit and the commands that enter or leave an edit state.
    kSelectToEdit = 11171,
    kSettingOff = 11635,
    kSettingOn = 11636,
    kSelectToUpdate = 24384,
    kSettingsKeywords = 24391,
    kAskUpdateWidth = 24392,
    kUpdateSettings = 24393,
    // Printed with one argument, the number of newly outdated references as a ptrdiff_t, so the
    // placeholder in the text must fit that type.
    kReferencesOutdated = 30452,
};
}  // namespace Text

constexpr int32_t kContextMenu = 8344;
namespace MenuItem {
// Item numbers are separate from command text numbers, even where they lie close together: the
// item kEditViewBlockOffsets is 11163, its command text 11167. kMenuRows makes the link, so a new
// item needs a row there to send a command.
enum : int32_t {
    kAdd = 7566,
    kDefine = 7567,
    kModify = 7569,
    kElevationLabelModify = 8501,
    kAddSelected = 8538,
    kEditDefinition = 8539,
    kEditViewBlockOffsets = 11163,
    kExitEditViewBlockOffsets = 11164,
    kEditAttributes = 11165,
    kExitEditAttributes = 11166,
};
}  // namespace MenuItem

}  // namespace ZelMvBlock
