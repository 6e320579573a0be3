// The context menu of multi-view block references.
#include "app/documents/CoreDocumentData.h"
#include "base/blocks/ElevationLabelAnchor.h"
#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "base/grip/GripManager.h"
#include "blocks/grips/MvBlockEditStates.h"
#include "blocks/mvblock/MvBlockCommands.h"
#include "blocks/mvblock/MvBlockTexts.h"
#include "host/db/Opened.h"
#include "host/ed/Variables.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelMvBlock;

namespace {

constexpr int kAddSelectedImage = 127;  // one of the common images
constexpr uintptr_t kAddSelectedPlace = zelMenuPlace(9), kElevationLabelPlace = zelMenuPlace(11),
                    kEditDefinitionPlace = zelMenuPlace(11, 15), kCopyDefinitionPlace = zelMenuPlace(12);

// Pairs menu items with the text numbers of command names, as in 7566 with 8005 for kAdd. The row
// of kAddSelected does not apply in every case: onMenuCommand sends another command first if a
// single schedule tag is selected.
constexpr ZelMenuRow kMenuRows[] = {
    {.item = MenuItem::kAdd, .commandText = Command::kAdd, .wrapsUpInactive = false},
    {.item = MenuItem::kAddSelected, .commandText = Command::kAddSelected, .wrapsUpInactive = false},
    {MenuItem::kModify, Command::kModifyCommandLine},
    {MenuItem::kDefine, Command::kDefine},
    {MenuItem::kEditDefinition, Command::kDefinitionEdit},
    {MenuItem::kElevationLabelModify, Command::kElevationLabelModify},
    {MenuItem::kEditViewBlockOffsets, Command::kEditViewBlockOffsets},
    {MenuItem::kExitEditViewBlockOffsets, Command::kExitEditViewBlockOffsets},
    {MenuItem::kEditAttributes, Command::kEditAttributes},
    {MenuItem::kExitEditAttributes, Command::kExitEditAttributes},
    ZelSharedMenuRow::kCopyStyle,
};

bool servesClass(const XoRxClass* objectClass) {
    return objectClass && objectClass->isDerivedFrom(ZelDbMvBlockRef::desc());
}

// False for an object that cannot be opened or has no anchor, so plain references keep the
// elevation label item. Only an anchor of another exact class gives true.
bool hasAnchorOfOtherKind(XoDbObjectId id) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(id);
    return entity && entity->isAnchored() && entity->anchorId().runtimeClass() != ZelDbElevationLabelAnchor::desc();
}

bool isAnnotativeSelected() {
    resbuf selected;
    // If the variable cannot be read, the answer is false and the uninitialised value is left
    // alone.
    return xoedGetVar(L"ANNOSELECTED", &selected) == XoResult::Normal && selected.int16 != 0;
}

// An edit state can be entered while some object has none, and left when all objects have it. If some objects
// edit their view blocks and others their attributes, neither is possible.
void removeUnfittingStateItems(CMenu& menu, const XoDbObjectIdArray& ids) {
    // One pass gathers three facts about the whole selection, from which the four items are
    // decided. For two references, one without a state and one editing view blocks, someHaveNone
    // and editsViewBlocks are true, and only kEditViewBlockOffsets stays. An empty selection
    // leaves all three false, which removes all four items.
    bool someHaveNone = false, editsViewBlocks = false, editsAttributes = false;
    for (const XoDbObjectId id : ids) {
        const ZelEditState* const state = ZelGripManager::instance().editStates().state(id);
        const XoRxClass* const kind = state ? state->isA() : nullptr;
        someHaveNone |= !state;
        editsViewBlocks |= kind == ZelEditStateGripEditViewBlock::desc();
        // Justifying attributes counts as editing them, so the same exit item serves both states.
        editsAttributes |=
            kind == ZelEditStateGripEditAttribute::desc() || kind == ZelEditStateGripEditAttributeJustification::desc();
    }
    const std::pair<int32_t, bool> kept[] = {
        {MenuItem::kEditViewBlockOffsets, someHaveNone && !editsAttributes},
        {MenuItem::kEditAttributes, someHaveNone && !editsViewBlocks},
        {MenuItem::kExitEditViewBlockOffsets, !someHaveNone && editsViewBlocks && !editsAttributes},
        {MenuItem::kExitEditAttributes, !someHaveNone && editsAttributes && !editsViewBlocks},
    };
    for (const auto& [item, isKept] : kept)
        if (!isKept)
            menu.remove(item);
}

bool isOneScheduleTagSelected() {
    const ZelDocumentDataZelCore* const data = ZelDocumentDataZelCore::current();
    // Uses the document's own selection, because onMenuCommand receives an item number and no ids.
    // Anything but exactly one object gives false, which also makes front() valid below.
    if (!data || data->pickfirstIds.length() != 1)
        return false;
    const XoDbOpened<ZelDbMvBlockRef> reference(data->pickfirstIds.front());
    return reference && reference->isScheduleTag(true);
}

}  // namespace

CMenu* ZelUiCmdMvBlockDef::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    // Owned here until release() at the end, so an exception on the way does not leak the menu.
    // For a class that is not served no menu is loaded.
    std::unique_ptr<CMenu> menu(servesClass(objectClass) ? loadMenu(kContextMenu) : nullptr);
    if (!menu)
        return nullptr;
    menu->setData(MenuItem::kAddSelected, kAddSelectedPlace);
    menu->setData(MenuItem::kElevationLabelModify, kElevationLabelPlace);
    menu->setData(MenuItem::kEditDefinition, kEditDefinitionPlace);
    menu->setData(ZelSharedMenuRow::kCopyStyle.item, kCopyDefinitionPlace);
    insertSharedSubMenu(menu.get(), ZelSharedSubMenu::kPlace, isAnnotativeSelected(), true);

    // Greyed rather than removed, so the item stays visible for several references. It disappears
    // below if they have no common definition.
    if (ids.length() > 1)
        menu->enable(MenuItem::kEditDefinition, kMenuGreyed);
    // One reference with another kind of anchor is enough to take the item away from the whole
    // selection.
    if (std::ranges::any_of(ids, &hasAnchorOfOtherKind))
        menu->remove(MenuItem::kElevationLabelModify);
    if (Zel::commonDefinition(ids).isNull()) {
        menu->remove(MenuItem::kEditDefinition);
        menu->remove(ZelSharedMenuRow::kCopyStyle.item);
    }
    // Works on the finished menu and removes by item number, so the earlier removals do not
    // disturb it.
    removeUnfittingStateItems(*menu, ids);
    return menu.release();
}

int ZelUiCmdMvBlockDef::onMenuCommand(int32_t item) {
    // Items of the shared sub menu are not in kMenuRows, so they must be caught before the table
    // is searched.
    if (isSharedSubMenuItem(item))
        return onSharedSubMenuCommand(item, true);
    // Must come before the table, whose row for the same item would send kAddSelected (8011)
    // instead of kTagAddSelected (24381).
    if (item == MenuItem::kAddSelected && isOneScheduleTagSelected())
        return sendCommand(Command::kTagAddSelected, false);
    return zelSendMenuCommand(*this, kMenuRows, item);
}

int ZelUiCmdMvBlockDef::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    if (!servesClass(objectClass))
        return 0;
    // The result is the sum of what both calls return; a class that is not served gives 0 above.
    return addClassImage(MenuItem::kEditDefinition, ZelDbMvBlockDef::desc(), images) +
           addImage(MenuItem::kAddSelected, kAddSelectedImage, images);
}
