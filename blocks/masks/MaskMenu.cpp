// The context menu of masks.
#include "base/blocks/MaskBlockRef.h"
#include "blocks/masks/MaskCommands.h"
#include "blocks/masks/MaskTexts.h"
#include "profiles/inplace/InplaceEditHandler.h"
#include "ui/cmd/MenuRows.h"

using namespace ZelMask;

namespace {

// A place in the menu, not an item number. It is right only while the rows above it are still
// there, so getContextMenu uses it before it removes items by number.
constexpr int kSeparatorAfterEditProfile = 2;
constexpr int kAddSelectedImage = 127;  // One of the common images.
constexpr uintptr_t kAddSelectedPlace = zelMenuPlace(9), kEditDefinitionPlace = zelMenuPlace(11, 15),
                    kCopyDefinitionPlace = zelMenuPlace(12);

// Pairs a menu item with the text number of the command's local name. Two items may share a
// command: kAttach (7553) and kAttachSelected (8528) both stand beside text 7962.
constexpr ZelMenuRow kMenuRows[] = {
    {.item = MenuItem::kAdd, .commandText = Command::kAdd, .wrapsUpInactive = false},
    {MenuItem::kModify, Command::kModifyCommandLine},
    {MenuItem::kDefine, Command::kDefine},
    {MenuItem::kAttach, Command::kAttach},
    {MenuItem::kAttachSelected, Command::kAttach},
    {MenuItem::kDetach, Command::kDetach},
    {MenuItem::kDetachSelected, Command::kDetach},
    {MenuItem::kProperties, Command::kProperties},
    {MenuItem::kEditDefinition, Command::kDefinitionEdit},
    {MenuItem::kEditProfile, Command::kProfileEdit},
    {.item = MenuItem::kAddSelected, .commandText = Command::kAddSelected, .wrapsUpInactive = false},
    ZelSharedMenuRow::kCopyStyle,
};

// Accepts derived classes too. A null class gives false, so the callers need no check of their
// own.
bool isMaskClass(const XoRxClass* objectClass) {
    return objectClass && objectClass->isDerivedFrom(ZelDbMaskBlockRef::desc());
}

}  // namespace

CMenu* ZelUiCmdMaskBlock::getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) {
    // The smart pointer frees the menu if a later step throws. For other classes it stays null and
    // nothing is loaded.
    std::unique_ptr<CMenu> menu(isMaskClass(objectClass) ? loadMenu(kContextMenu) : nullptr);
    if (!menu)
        return nullptr;
    menu->setData(MenuItem::kAddSelected, kAddSelectedPlace);
    menu->setData(MenuItem::kEditDefinition, kEditDefinitionPlace);
    menu->setData(ZelSharedMenuRow::kCopyStyle.item, kCopyDefinitionPlace);
    // An empty selection counts as not single, just like one of several masks.
    const bool isSingle = ids.length() == 1;
    if (!isSingle) {
        menu->remove(kSeparatorAfterEditProfile, kMenuByPosition);
        menu->enable(MenuItem::kEditDefinition, kMenuGreyed);
    }
    // front() is evaluated only for exactly one id, so an empty array is not read; otherwise a
    // null id is passed.
    ZelUiInplaceEditorCommandHandler::updateContextMenuItem(menu.get(), isSingle ? ids.front() : XoDbObjectId(),
                                                            isSingle, MenuItem::kEditProfile);
    // Without a definition that fits the whole selection there is nothing to edit or copy, so even
    // the greyed item goes.
    if (Zel::commonDefinition(ids).isNull()) {
        menu->remove(MenuItem::kEditDefinition);
        menu->remove(ZelSharedMenuRow::kCopyStyle.item);
    }
    // Ownership passes to the caller here.
    return menu.release();
}

int ZelUiCmdMaskBlock::onMenuCommand(int32_t item) {
    return zelSendMenuCommand(*this, kMenuRows, item);
}

int ZelUiCmdMaskBlock::addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray&, ZelUiCmdMenuImages& images) {
    if (!isMaskClass(objectClass))
        return 0;
    return addClassImage(MenuItem::kEditDefinition, ZelDbMaskBlockRef::desc(), images) +
           addImage(MenuItem::kAddSelected, kAddSelectedImage, images);
}
