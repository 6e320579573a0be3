// Context-menu items that send a command, and the items that the menus of several kinds of objects share.
#pragma once

#include <cstdint>
#include <span>

class ZelUiCmd;

struct ZelMenuRow {
    int32_t item;
    int32_t commandText;  // The number of the command's local name.
    bool wrapsUpInactive = true;
};

// The commands of these items belong to other modules of the family.
namespace ZelSharedMenuRow {
constexpr ZelMenuRow kObjectDisplay{8443, 7930};
constexpr ZelMenuRow kDrawAgain{8503, 7950};
constexpr ZelMenuRow kProperties{8542, 8018};
constexpr ZelMenuRow kCopyStyle{11196, 11197};
}  // namespace ZelSharedMenuRow

// The items of the sub-menu for annotation scales (ZelUiCmd::insertSharedSubMenu), and the item that it replaces.
namespace ZelSharedSubMenu {
enum : int32_t {
    kPlace = 11954,
    kAddCurrentScale = 12043,
    kRemoveCurrentScale = 12044,
    kChooseScales = 12045,
    kLastItem = 12046,
};
}

// Returns the data of a menu item, which settles its place in a merged menu. Sections and ranks run from 0 to 15.
constexpr uintptr_t zelMenuPlace(unsigned section, unsigned rank = 0) {
    return rank << 4 | section;
}

// Sends the command of the item's row. Returns false if the item has no row or the command has no name.
bool zelSendMenuCommand(ZelUiCmd& group, std::span<const ZelMenuRow> rows, int32_t item);
