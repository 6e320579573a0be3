#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "system/text/Text.h"
#include "system/windows/GuiCounts.h"

// The state of an item. All state flags are in the low byte, since code that builds menus keeps only that byte.
enum XoMenuFlag : uint32_t {
    kMenuGreyed = 0x1,
    kMenuDisabled = 0x2,
    kMenuChecked = 0x8,
    kMenuPopup = 0x10,
    kMenuOwnerDrawn = 0x20,
    kMenuSeparator = 0x40,

    kMenuByPosition = 0x400,  // for calls: the item is given by its position instead of its command number
};

// A menu, which owns its sub-menus. xoTrackPopupMenu shows it.
//
// A position refers to an item of this menu; a command number can also refer to an item of a sub-menu. If there is no
// such item, functions change nothing and return 0, false, null or an empty text.
class CMenu {
public:
    virtual ~CMenu() = default;
    CMenu() = default;
    CMenu(CMenu&&) = default;
    CMenu& operator=(CMenu&&) = default;

    int count() const { return static_cast<int>(m_items.size()); }
    int32_t idAt(int position) const;         // -1 if there is no item or it opens a sub-menu
    ZelRmCString textAt(int position) const;  // at most 254 characters
    uint32_t stateAt(int position) const;
    uintptr_t dataAt(int position) const;  // wide enough for a pointer
    bool setDataAt(int position, uintptr_t data);
    bool setOwnerDrawn(int position);  // the item's data is then a bitmap
    CMenu* subMenuAt(int position);    // owned by the item

    void append(uint32_t state, int32_t id, std::wstring_view text = {});
    void append(uint32_t state, CMenu subMenu, std::wstring_view text);
    void appendSeparator() { append(kMenuSeparator, 0); }
    // Inserts an item in front of the item `before`, or at the end if there is no such item.
    void insert(int32_t before, uint32_t flagsAndState, int32_t id, std::wstring_view text = {});
    void insert(int32_t before, uint32_t flagsAndState, CMenu subMenu, std::wstring_view text);

    bool remove(int32_t item, uint32_t flags = 0);
    bool enable(int32_t item, uint32_t flagsAndState);  // 0, kMenuGreyed or kMenuDisabled
    bool check(int32_t item, uint32_t flagsAndState);   // 0 or kMenuChecked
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
        CMenu* menu = nullptr;  // null if there is no such item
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
