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
    // Both return a menu that the context still owns, or null. The first one is called if sub-entities are selected.
    virtual CMenu* getMenuContext(const XoRxClass* objectClass, const XoDbObjectIdArray& ids,
                                  const XoArray<XoDbFullSubentPath>& subentities);
    virtual CMenu* getMenuContext(const XoRxClass* objectClass, const XoDbObjectIdArray& ids);
    virtual void onCommand(uint32_t command) = 0;
    virtual void onUpdateMenu() {}
};

// The functions that add return false for null and for a context that is already registered.
bool xoedAddObjectContextMenu(XoRxClass* objectClass, XoEdUIContext* context, const void* applicationId);
bool xoedRemoveObjectContextMenu(XoRxClass* objectClass, XoEdUIContext* context);
bool xoedAddDefaultContextMenu(XoEdUIContext* context, const void* applicationId,
                               const wchar_t* applicationName = nullptr);
bool xoedRemoveDefaultContextMenu(XoEdUIContext* context);

// The menu that a right click opens. Its items are printed on the command line. Picking an item calls `onCommand` of
// the context that supplied it.
class XoEdOpenMenu {
public:
    // For the objects in the grip set, or the default menu if it is empty.
    static void open(const XoApDocument* document);
    // Finds the item by its text, or by its command if the text is empty, and closes the menu. Returns false if the
    // item is greyed or missing.
    static bool pick(int32_t command, const std::wstring& itemText = {});
};

// The macro "group.item=" enables the item, "group.item=~" greys it, and "group.item=!." checks it.
enum class XoEdMenuItemState { Enabled, Greyed, Checked };
int xoedMenuCmd(const wchar_t* macro);
XoEdMenuItemState xoedMenuItemState(const std::wstring& item);  // "group.item", without regard to case
