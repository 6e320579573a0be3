// Context menus, and the state of menu items that menu macros set.
#pragma once

#include <cstdint>
#include <string>

#include "host/db/ObjectId.h"
#include "host/rx/Class.h"
#include "host/rx/ReactorList.h"

class CMenu;
class XoApDocument;
class XoDbFullSubentPath;

// Supplies items for the context menu of a class of objects, or for the default menu.
class XoEdUIContext : public XoRxObject, public XoListedReactor {
    XO_CLASS(XoEdUIContext)

public:
    // Both answer a menu that the context keeps, or null. The first form is asked when sub-entities are picked.
    virtual CMenu* getMenuContext(const XoRxClass* objectClass, const XoDbObjectIdArray& ids,
                                  const XoArray<XoDbFullSubentPath>& subentities);
    virtual CMenu* getMenuContext(const XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    virtual void onCommand(uint32_t command) = 0;
    virtual void onUpdateMenu() {}
};

// False for null and for what is registered already.
bool xoedAddObjectContextMenu(XoRxClass* objectClass, XoEdUIContext* context, const void* applicationId);
bool xoedRemoveObjectContextMenu(XoRxClass* objectClass, XoEdUIContext* context);
bool xoedAddDefaultContextMenu(XoEdUIContext* context, const void* applicationId,
                               const wchar_t* applicationName = nullptr);
bool xoedRemoveDefaultContextMenu(XoEdUIContext* context);

// The menu that a right click opens: its items go to the transcript, and a pick runs the command of the context that
// supplied it.
class XoEdOpenMenu {
public:
    static void open(const XoApDocument* document);  // for the objects with grips; without any, the default menu
    // By text, or by command without one. False for a greyed or missing item; the menu closes.
    static bool pick(int32_t command, const std::wstring& itemText = {});
};

// "group.item=" makes the item plain, "...=~" greyed, "...=!." checked.
enum class XoEdMenuItemState { Enabled, Greyed, Checked };
int xoedMenuCmd(const wchar_t* macro);
XoEdMenuItemState xoedMenuItemState(const std::wstring& item);  // "group.item", without regard to case
