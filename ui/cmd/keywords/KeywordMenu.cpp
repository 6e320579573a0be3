#include "ui/cmd/keywords/KeywordMenu.h"

#include "host/ap/DocumentManager.h"
#include "host/ed/CommandRunner.h"

namespace {

using Flag = ZelUiMenu::Flag;
constexpr uint32_t kNotTyped = Flag::Greyed | Flag::BeginsSubMenu | Flag::EndsSubMenu | Flag::Separator | Flag::Cancels;

std::wstring_view cutAt(std::wstring_view text, const wchar_t* ends) {
    return text.substr(0, text.find_first_of(ends));
}

// Returns the text after this many bars, or the keyword if there are fewer.
ZelRmCString partAfterBar(std::wstring_view entry, int bars) {
    std::wstring_view rest = entry;
    for (; bars > 0; --bars) {
        const size_t bar = rest.find(L'|');
        if (bar == std::wstring_view::npos)
            return ZelRmCString(zelKeywordToken(entry));
        rest.remove_prefix(bar + 1);
    }
    return ZelRmCString(rest);
}

}  // namespace

std::wstring_view zelKeywordToken(std::wstring_view text) {
    return cutAt(text, L" ,|");
}

void ZelUiMenu::addItem(const wchar_t* localEntry, const wchar_t* globalName, uint32_t flags) {
    m_entries.push_back({localEntry, globalName, flags});
}

void ZelUiMenu::addItem(const ZelRmCString& localEntry, const ZelRmCString& globalName, uint32_t flags) {
    m_entries.push_back({localEntry, globalName, flags});
}

void ZelUiMenu::addKeyword(const wchar_t* localEntry, uint32_t flags) {
    const ZelRmCString entry(localEntry);
    addItem(entry, ZelRmCString(cutAt(entry, L" |")), flags);
}

void ZelUiMenu::append(const ZelUiMenu* other) {
    if (!other)
        return;
    const std::vector<Entry> added = other->m_entries;  // a copy, because `other` can be this menu
    m_entries.insert(m_entries.end(), added.begin(), added.end());
}

void ZelUiMenu::setFlag(const wchar_t* keyword, Flag flag, bool on) {
    const int index = findItem(keyword);
    if (index < 0)
        return;
    uint32_t& flags = m_entries[static_cast<size_t>(index)].flags;
    flags = on ? flags | flag : flags & ~uint32_t{flag};
}

int ZelUiMenu::findItem(const wchar_t* text) const {
    const ZelRmCString whole(text);
    const std::wstring_view wanted = zelKeywordToken(whole);
    for (ZelRmCString Entry::*name : {&Entry::global, &Entry::local})
        for (size_t i = 0; i < m_entries.size(); ++i)
            if (zelKeywordToken(m_entries[i].*name) == wanted)
                return static_cast<int>(i);
    return -1;
}

const ZelUiMenu::Entry* ZelUiMenu::entryAt(int index) const {
    return index >= 0 && index < static_cast<int>(m_entries.size()) ? &m_entries[static_cast<size_t>(index)] : nullptr;
}

ZelRmCString ZelUiMenu::localNameAt(int index) const {
    const Entry* const entry = entryAt(index);
    return entry ? entry->local : ZelRmCString();
}

ZelRmCString ZelUiMenu::globalNameAt(int index) const {
    const Entry* const entry = entryAt(index);
    return entry ? entry->global : ZelRmCString();
}

ZelRmCString ZelUiMenu::menuText(const wchar_t* localEntry) {
    const ZelRmCString text = partAfterBar(localEntry ? localEntry : L"", 1);
    return ZelRmCString(cutAt(text, L"|"));
}

ZelRmCString ZelUiMenu::shownLabel(const wchar_t* localEntry) {
    return partAfterBar(localEntry ? localEntry : L"", 2);
}

ZelRmCString ZelUiMenu::initGetString() const {
    if (m_entries.empty())
        return {};
    std::wstring locals, globals;
    for (const Entry& entry : m_entries) {
        if (entry.flags & kNotTyped)
            continue;
        const std::wstring_view keyword = cutAt(entry.local, L" |");  // "Width,W" keeps its abbreviation
        if (!keyword.empty())
            locals.append(locals.empty() ? L"" : L" ").append(keyword);
        if (!entry.global.isEmpty())
            globals += L" " + entry.global;
    }
    return locals + L" _" + globals;
}

ZelRmCString ZelUiMenu::displayList() const {
    std::wstring list;
    for (const Entry& entry : m_entries) {
        const ZelRmCString label = shownLabel(entry.local.c_str());
        if (!(entry.flags & (kNotTyped | NotListed)) && !label.isEmpty())
            list += (list.empty() ? L"" : L"/") + label;
    }
    return list;
}

bool ZelUiMenu::hasNoMenuItems() const {
    return std::all_of(m_entries.begin(), m_entries.end(), [](const Entry& entry) {
        return (entry.flags & (NotInMenu | EndsSubMenu)) && !(entry.flags & (Separator | BeginsSubMenu));
    });
}

std::unique_ptr<CMenu> ZelUiMenu::buildMenu(int32_t firstId) {
    struct Open {
        CMenu menu;
        ZelRmCString label;
    };
    std::vector<Open> open(1);  // the menu itself, followed by the sub-menus that were begun
    const auto endSubMenu = [&open] {
        Open ended = std::move(open.back());
        open.pop_back();
        open.back().menu.append(kMenuPopup, std::move(ended.menu), ended.label);
    };

    m_firstId = firstId;
    int32_t id = firstId;
    for (const Entry& entry : m_entries) {
        ++id;
        const ZelRmCString text = menuText(entry.local.c_str());
        if (entry.flags & Separator)
            open.back().menu.appendSeparator();
        else if (entry.flags & BeginsSubMenu)
            open.push_back({CMenu(), text});
        else if (entry.flags & EndsSubMenu) {
            if (open.size() > 1)
                endSubMenu();
        } else if (!(entry.flags & NotInMenu))
            open.back().menu.append(
                (entry.flags & Greyed ? kMenuGreyed : 0u) | (entry.flags & Checked ? kMenuChecked : 0u), id, text);
    }
    while (open.size() > 1)
        endSubMenu();
    return std::make_unique<CMenu>(std::move(open.front().menu));
}

bool ZelUiMenu::onMenuPick(int32_t itemId) const {
    const Entry* const entry = m_firstId > 0 ? entryAt(itemId - m_firstId - 1) : nullptr;
    if (!entry)
        return false;
    if (entry->flags & Cancels) {
        xoedCommandCancelled();
        return true;
    }
    if ((entry->flags & kNotTyped) || entry->global.isEmpty())
        return false;
    xoapDocManager()->executeString(xoapDocManager()->curDocument(), (entry->global + L"\n").c_str(), false, true,
                                    true);
    return true;
}
