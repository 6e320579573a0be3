/*
 * Implements what command groups have in common: registering commands, sending them as text, and
 * building parts of context menus. A table row passes from addCommands to addCommandByResourceId,
 * which loads the local name, and on to addCommand, which gives the handler to the host's command
 * stack. A menu choice goes the other way: its text is loaded and sent to the current document as
 * if it had been typed. Without m_application no text or menu is found and no command reaches the
 * host. The virtual functions at the end are the defaults for groups that don't handle a request.
 */
#include "ui/cmd/CommandGroup.h"

#include "app/AppQpo.h"
#include "app/CoreServices.h"
#include "base/app/Decorators.h"
#include "base/app/Messages.h"
#include "host/ap/DocumentManager.h"
#include "host/ap/HostServices.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/Variables.h"
#include "system/resources/ResourceModule.h"
#include "ui/cmd/CommandGroupManager.h"
#include "ui/cmd/MenuRows.h"
#include "util/images/ClassIcons.h"
#include "util/images/CommonImages.h"
#include "util/text/CoreTexts.h"
#include "util/text/SharedTexts.h"

using Volo::ErrorStatus;

namespace {

constexpr int32_t kLockedObjectsLeft = 11731, kCommandNotLoaded = 30110;
constexpr int32_t kSharedSubMenu = 12047, kSharedSubMenuLabel = 12053;
// Each item of the shared sub-menu sends a text. The texts are numbered in the order of the items.
constexpr int32_t kFirstSharedItem = ZelSharedSubMenu::kAddCurrentScale, kFirstSharedText = 12048;

// The text begins with the name of a command, which can belong to another module that is not loaded.
bool sendText(const ZelRmCString& text, bool wrapUpInactive) {
    // A missing text is the only case that returns false. An unknown command returns true, because
    // the user has been told and the menu item counts as handled.
    if (text.isEmpty())
        return false;
    // A text without a space is a name as a whole: find then returns npos, and substr takes
    // everything. From "NAME 1 2" only "NAME" is looked up.
    const std::wstring name = text.substr(0, text.find(L' '));
    if (!xoedCommandRunner().findTyped(name)) {
        zelPrintFailure(kCommandNotLoaded, name);
        return true;
    }
    // The added newline acts as the final Enter; without it the last input would be left waiting
    // on the command line.
    xoapDocManager()->executeString(xoapDocManager()->curDocument(), (text + L"\n").c_str(), false, wrapUpInactive,
                                    true);
    return true;
}

// Returns true if the sheet of a layout is active, and not one of its viewports.
bool isOnSheet() {
    const XoDbDatabase* db = xodbHostApplicationServices()->workingDatabase();
    // A tile mode of 0 means that a layout is active. Viewport number 1 is then the sheet itself,
    // and higher numbers are viewports on it. A missing database counts as not on a sheet.
    return db && db->header().integer(XoDbSetting::TileMode) == 0 && db->xrefBlockId().isNull() &&
           db->header().integer(XoDbSetting::ViewportNumber) == 1;
}

}  // namespace

bool ZelUiCmd::HostDialogList::areAvailable() const {
    return std::all_of(begin(), end(), [](const XoApHostDialog* dialog) { return dialog->isAvailable(); });
}

void ZelUiCmd::addCommand(const wchar_t* globalName, const ZelRmCString& localName, Handler handler, int32_t flags,
                          const HostDialogList& dialogs) {
    // Only commands that need dialogs are recorded. The record is made before the dialogs are
    // tested, so a command that was held back stays in m_records with isRegistered false.
    if (!dialogs.isEmpty()) {
        // The reference is valid only until m_records grows again, so it must not be kept beyond
        // this block.
        CommandRecord& record =
            m_records.emplace_back(CommandRecord{globalName, localName, handler, flags, dialogs, 0u});
        if (!record.dialogs.areAvailable())
            return;
        record.isRegistered = true;
    }
    XoEdCommandStack* stack = xoedCommandStack();
    // The application can withhold single commands by their global names; this is not an error and
    // prints nothing.
    if (!stack || !m_application || !m_application->isCommandAllowed(globalName))
        return;
    // The application's name serves as the host's command group, so its commands are filed
    // together there.
    const ErrorStatus status =
        stack->addCommand(m_application->name().c_str(), globalName, localName.c_str(), flags, handler);
    if (status != ErrorStatus::Ok) {
        // The status alone would not tell which command was refused, so its name is printed first.
        zelPrint(ZelSharedText::kCommandRefused, globalName);
        zelBaseReportStatus(status);
    }
}

void ZelUiCmd::addCommandByResourceId(const wchar_t* globalName, int32_t localNameId, Handler handler, int32_t flags,
                                      const HostDialogList& dialogs) {
    const ZelRmCString localName = loadString(localNameId);
    if (!localName.isEmpty())
        addCommand(globalName, localName, handler, flags, dialogs);
}

void ZelUiCmd::addCommands(std::span<const CommandRow> rows) {
    for (const CommandRow& row : rows) {
        // The row's function is called here, at registration, since a constant table cannot hold
        // the dialog itself. A row without one passes an empty list, which addCommand neither
        // tests nor records.
        HostDialogList dialogs;
        if (row.dialog)
            dialogs.add(row.dialog());
        addCommandByResourceId(row.globalName, row.localNameId, row.handler, row.flags, dialogs);
    }
}

ZelRmCString ZelUiCmd::loadString(int32_t number) const {
    // Without an application the result is an empty text, which the callers treat like a missing
    // one.
    return m_application ? Zel::loadText(m_application->name().c_str(), number) : ZelRmCString();
}

CMenu* ZelUiCmd::loadMenu(int32_t number) const {
    const XoResourceModule* resources = m_application ? ZelRm::GetResourceHandle(m_application->name()) : nullptr;
    return resources ? resources->loadMenu(number).release() : nullptr;
}

bool ZelUiCmd::sendCommand(int32_t textId, bool wrapUpInactive) {
    // The number 0 stands for no text, and nothing is loaded for it.
    return textId != 0 && sendText(loadString(textId), wrapUpInactive);
}

void ZelUiCmd::eraseObjects(const XoDbObjectIdArray& ids) {
    int locked = 0;
    // Each object is opened and erased on its own, so a failure doesn't stop the rest. Locked ones
    // are only counted: of five objects with two on locked layers, three are erased and one
    // message gives the number 2. Other failures are reported one by one.
    for (XoDbObjectId id : ids) {
        const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite);
        if (entity.status() == ErrorStatus::OnLockedLayer)
            ++locked;
        else
            zelBaseReportStatus(entity ? entity->erase() : entity.status());
    }
    if (locked > 0)
        zelPrintFailure(kLockedObjectsLeft, std::to_wstring(locked));
}

bool ZelUiCmd::isSharedSubMenuItem(int32_t item) {
    // Both ends belong to the range, so the ids of the sub-menu's items have to be consecutive,
    // and a group must keep its own item ids outside it.
    return item >= kFirstSharedItem && item <= ZelSharedSubMenu::kLastItem;
}

bool ZelUiCmd::insertSharedSubMenu(CMenu* menu, int32_t placeholder, bool allowed, bool allowLastItem) {
    // The sub-menu comes from the core's resources and not from the group's application, since
    // several applications use it. If it can't be loaded, the menu keeps its placeholder.
    const XoResourceModule* resources = ZelRm::GetResourceHandle(kZelCoreName);
    std::unique_ptr<CMenu> subMenu = resources ? resources->loadMenu(kSharedSubMenu) : nullptr;
    if (!subMenu)
        return false;
    resbuf selected;
    // The value is read only if the variable could be fetched. A failed query greys the item, just
    // as any value other than 1 does.
    if (xoedGetVar(L"ANNOSELECTED", &selected) != XoResult::Normal || selected.int16 != 1)
        subMenu->enable(ZelSharedSubMenu::kRemoveCurrentScale, kMenuGreyed);
    if (!allowLastItem)
        subMenu->enable(ZelSharedSubMenu::kLastItem, kMenuGreyed);
    // On the sheet of a layout the whole sub-menu is greyed, whatever the caller allows.
    const uint32_t state = allowed && !isOnSheet() ? 0u : uint32_t{kMenuGreyed};
    // The placeholder marks the position, so the sub-menu is inserted there before the placeholder
    // is removed. The resources can't be null here, because the sub-menu was loaded from them.
    menu->insert(placeholder, state, std::move(*subMenu), resources->loadString(kSharedSubMenuLabel));
    menu->remove(placeholder);
    return true;
}

bool ZelUiCmd::onSharedSubMenuCommand(int32_t item, bool wrapUpInactive) {
    // The range is tested first, as the offset would otherwise lead to an unrelated text. The
    // third item has the offset 2 and sends text 12048 + 2 = 12050.
    return isSharedSubMenuItem(item) && sendText(zelText(kFirstSharedText + item - kFirstSharedItem), wrapUpInactive);
}

int ZelUiCmd::addImage(int32_t item, int sharedImage, ZelUiCmdMenuImages& images) {
    constexpr int kSharedImages = 131;
    // The index has to be below the number of shared images. The last argument is false because
    // the icon still belongs to the shared collection, whereas addClassImage passes true and gives
    // its icon away.
    return sharedImage < kSharedImages &&
           images.addIcon(static_cast<uint32_t>(item), ZelCommonImages().getIcon(sharedImage), false);
}

bool ZelUiCmd::addClassImage(int32_t item, XoRxClass* objectClass, ZelUiCmdMenuImages& images) {
    std::unique_ptr<XoIcon> icon;
    Zelu::classIcon(objectClass, icon);
    if (!icon)
        return false;
    // Ownership passes only if the icon was accepted; otherwise the pointer still deletes it.
    if (images.addIcon(static_cast<uint32_t>(item), icon.get(), true))
        icon.release();  // The images own it now.
    return true;
}

bool ZelUiCmd::addClassNameImage(int32_t item, const wchar_t* className, ZelUiCmdMenuImages& images) {
    // A null name, or a class that no decorator announces, gives no image and returns false.
    const ZelRxClassDecorator* decorator = className ? ZelDecoratorManager::find(className) : nullptr;
    return decorator && addClassImage(item, decorator->rxClass(), images);
}

int ZelUiCmd::removeMenuItem(CMenu* menu, int32_t item, uint32_t flags) {
    ZelUiCmdMgr* manager = zelCommandGroupManager();
    return manager ? manager->removeMenuItem(menu, item, flags) : 0;
}

// Neither overload calls the other, so a group has to override the one that matches the request it
// wants to answer.
CMenu* ZelUiCmd::getContextMenu(XoRxClass*, const XoDbObjectIdArray&, const Subentities&) {
    return nullptr;
}
CMenu* ZelUiCmd::getContextMenu(XoRxClass*, const XoDbObjectIdArray&) {
    return nullptr;
}
void ZelUiCmd::onMenuBuilt(CMenu*) {}
int ZelUiCmd::onMenuCommand(int32_t) {
    return 0;
}
void ZelUiCmd::registerCommands(XoEdCommandStack*, const wchar_t*) {}
void ZelUiCmd::spareHook() {}
int ZelUiCmd::editDefinitions(XoRxObject*, CWnd*, bool&) {
    return 0;
}
int ZelUiCmd::showProperties(XoRxClass*, const XoDbObjectIdArray&, CWnd*, bool&) {
    return 0;
}
int ZelUiCmd::selectionHookA(XoRxClass*, const XoDbObjectIdArray&, CWnd*, bool&) {
    return 0;
}
int ZelUiCmd::selectionHookB(XoRxClass*, const XoDbObjectIdArray&) {
    return 0;
}
int ZelUiCmd::selectionHookC(XoRxClass*, const XoDbObjectIdArray&) {
    return 0;
}
int ZelUiCmd::setDefinitionFromDrawing(XoRxObject*, bool) {
    return 0;
}
// Here Ok would claim the object, so the default is an error status instead of 0 or false.
ErrorStatus ZelUiCmd::setObjectDefaults(XoDbObject*, XoDbDatabase*) {
    return ErrorStatus::InvalidInput;
}
// A group that serves only its own objects must override this; otherwise it is registered for all
// entities.
void ZelUiCmd::getServedClasses(XoArray<XoRxClass*>& classes) {
    classes.append(XoDbEntity::desc());
}
bool ZelUiCmd::doInplaceEditOperation(XoRxClass*, XoRxClass*, ZelInplaceOperation, const ZelInplaceEditIds&) {
    return false;
}
// The output parameter is left untouched, so the caller's value stands if no group answers. The
// other defaults treat theirs the same way.
bool ZelUiCmd::queryInplaceEditOperation(XoRxClass*, XoRxClass*, ZelInplaceQuery, bool&) {
    return false;
}
bool ZelUiCmd::doDraftingToolCommand(ZelUiDraftingToolCmdParams&) {
    return false;
}
bool ZelUiCmd::checkDraftingToolMenu(const ZelUiDraftingToolMenuParams&, bool&) {
    return false;
}
bool ZelUiCmd::getDraftingToolTargets(ZelLineworkOperation, XoDbObjectIdArray&, bool&) {
    return false;
}
int ZelUiCmd::addMenuImages(XoRxClass*, const XoDbObjectIdArray&, const Subentities&, ZelUiCmdMenuImages&) {
    return 0;
}
int ZelUiCmd::addMenuImages(XoRxClass*, const XoDbObjectIdArray&, ZelUiCmdMenuImages&) {
    return 0;
}
bool ZelUiCmd::spareQuery() {
    return false;
}
