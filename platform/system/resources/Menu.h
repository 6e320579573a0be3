#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "system/text/Text.h"
#include "system/windows/GuiCounts.h"

// State of an item. All flags lie in the low byte, since menu builders keep only that of a sub-menu.
enum XoMenuFlag : uint32_t {
    kMenuGreyed = 0x1,
    kMenuDisabled = 0x2,
    kMenuChecked = 0x8,
    kMenuPopup = 0x10,
    kMenuOwnerDrawn = 0x20,
    kMenuSeparator = 0x40,

    kMenuByPosition = 0x400,  // in a call: the item is named by its position, else by its command number
};

// A menu and its sub-menus. Showing it is the host's. A menu is moved into the item that opens it, and is then that
// item's.
//
// Items named by position are this menu's own, those named by command number are looked for in sub-menus too. What
// names no item answers the value told, and changes nothing.
class CMenu {
public:
    virtual ~CMenu() = default;
    CMenu() = default;
    CMenu(CMenu&&) = default;
    CMenu& operator=(CMenu&&) = default;

    int count() const { return static_cast<int>(m_items.size()); }
    int32_t idAt(int position) const;         // -1, also for a sub-menu
    ZelRmCString textAt(int position) const;  // at most 254 characters
    uint32_t stateAt(int position) const;     // 0
    uintptr_t dataAt(int position) const;     // 0; wide enough for a pointer
    bool setDataAt(int position, uintptr_t data);
    bool setOwnerDrawn(int position);  // its data is a bitmap from now on
    CMenu* subMenuAt(int position);    // null; stays the item's

    void append(uint32_t state, int32_t id, std::wstring_view text = {});
    void append(uint32_t state, CMenu subMenu, std::wstring_view text);
    void appendSeparator() { append(kMenuSeparator, 0); }
    // Before the item named; at the end without one.
    void insert(int32_t before, uint32_t flagsAndState, int32_t id, std::wstring_view text = {});
    void insert(int32_t before, uint32_t flagsAndState, CMenu subMenu, std::wstring_view text);

    bool remove(int32_t item, uint32_t flags = 0);
    bool enable(int32_t item, uint32_t flagsAndState);  // plain, greyed or disabled
    bool check(int32_t item, uint32_t flagsAndState);   // checked or plain
    bool setData(int32_t id, uintptr_t data);
    ZelRmCString textOf(int32_t id);

private:
    struct Item {
        int32_t id;
        uint32_t state;
        std::wstring text;
        uintptr_t data = 0;
        std::unique_ptr<CMenu> subMenu;
    };
    struct Place {
        CMenu* menu = nullptr;  // null: no such item
        int position = 0;
        Item* operator->() const { return &menu->m_items[static_cast<size_t>(position)]; }
    };
    Place find(int32_t item, uint32_t flags);
    const Item* at(int position) const;
    void insertItem(int32_t before, uint32_t flags, Item item);
    bool setState(int32_t item, uint32_t flagsAndState, uint32_t mask);

    std::vector<Item> m_items;
    XoGuiCounted<XoGuiKind::User> m_counted;
};

using ZelRmCMenu = CMenu;
