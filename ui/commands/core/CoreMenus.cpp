// The context menus of the host's own entities.
#include "base/data/Access.h"
#include "host/db/entities/Entity.h"
#include "tools/conversions/ConversionTexts.h"
#include "tools/drafting/DraftingTexts.h"
#include "ui/cmd/MenuRows.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "ui/commands/core/CoreCommands.h"

namespace Text = ZelCoreCommandText;
namespace Menu = ZelCoreMenu;
namespace Item = ZelCoreMenuItem;

namespace {

// What a row needs beyond its menu. SingleObjectOnly is a condition that menuFor checks before it
// picks the row, whereas SharedSubMenu is an addition that getContextMenu makes after loading the
// menu.
enum class Extra { None, SingleObjectOnly, SharedSubMenu };

struct ClassMenu {
    // Compared with the name of the objects' own class, so a base class here doesn't cover the
    // classes derived from it.
    std::wstring_view className;
    int32_t menu;
    Extra extra = Extra::None;
};

// Since names must match exactly, the kinds of dimension have a row each although they share one
// menu. A line and an arc share a menu too, but selecting one of each finds no row, because they
// have no common class.
constexpr ClassMenu kMenus[] = {
    {L"XoDbMline", Menu::kMline},
    {L"XoDbLine", Menu::kLineOrArc, Extra::SingleObjectOnly},
    {L"XoDbArc", Menu::kLineOrArc, Extra::SingleObjectOnly},
    {L"XoDb3dPolyline", ZelConversion::Menu::kPolyline},
    {L"XoDb2dPolyline", ZelConversion::Menu::kPolyline},
    {L"XoDbHatch", Menu::kHatch, Extra::SharedSubMenu},
    {L"XoDbMText", Menu::kMText, Extra::SharedSubMenu},
    {L"XoDbMLeader", Menu::kLeader, Extra::SharedSubMenu},
    {L"XoDbText", Menu::kText, Extra::SharedSubMenu},
    {L"XoDbFcf", Menu::kTolerance},
    {L"XoDbPolygonMesh", Menu::kMesh},
    {L"XoDbAlignedDimension", Menu::kDimension, Extra::SharedSubMenu},
    {L"XoDbRotatedDimension", Menu::kDimension, Extra::SharedSubMenu},
    {L"XoDbRadialDimension", Menu::kDimension, Extra::SharedSubMenu},
    {L"XoDbDiametricDimension", Menu::kDimension, Extra::SharedSubMenu},
    {L"XoDb2LineAngularDimension", Menu::kDimension, Extra::SharedSubMenu},
    {L"XoDb3PointAngularDimension", Menu::kDimension, Extra::SharedSubMenu},
};

constexpr uintptr_t kDimensionStyleOrder = zelMenuPlace(11, 15);

// Pairs a menu item with the number of the command that it sends. A new item in one of the menus
// needs a row here to be found by onMenuCommand, unless it belongs to the shared submenu.
constexpr ZelMenuRow kItems[] = {
    {ZelConversion::MenuItem::kEditMline, ZelConversion::Command::kEditMline},
    {ZelConversion::MenuItem::kEditPolyline, ZelConversion::Command::kEditPolyline},
    {Item::kJoinCurves, Text::kJoinCurves},
    {Item::kEditHatch, Text::kEditHatch},
    {Item::kSetNestedObjectsByBlock, ZelDrafting::Command::kSetNestedObjectsByBlock},
    {Item::kHatchSetOrigin, ZelDrafting::Command::kHatchSetOrigin},
    {Item::kHatchSetBoundary, ZelDrafting::Command::kHatchSetBoundary},
    {Item::kHatchGenerateBoundary, ZelDrafting::Command::kHatchGenerateBoundary},
    {Item::kEditText, Text::kEditText},
    {Item::kFindText, Text::kFindText},
    {Item::kEditMText, Text::kEditMText},
    {Item::kEditTolerance, Text::kEditTolerance},
    {ZelConversion::MenuItem::kEditLeader, ZelConversion::Command::kEditLeader},
    {Item::kDimensionStyle, Text::kDimensionStyle},
    {Item::kEditMesh, Text::kEditMesh},
};

// Returns null unless the objects have exactly the same class. Erased objects count only after the first live one.
const XoRxClass* exactCommonClass(const XoDbObjectIdArray& ids) {
    // Stays null until the first live object. An erased object followed by a line therefore gives
    // the line class, but a line followed by an erased object gives null, as null differs from the
    // class already found. An empty array gives null as well.
    const XoRxClass* common = nullptr;
    for (const XoDbObjectId id : ids) {
        const XoRxClass* own = id.isErased() ? nullptr : id.runtimeClass();
        if (common && own != common)
            return nullptr;
        common = own;
    }
    return common;
}

// Finds the row for the common class, or null if there is none. Two lines match their row by name
// but fail the test for a single object, so they get no menu. The length counts erased ids too.
const ClassMenu* menuFor(const XoDbObjectIdArray& ids) {
    if (const XoRxClass* common = exactCommonClass(ids))
        for (const ClassMenu& row : kMenus)
            if (row.className == common->name() && (row.extra != Extra::SingleObjectOnly || ids.length() == 1))
                return &row;
    return nullptr;
}

}  // namespace

CMenu* ZelUiCmdZelCore::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    // The class passed in only decides whether these are entities at all. The row is chosen from
    // the ids, which may turn out to have no common class.
    const ClassMenu* row = objectClass && objectClass->isDerivedFrom(XoDbEntity::desc()) ? menuFor(ids) : nullptr;
    CMenu* menu = row ? loadMenu(row->menu) : nullptr;
    // Null covers both a missing row and a menu that couldn't be loaded. Past this point `row`
    // can't be null, so it is used below without another test.
    if (!menu)
        return nullptr;
    menu->setData(Item::kDimensionStyle, kDimensionStyleOrder);
    if (row->extra == Extra::SharedSubMenu)
        insertSharedSubMenu(menu, ZelSharedSubMenu::kPlace, Zel::canHaveAnnotationScales(ids), /*allowLastItem=*/true);
    return menu;
}

int ZelUiCmdZelCore::onMenuCommand(int32_t item) {
    // Items of the shared submenu have no rows in kItems, so they must be sorted out before the
    // lookup.
    if (isSharedSubMenuItem(item))
        return onSharedSubMenuCommand(item, true);
    return zelSendMenuCommand(*this, kItems, item);
}
