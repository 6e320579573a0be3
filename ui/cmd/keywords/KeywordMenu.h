// The keywords of one running prompt, in the three forms that it needs: the string for the host, the list in its
// message, and a menu. Picking a menu item types its keyword into the command line.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "system/resources/Menu.h"

// Returns the part of a keyword text such as "Left,L|Left side|LEFT" that the user types: everything before the first
// blank, comma or bar.
std::wstring_view zelKeywordToken(std::wstring_view text);

class ZelUiMenu {
public:
    enum Flag : uint32_t {
        NotInMenu = 0x1,
        NotListed = 0x2,
        Greyed = 0x4,  // shown in the menu only, where it can't be picked
        Checked = 0x8,
        BeginsSubMenu = 0x40,  // its menu text is the label of the sub-menu
        EndsSubMenu = 0x80,    // the innermost one
        Separator = 0x100,
        Cancels = 0x200,  // picking it cancels the command, greyed or not
    };

    ZelUiMenu() = default;
    ZelUiMenu(const ZelUiMenu&) = default;
    ZelUiMenu& operator=(const ZelUiMenu&) = default;
    virtual ~ZelUiMenu() = default;

    // A local entry is "keyword", "keyword|menu text" or "keyword|menu text|text in the list". Items with an empty
    // global name can't be picked.
    void addItem(const wchar_t* localEntry, const wchar_t* globalName, uint32_t flags = 0);
    void addItem(const ZelRmCString& localEntry, const ZelRmCString& globalName, uint32_t flags = 0);
    void addKeyword(const wchar_t* localEntry, uint32_t flags = 0);  // the keyword is also the global name
    void addSeparator() { addItem(L"", L"", Separator); }
    void beginSubMenu(const wchar_t* label) { addItem(label, L"", BeginsSubMenu); }
    void endSubMenu() { addItem(L"", L"", EndsSubMenu); }
    void addCancelItem(const wchar_t* text) { addItem(text, L"", Cancels); }
    void append(const ZelUiMenu* other);  // does nothing for null
    void clear() { m_entries.clear(); }
    bool isEmpty() const { return m_entries.empty(); }

    // These find the keyword as findItem does, and ignore unknown ones.
    void enableItem(const wchar_t* keyword) { setFlag(keyword, Greyed, false); }
    void disableItem(const wchar_t* keyword) { setFlag(keyword, Greyed, true); }
    void checkItem(const wchar_t* keyword) { setFlag(keyword, Checked, true); }
    void uncheckItem(const wchar_t* keyword) { setFlag(keyword, Checked, false); }

    int findItem(const wchar_t* text) const;  // searches the global names first, then the local ones; -1 if not found
    ZelRmCString localNameAt(int index) const;
    ZelRmCString globalNameAt(int index) const;
    static ZelRmCString shownLabel(const wchar_t* localEntry);
    static ZelRmCString menuText(const wchar_t* localEntry);

    ZelRmCString initGetString() const;  // "local names _ global names"; empty without entries
    ZelRmCString displayList() const;    // "A/B"

    bool hasNoMenuItems() const;
    // Items are numbered from firstId + 1; those that are not in the menu count, too.
    std::unique_ptr<CMenu> buildMenu(int32_t firstId);
    // Handles a pick in the menu that was built last: sends the keyword to the waiting prompt as typed text. Returns
    // false if the item stands for no keyword.
    bool onMenuPick(int32_t itemId) const;

private:
    struct Entry {
        ZelRmCString local, global;
        uint32_t flags;
    };
    const Entry* entryAt(int index) const;  // null if out of range
    void setFlag(const wchar_t* keyword, Flag flag, bool on);

    std::vector<Entry> m_entries;
    int32_t m_firstId = 0;
};
