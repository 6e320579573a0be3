// The context menus of layout grids.
#include "base/data/Access.h"
#include "base/layout/LayoutGrid2d.h"
#include "host/db/Opened.h"
#include "layout/grids/GridCommands.h"
#include "layout/grids/GridTexts.h"
#include "ui/cmd/MenuRows.h"

namespace {

// Chooses and serves the context menus of flat grids. The selected ids, not the class that is
// passed in, decide between the menu for custom grids, the one for other grids and none. A chosen
// item comes back through onMenuCommand, which maps it to a command of the same group, so the menu
// starts the same functions as the command line.
constexpr int kAddSelectedImage = 127;  // One of the common images.
constexpr uintptr_t kAddSelectedPlace = zelMenuPlace(9);

// A grid that can't be opened counts as not custom.
bool isCustomGrid(XoDbObjectId id) {
    const XoDbOpened<ZelDbLayoutGrid2d> grid(id);
    return grid && grid->shape() == ZelGridShape::Custom;
}

}  // namespace

CMenu* ZelUiCmdLayoutGrid2d::getContextMenu(XoRxClass*, const XoDbObjectIdArray& ids) {
    using namespace ZelGridText;
    const XoRxClass* const selected = Zel::commonClass(ids);
    // all_of is true for an empty list, so that case is ruled out first.
    const bool areCustom = !ids.isEmpty() && std::all_of(ids.begin(), ids.end(), &isCustomGrid);
    // A custom selection gets its menu unless the common class is the column grid. Other
    // selections, including custom grids mixed with plain ones, need exactly the flat grid class.
    const bool hasMenu = areCustom ? selected != ZelDbColumnGrid::desc() : selected == ZelDbLayoutGrid2d::desc();
    CMenu* const menu = hasMenu ? loadMenu(areCustom ? kCustomContextMenu : kContextMenu) : nullptr;
    // The menu is null if none applies, so its data may be set only behind this test.
    if (menu)
        menu->setData(MenuItem::kAddSelected, kAddSelectedPlace);
    return menu;
}

int ZelUiCmdLayoutGrid2d::onMenuCommand(int32_t item) {
    using namespace ZelGridText;
    // One table serves both menus, so their item numbers must not overlap.
    static constexpr ZelMenuRow kRows[] = {
        {MenuItem::kXAdd, Command::kXAdd},
        {MenuItem::kXRemove, Command::kXRemove},
        {MenuItem::kXMode, Command::kXMode},
        {MenuItem::kYAdd, Command::kYAdd},
        {MenuItem::kYRemove, Command::kYRemove},
        {MenuItem::kYMode, Command::kYMode},
        {.item = MenuItem::kAdd, .commandText = Command::kAdd, .wrapsUpInactive = false},
        {MenuItem::kModify, Command::kModify},
        {MenuItem::kCustomAddLines, Command::kCustomAddLines},
        {MenuItem::kCustomRemoveLines, Command::kCustomRemoveLines},
        {MenuItem::kClip, Command::kClip},
        {.item = MenuItem::kAddSelected, .commandText = Command::kAddSelected, .wrapsUpInactive = false},
        ZelSharedMenuRow::kObjectDisplay,
        ZelSharedMenuRow::kDrawAgain,
        ZelSharedMenuRow::kProperties,
    };
    return zelSendMenuCommand(*this, kRows, item);
}

int ZelUiCmdLayoutGrid2d::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    // The image belongs to the flat grid class alone; for another class nothing is added and the
    // result is 0.
    if (objectClass != ZelDbLayoutGrid2d::desc())
        return 0;
    return addImage(ZelGridText::MenuItem::kAddSelected, kAddSelectedImage, images);
}
