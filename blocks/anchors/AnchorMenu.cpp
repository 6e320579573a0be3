// The context menus of anchored objects.
#include "base/anchors/CellAnchor.h"
#include "base/anchors/CurveAnchor.h"
#include "base/anchors/LeaderAnchor.h"
#include "base/data/Access.h"
#include "blocks/anchors/AnchorCommands.h"
#include "blocks/anchors/AnchorEditing.h"
#include "blocks/anchors/AnchorTexts.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelAnchors;

namespace {

// The class is held as a function, because the class object is only known at run time and the
// table is constexpr.
struct MenuKind {
    XoRxClass* (*anchorClass)();
    const Menu& menu;
    int32_t optionsCommand, setHostCommand;
    bool includesDerived = false;
};
// Leader anchors have no command of their own for another host and borrow the one for nodes. They
// are also the only kind that accepts derived classes.
constexpr MenuKind kKinds[] = {
    {&ZelDbCellAnchor::desc, kCellMenu, Command::kCellAnchor, Command::kCellAnchorSetCell},
    {&ZelDbCurveAnchor::desc, kCurveMenu, Command::kCurveAnchor, Command::kCurveAnchorSetCurve},
    {.anchorClass = &ZelDbLeaderAnchor::desc,
     .menu = kLeaderMenu,
     .optionsCommand = Command::kLeaderAnchor,
     .setHostCommand = Command::kNodeAnchorSetNode,
     .includesDerived = true},
    {&ZelDbNodeAnchor::desc, kNodeMenu, Command::kNodeAnchor, Command::kNodeAnchorSetNode},
    {&ZelDbVolumeAnchor::desc, kVolumeMenu, Command::kVolumeAnchor, Command::kVolumeAnchorSetVolume},
};

std::vector<ZelMenuRow> rowsOf(const MenuKind& kind) {
    const Menu& menu = kind.menu;
    std::vector<ZelMenuRow> rows = {
        {menu.options, kind.optionsCommand},
        {menu.setHost, kind.setHostCommand},
        {menu.release, Command::kAnchorRelease},
        {menu.flipX, Command::kAnchorFlipX},
        {menu.flipY, Command::kAnchorFlipY},
        {menu.flipZ, Command::kAnchorFlipZ},
        {menu.normal, Command::kAnchorSetNormal},
        {menu.offset, Command::kAnchorSetOffset},
        {menu.rotation, Command::kAnchorSetRotation},
        {menu.scaling, Command::kCellAnchorSetScaling},
        {menu.direction, Command::kLeaderAnchorSetDirection},
        {menu.extensions, Command::kLeaderAnchorSetExtensions},
        {menu.end, Command::kCurveAnchorSetEnd},
        {menu.curveRotation, Command::kCurveAnchorSetRotation},
        {menu.positionX, Command::kCurveAnchorSetPositionX},
        {menu.positionY, Command::kCurveAnchorSetPositionY},
        {menu.positionZ, Command::kCurveAnchorSetPositionZ},
    };
    // An id of 0 marks an item that the menu of this kind lacks. Its row has to go, or an item
    // number of 0 could match it.
    std::erase_if(rows, [](const ZelMenuRow& row) { return row.item == 0; });
    return rows;
}

// Objects without an anchor are passed over, so one of them in the selection does not keep the
// menu of the others from showing.
const XoRxClass* commonAnchorClass(const XoDbObjectIdArray& ids) {
    XoDbObjectIdArray anchors;
    forEachAnchorable(ids, XoDb::OpenMode::ForRead, [&](const ZelDbAnchorableEntity& entity) {
        if (entity.isAnchored())
            anchors.append(entity.anchorId());
    });
    return Zel::commonClass(anchors);
}

}  // namespace

CMenu* ZelUiCmdAnchor::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    const bool isServed = objectClass && objectClass->isDerivedFrom(ZelDbAnchorableEntity::desc());
    // Stays null for a missing or foreign class, and then no kind matches and no menu is loaded.
    const XoRxClass* const common = isServed ? commonAnchorClass(ids) : nullptr;
    for (const MenuKind& kind : kKinds)
        if (common && (kind.includesDerived ? common->isDerivedFrom(kind.anchorClass()) : common == kind.anchorClass()))
            return loadMenu(kind.menu.resource);
    return nullptr;
}

// The item does not come with its kind, so the rows of the kinds are tried in turn until one takes
// it. The result is 1 if that happens and 0 if not.
int ZelUiCmdAnchor::onMenuCommand(int32_t item) {
    return std::ranges::any_of(kKinds,
                               [&](const MenuKind& kind) { return zelSendMenuCommand(*this, rowsOf(kind), item); });
}
