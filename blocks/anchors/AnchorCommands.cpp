/*
 * Makes the anchor commands available by typed name and by keyword. registerCommands hands
 * kCommands to the command group, where each row ties a name and an id to a static method. The
 * menu methods ask for a keyword and run the method in the matching row of their own table; from
 * the main table this can lead to a second menu, for example from CEll to cmdCellAnchor. Both ways
 * end in the same editing methods, so a change to one of those shows in the command and in the
 * keyword alike.
 */
#include "blocks/anchors/AnchorCommands.h"

#include "app/subsystems/Blocks.h"
#include "base/entity/AnchorableEntity.h"
#include "blocks/anchors/AnchorTexts.h"
#include "ui/cmd/keywords/KeywordCommands.h"

using namespace ZelAnchors;

namespace {

using Group = ZelUiCmdAnchor;
// Lets a command take the objects that were selected before it was started.
constexpr int32_t kPickfirst = XoEdCommandFlag::UsePickfirst;

// A row without a last value gets the default flags. kPickfirst stands on the commands that change
// or release existing anchors and on ZelObjectAnchorAttach; the menus, the other attach commands,
// the copy commands and ZelConvertToAssocAnchor go without it. The rows in AnchorMenu.cpp refer to
// commands by the same ids, so the two tables have to be changed together.
constexpr ZelUiCmd::CommandRow kCommands[] = {
    {L"ZelAnchor", Command::kAnchor, &Group::cmdAnchor},
    {L"ZelAnchorFlipX", Command::kAnchorFlipX, &Group::cmdAnchorFlipX, kPickfirst},
    {L"ZelAnchorFlipY", Command::kAnchorFlipY, &Group::cmdAnchorFlipY, kPickfirst},
    {L"ZelAnchorFlipZ", Command::kAnchorFlipZ, &Group::cmdAnchorFlipZ, kPickfirst},
    {L"ZelAnchorSetRotation", Command::kAnchorSetRotation, &Group::cmdAnchorSetRotation, kPickfirst},
    {L"ZelAnchorSetOffset", Command::kAnchorSetOffset, &Group::cmdAnchorSetOffset, kPickfirst},
    {L"ZelAnchorSetNormal", Command::kAnchorSetNormal, &Group::cmdAnchorSetNormal, kPickfirst},
    {L"ZelAnchorRelease", Command::kAnchorRelease, &Group::cmdAnchorRelease, kPickfirst},
    {L"ZelCurveAnchor", Command::kCurveAnchor, &Group::cmdCurveAnchor},
    {L"ZelCurveAnchorAttach", Command::kCurveAnchorAttach, &Group::cmdCurveAnchorAttach},
    {L"ZelCurveAnchorSetCurve", Command::kCurveAnchorSetCurve, &Group::cmdCurveAnchorSetCurve, kPickfirst},
    {L"ZelCurveAnchorSetPositionX", Command::kCurveAnchorSetPositionX, &Group::cmdCurveAnchorSetPositionX, kPickfirst},
    {L"ZelCurveAnchorSetPositionY", Command::kCurveAnchorSetPositionY, &Group::cmdCurveAnchorSetPositionY, kPickfirst},
    {L"ZelCurveAnchorSetPositionZ", Command::kCurveAnchorSetPositionZ, &Group::cmdCurveAnchorSetPositionZ, kPickfirst},
    {L"ZelCurveAnchorSetRotation", Command::kCurveAnchorSetRotation, &Group::cmdCurveAnchorSetRotation, kPickfirst},
    {L"ZelCurveAnchorSetEnd", Command::kCurveAnchorSetEnd, &Group::cmdCurveAnchorSetEnd, kPickfirst},
    {L"ZelNodeAnchor", Command::kNodeAnchor, &Group::cmdNodeAnchor},
    {L"ZelNodeAnchorSetNode", Command::kNodeAnchorSetNode, &Group::cmdNodeAnchorSetNode, kPickfirst},
    {L"ZelNodeAnchorAttach", Command::kNodeAnchorAttach, &Group::cmdNodeAnchorAttach},
    {L"ZelNodeAnchorCopyTo", Command::kNodeAnchorCopyTo, &Group::cmdNodeAnchorCopyTo},
    {L"ZelCellAnchor", Command::kCellAnchor, &Group::cmdCellAnchor},
    {L"ZelCellAnchorSetCell", Command::kCellAnchorSetCell, &Group::cmdCellAnchorSetCell, kPickfirst},
    {L"ZelCellAnchorSetScaling", Command::kCellAnchorSetScaling, &Group::cmdCellAnchorSetScaling, kPickfirst},
    {L"ZelCellAnchorAttach", Command::kCellAnchorAttach, &Group::cmdCellAnchorAttach},
    {L"ZelCellAnchorCopyTo", Command::kCellAnchorCopyTo, &Group::cmdCellAnchorCopyTo},
    {L"ZelVolumeAnchor", Command::kVolumeAnchor, &Group::cmdVolumeAnchor},
    {L"ZelVolumeAnchorSetVolume", Command::kVolumeAnchorSetVolume, &Group::cmdVolumeAnchorSetVolume, kPickfirst},
    {L"ZelVolumeAnchorAttach", Command::kVolumeAnchorAttach, &Group::cmdVolumeAnchorAttach},
    {L"ZelVolumeAnchorCopyTo", Command::kVolumeAnchorCopyTo, &Group::cmdVolumeAnchorCopyTo},
    {L"ZelLeaderAnchor", Command::kLeaderAnchor, &Group::cmdLeaderAnchor},
    {L"ZelLeaderAnchorSetDirection", Command::kLeaderAnchorSetDirection, &Group::cmdLeaderAnchorSetDirection,
     kPickfirst},
    {L"ZelLeaderAnchorSetExtensions", Command::kLeaderAnchorSetExtensions, &Group::cmdLeaderAnchorSetExtensions,
     kPickfirst},
    {L"ZelLeaderAnchorAttach", Command::kLeaderAnchorAttach, &Group::cmdLeaderAnchorAttach},
    {L"ZelLeaderAnchorCopyTo", Command::kLeaderAnchorCopyTo, &Group::cmdLeaderAnchorCopyTo},
    {L"ZelObjectAnchorAttach", Command::kObjectAnchorAttach, &Group::cmdObjectAnchorAttach, kPickfirst},
    {L"ZelConvertToAssocAnchor", Command::kConvertToAssocAnchor, &Group::cmdConvertToAssocAnchor},
};

// The capitals are the part the user has to type: cell and curve both begin with C, so they take
// CE and CU, while L is enough for Leader. Object, Identify and Release act directly, and the
// others open a further menu. Identify has no row in kCommands.
constexpr ZelKeywordCommand kMainKeywords[] = {
    {L"CEll", Keyword::kCell, &Group::cmdCellAnchor},
    {L"CUrve", Keyword::kCurve, &Group::cmdCurveAnchor},
    {L"Leader", Keyword::kLeader, &Group::cmdLeaderAnchor},
    {L"Node", Keyword::kNode, &Group::cmdNodeAnchor},
    {L"Object", Keyword::kObject, &Group::cmdObjectAnchorAttach},
    {L"Volume", Keyword::kVolume, &Group::cmdVolumeAnchor},
    {L"Identify", Keyword::kIdentify, &Group::identify},
    {L"Release", Keyword::kRelease, &Group::cmdAnchorRelease},
};
// SEt and SCaling need two letters to differ; Copy can keep its C because no other keyword here
// begins with it.
constexpr ZelKeywordCommand kCellKeywords[] = {
    {L"Attach", Keyword::kCellAttach, &Group::cmdCellAnchorAttach},
    {L"SEt", Keyword::kCellSet, &Group::cmdCellAnchorSetCell},
    {L"SCaling", Keyword::kCellScaling, &Group::cmdCellAnchorSetScaling},
    {L"Copy", Keyword::kCellCopy, &Group::cmdCellAnchorCopyTo},
};
// Two keywords begin with A, hence AT and AN. X, Y and Z each lead to a method of their own.
constexpr ZelKeywordCommand kCurveKeywords[] = {
    {L"ATtach", Keyword::kCurveAttach, &Group::cmdCurveAnchorAttach},
    {L"Set", Keyword::kCurveSet, &Group::cmdCurveAnchorSetCurve},
    {L"X", Keyword::kCurveX, &Group::cmdCurveAnchorSetPositionX},
    {L"Y", Keyword::kCurveY, &Group::cmdCurveAnchorSetPositionY},
    {L"Z", Keyword::kCurveZ, &Group::cmdCurveAnchorSetPositionZ},
    {L"Rotation", Keyword::kCurveRotation, &Group::cmdCurveAnchorSetRotation},
    {L"ANchored", Keyword::kCurveAnchoredEnd, &Group::cmdCurveAnchorSetEnd},
};
// No keyword here changes the host; the context menu of leader anchors uses the node command for
// that.
constexpr ZelKeywordCommand kLeaderKeywords[] = {
    {L"Attach", Keyword::kLeaderAttach, &Group::cmdLeaderAnchorAttach},
    {L"Direction", Keyword::kLeaderDirection, &Group::cmdLeaderAnchorSetDirection},
    {L"Extensions", Keyword::kLeaderExtensions, &Group::cmdLeaderAnchorSetExtensions},
    {L"Copy", Keyword::kLeaderCopy, &Group::cmdLeaderAnchorCopyTo},
};
constexpr ZelKeywordCommand kNodeKeywords[] = {
    {L"Attach", Keyword::kNodeAttach, &Group::cmdNodeAnchorAttach},
    {L"Set", Keyword::kNodeSet, &Group::cmdNodeAnchorSetNode},
    {L"Copy", Keyword::kNodeCopy, &Group::cmdNodeAnchorCopyTo},
};
constexpr ZelKeywordCommand kVolumeKeywords[] = {
    {L"Attach", Keyword::kVolumeAttach, &Group::cmdVolumeAnchorAttach},
    {L"Set", Keyword::kVolumeSet, &Group::cmdVolumeAnchorSetVolume},
    {L"Copy", Keyword::kVolumeCopy, &Group::cmdVolumeAnchorCopyTo},
};

}  // namespace

// The caller owns the group and holds it as a ZelUiCmd.
std::unique_ptr<ZelUiCmd> newAnchorCommands() {
    return std::make_unique<ZelUiCmdAnchor>();
}

// Neither argument is used: names, ids and flags come from the table.
void ZelUiCmdAnchor::registerCommands(XoEdCommandStack*, const wchar_t*) {
    addCommands(kCommands);
}

// getContextMenu tests for the same class, so change both together. The class is appended, and
// entries already in the array stay.
void ZelUiCmdAnchor::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelDbAnchorableEntity::desc());
}

// The menu methods only pair a text with a table, so a new keyword needs a row in the table and no
// branch here.
void ZelUiCmdAnchor::cmdAnchor() {
    zelRunKeywordCommands(Text::kAnchorKeywords, kMainKeywords);
}

// Reached by its own command name, by the keyword CEll and as the options item of the cell context
// menu.
void ZelUiCmdAnchor::cmdCellAnchor() {
    zelRunKeywordCommands(Text::kCellKeywords, kCellKeywords);
}

void ZelUiCmdAnchor::cmdCurveAnchor() {
    zelRunKeywordCommands(Text::kCurveKeywords, kCurveKeywords);
}

void ZelUiCmdAnchor::cmdLeaderAnchor() {
    zelRunKeywordCommands(Text::kLeaderKeywords, kLeaderKeywords);
}

void ZelUiCmdAnchor::cmdNodeAnchor() {
    zelRunKeywordCommands(Text::kNodeKeywords, kNodeKeywords);
}

void ZelUiCmdAnchor::cmdVolumeAnchor() {
    zelRunKeywordCommands(Text::kVolumeKeywords, kVolumeKeywords);
}
