// The context-menu items that all entities have.
#include "app/subsystems/Commands.h"
#include "base/blocks/MvBlockRef.h"
#include "base/data/Access.h"
#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/entities/Dimension.h"
#include "host/db/entities/Hatch.h"
#include "host/db/entities/MText.h"
#include "host/db/entities/Outlines.h"
#include "host/db/entities/Text.h"
#include "host/db/entities/Viewport.h"
#include "ui/cmd/CommandGroup.h"
#include "ui/cmd/MenuRows.h"
#include "ui/commands/core/CoreCommandTexts.h"
#include "util/images/CommonImages.h"
#include "util/objects/DetailComponents.h"

namespace {

constexpr int32_t kMenu = 8307;

enum EntityMenuItem : int32_t {
    kViewerInOtherMenus = 7571,
    kSelectSimilar = 11189,
    kViewer = 11269,
    kDrawAnother = 12249,
    kSelectOnSameLayer = 24574
};
enum EntityCommand : int32_t {  // local names
    kViewerCommand = 8013,
    kSelectOnSameLayerCommand = 8019,
    kDrawAnotherCommand = 12250
};

// Joins an item and its command with the place that getContextMenu writes into the menu as the
// item's data.
struct PlacedRow {
    ZelMenuRow row;
    uintptr_t place;
};
// Serves both directions: getContextMenu takes the places from it, and onMenuCommand finds the
// command to send. An item that is in the menu resource but not here gets no place and runs
// nothing.
constexpr PlacedRow kItems[] = {
    {{kDrawAnother, kDrawAnotherCommand}, zelMenuPlace(9)},
    {ZelSharedMenuRow::kDrawAgain, zelMenuPlace(11)},
    {{kViewer, kViewerCommand}, zelMenuPlace(13)},
    {{kSelectSimilar, ZelCoreCommandText::kSelectSimilar}, zelMenuPlace(14, 1)},
    {{kSelectOnSameLayer, kSelectOnSameLayerCommand}, zelMenuPlace(14, 2)},
    {ZelSharedMenuRow::kObjectDisplay, zelMenuPlace(14, 15)},
    {ZelSharedMenuRow::kProperties, zelMenuPlace(15, 15)},
};

struct ItemImage {
    int32_t item;
    int image;
};
constexpr ItemImage kSharedSubMenuImages[] = {{ZelSharedSubMenu::kAddCurrentScale, 92},
                                              {ZelSharedSubMenu::kRemoveCurrentScale, 93},
                                              {ZelSharedSubMenu::kChooseScales, 91}};
constexpr ItemImage kOwnImages[] = {{kViewer, 32}, {kDrawAnother, 127}};  // not for viewports

// The menus of these classes, and of multi-view blocks, contain the shared sub-menu already.
constexpr XoRxClass* (*kWithOwnSubMenu[])() = {
    &XoDbBlockReference::desc,
    &XoDbHatch::desc,
    &XoDbMText::desc,
    &XoDbText::desc,
    &XoDbAlignedDimension::desc,
    &XoDbRotatedDimension::desc,
    &XoDbRadialDimension::desc,
    &XoDbDiametricDimension::desc,
    &XoDb2LineAngularDimension::desc,
    &XoDb3PointAngularDimension::desc,
    &XoDbMLeader::desc,
};

// Multi-view blocks match together with classes derived from them, but the classes in the table
// match exactly, so a class derived from one of these doesn't count. An id without a class gives
// false.
bool hasOwnSubMenu(XoDbObjectId id) {
    const XoRxClass* const record = id.runtimeClass();
    return record && (record->isDerivedFrom(ZelDbMvBlockRef::desc()) ||
                      std::any_of(std::begin(kWithOwnSubMenu), std::end(kWithOwnSubMenu),
                                  [record](const auto& classOf) { return record == classOf(); }));
}

// For objects that can have annotation scales, the sub-menu is wanted if their classes differ or
// if none has its own. Two hatches don't get it, a hatch with a text does, and so do two objects
// of a class that is not in the table.
bool wantsSharedSubMenu(const XoDbObjectIdArray& ids) {
    const auto isOfOtherClass = [&ids](XoDbObjectId id) { return id.runtimeClass() != ids.front().runtimeClass(); };
    return Zel::canHaveAnnotationScales(ids) && (std::any_of(ids.begin(), ids.end(), isOfOtherClass) ||
                                                 std::none_of(ids.begin(), ids.end(), &hasOwnSubMenu));
}

// Looks only at a selection of exactly one object; for any other count a null id is opened
// instead. The range of cells is needed just for the call, and only the yes or no is used.
bool hasSelectedCells(const XoDbObjectIdArray& ids) {
    XoDbTableEntity::CellRange cells;
    const XoDbOpened<XoDbTableEntity> table(ids.length() == 1 ? ids.front() : XoDbObjectId());
    return table && table->subSelection(cells);
}

// The product's objects and detail components have their own commands for that.
bool canDrawAnother(const XoDbObjectIdArray& ids) {
    // Requires exactly one object. Otherwise the class stays null and the answer is no.
    const XoRxClass* const record = ids.length() == 1 ? ids.front().runtimeClass() : nullptr;
    return record && !record->isDerivedFrom(ZelDbEntity::desc()) && !Zelu::haveSameDetailComponent(ids);
}

}  // namespace

class ZelUiCmdEntity : public ZelUiCmd {
public:
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;

    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override {
        // Answers only for the base class of all entities itself, not for derived classes, so
        // these items are supplied once for a selection. A table with selected cells gets none of
        // them.
        if (objectClass != XoDbEntity::desc() || hasSelectedCells(ids))
            return nullptr;
        CMenu* const menu = loadMenu(kMenu);
        if (!menu)
            return nullptr;
        // The places are written before anything is removed, while every item of the resource is
        // still in the menu.
        for (const PlacedRow& one : kItems)
            menu->setData(one.row.item, one.place);
        if (!canDrawAnother(ids))
            menu->remove(kDrawAnother);
        // The menu resource holds a placeholder for the sub-menu. It is removed if the sub-menu
        // isn't wanted and also if inserting it fails, so it is never left without content. The
        // insertion is tried only when the first test passes.
        if (!wantsSharedSubMenu(ids) ||
            !insertSharedSubMenu(menu, ZelSharedSubMenu::kPlace, /*allowed=*/true, /*allowLastItem=*/true))
            menu->remove(ZelSharedSubMenu::kPlace);
        return menu;
    }

    // Translates a chosen item into a command. Items of the shared sub-menu are passed on first;
    // the others are looked up in kItems, and an unknown item returns 0.
    int onMenuCommand(int32_t item) override {
        if (isSharedSubMenuItem(item))
            return onSharedSubMenuCommand(item, true);
        // The same viewer command has another item number in other menus. It is mapped to kViewer
        // because kItems lists only that one.
        if (item == kViewerInOtherMenus)
            item = kViewer;
        for (const PlacedRow& one : kItems)
            if (one.row.item == item)
                return sendCommand(one.row.commandText, one.row.wrapsUpInactive);
        return 0;
    }

    // Returns the sum of what the addImage calls report, or 0 for a class other than the common
    // base class.
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override {
        if (objectClass != XoDbEntity::desc())
            return 0;
        // Not used by name, but it has to live until the last addImage call is done.
        const ZelCommonImages keepsImagesLoaded;
        int count = 0;
        for (const ItemImage& row : kSharedSubMenuImages)
            count += addImage(row.item, row.image, images);
        // The first object decides about the command images. They are left out if there is no
        // object, if it can't be opened, or if its class is exactly the viewport class.
        const XoDbOpened<XoDbEntity> first(ids.isEmpty() ? XoDbObjectId() : ids.front());
        if (first && first->isA() != XoDbViewport::desc())
            for (const ItemImage& row : kOwnImages)
                count += addImage(row.item, row.image, images);
        return count;
    }
};

std::unique_ptr<ZelUiCmd> newEntityCommands() {
    return std::make_unique<ZelUiCmdEntity>();
}
