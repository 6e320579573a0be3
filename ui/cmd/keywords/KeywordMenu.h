// The keywords of one running prompt, as three things that the prompt needs: the string that the host takes, the list
// in its message, and a menu whose picks are typed back into the command line.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "system/resources/Menu.h"

// What the user types of a keyword text "Left,L|Left side|LEFT": all before its first blank, comma or bar.
std::wstring_view zelKeywordToken(std::wstring_view text);

class ZelUiMenu {
public:
    enum Flag : uint32_t {
        NotInMenu = 0x1,
        NotListed = 0x2,
        Greyed = 0x4,  // in the menu only, and not to be picked
        Checked = 0x8,
        BeginsSubMenu = 0x40,  // its menu text is the sub-menu's
        EndsSubMenu = 0x80,    // the innermost one
        Separator = 0x100,
        Cancels = 0x200,  // picking it cancels the command, greyed or not
    };

    ZelUiMenu() = default;
    ZelUiMenu(const ZelUiMenu&) = default;
    ZelUiMenu& operator=(const ZelUiMenu&) = default;
    virtual ~ZelUiMenu() = default;

    // A local entry is "keyword", "keyword|menu text" or "keyword|menu text|text in the list". An empty global name
    // can't be picked.
    void addItem(const wchar_t* localEntry, const wchar_t* globalName, uint32_t flags = 0);
    void addItem(const ZelRmCString& localEntry, const ZelRmCString& globalName, uint32_t flags = 0);
    void addKeyword(const wchar_t* localEntry, uint32_t flags = 0);  // with its keyword as global name
    void addSeparator() { addItem(L"", L"", Separator); }
    void beginSubMenu(const wchar_t* label) { addItem(label, L"", BeginsSubMenu); }
    void endSubMenu() { addItem(L"", L"", EndsSubMenu); }
    void addCancelItem(const wchar_t* text) { addItem(text, L"", Cancels); }
    void append(const ZelUiMenu* other);  // nothing for null
    void clear() { m_entries.clear(); }
    bool isEmpty() const { return m_entries.empty(); }

    // By keyword as findItem finds it; nothing for an unknown one.
    void enableItem(const wchar_t* keyword) { setFlag(keyword, Greyed, false); }
    void disableItem(const wchar_t* keyword) { setFlag(keyword, Greyed, true); }
    void checkItem(const wchar_t* keyword) { setFlag(keyword, Checked, true); }
    void uncheckItem(const wchar_t* keyword) { setFlag(keyword, Checked, false); }

    int findItem(const wchar_t* text) const;  // by global names first, then by local ones; -1 without one
    ZelRmCString localNameAt(int index) const;
    ZelRmCString globalNameAt(int index) const;
    static ZelRmCString shownLabel(const wchar_t* localEntry);
    static ZelRmCString menuText(const wchar_t* localEntry);

    ZelRmCString initGetString() const;  // "local names _ global names"; empty without entries
    ZelRmCString displayList() const;    // "A/B"

    bool hasNoMenuItems() const;
    // Its items are numbered from firstId + 1, hidden ones too.
    std::unique_ptr<CMenu> buildMenu(int32_t firstId);
    // A pick of the menu built last: goes to the waiting prompt as typed text. False when it means nothing.
    bool onMenuPick(int32_t itemId) const;

private:
    struct Entry {
        ZelRmCString local, global;
        uint32_t flags;
    };
    const Entry* entryAt(int index) const;  // null outside the list
    void setFlag(const wchar_t* keyword, Flag flag, bool on);

    std::vector<Entry> m_entries;
    int32_t m_firstId = 0;
};
