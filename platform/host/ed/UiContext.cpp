/*
 * Builds the context menu for the gripped objects and runs the item picked from it. Contexts are
 * registered for a class or for the default menu. XoEdOpenMenu::open asks those that fit the
 * selection for a menu, notes the items in the UI script and remembers them, and pick later hands
 * the chosen command back to the context it came from. Apart from this, xoedMenuCmd stores item
 * states by name, which xoedMenuItemState looks up.
 */
#include "host/ed/UiContext.h"

#include "host/db/SubentityPath.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/selection/Selection.h"
#include "system/resources/Menu.h"
#include "system/ui/UiScript.h"

// The registered name differs from that of the class; modules use it to name their parent class.
XO_CLASS_BODY_NAMED(XoEdUIContext, L"XoEdUiContext", L"XoRxObject", nullptr, 0, nullptr, nullptr)
static const XoRxHostClass hostClass(L"XoEdUiContext", L"XoRxObject", &XoEdUIContext::rxInit);

// Drops the parts, so a context that implements only the form with two arguments is still asked
// when parts of objects are gripped.
CMenu* XoEdUIContext::getMenuContext(const XoRxClass* objectClass, const XoDbObjectIdArray& ids,
                                     const XoArray<XoDbFullSubentPath>&) {
    return getMenuContext(objectClass, ids);
}
CMenu* XoEdUIContext::getMenuContext(const XoRxClass*, const XoDbObjectIdArray&) {
    return nullptr;
}

namespace {

struct Registered {
    const XoRxClass* objectClass;  // Null for the default menu.
    XoEdUIContext* context;
    bool operator==(const Registered&) const = default;
};
// The contexts that still exist. One that is destroyed, or whose library is unloaded, leaves this list, and `contexts`
// then drops its registrations.
XoReactorList<XoEdUIContext>& existingContexts() {
    static XoReactorList<XoEdUIContext> all;
    return all;
}
// Each call can erase entries, so don't hold an iterator or reference into the list while code
// runs that might destroy a context.
std::vector<Registered>& contexts() {
    static std::vector<Registered> all;
    std::erase_if(all, [](const Registered& entry) { return !existingContexts().contains(entry.context); });
    return all;
}
bool add(const Registered& entry) {
    // The same pair of class and context is refused a second time, but one context may be
    // registered for several classes.
    if (!entry.context || std::find(contexts().begin(), contexts().end(), entry) != contexts().end())
        return false;
    existingContexts().add(entry.context);
    contexts().push_back(entry);
    return true;
}
// The context leaves existingContexts() only with its last registration. If it left earlier,
// contexts() would drop its registrations for other classes too.
bool remove(const Registered& entry) {
    const bool wasThere = std::erase(contexts(), entry) != 0;
    const auto isOfSame = [&](const Registered& other) { return other.context == entry.context; };
    if (std::none_of(contexts().begin(), contexts().end(), isOfSame))
        existingContexts().remove(entry.context);
    return wasThere;
}

struct Shown {
    XoEdUIContext* context;
    int32_t command;
    std::wstring text;
    bool canBePicked;
};
// The items of the menu opened last, in the order shown, with those of submenus in the same flat
// list. Separators and submenu titles aren't in it, so they can't be picked.
std::vector<Shown> openMenu;

// For example, "&Copy", a tab and "Ctrl+C" become "Copy". Without a tab the whole text is kept.
std::wstring withoutMarks(const std::wstring& text) {  // Removes the mnemonic and the shortcut key.
    std::wstring plain = text.substr(0, text.find(L'\t'));
    std::erase(plain, L'&');
    return plain;
}

// Notes a line for each item and calls itself for submenus, two spaces further in. An enabled item
// "&Copy" with the number 5 is noted as "Copy [5]". Greyed items are remembered too, but marked so
// that pick refuses them.
void show(CMenu& menu, XoEdUIContext* context, const std::wstring& indent) {
    for (int i = 0; i < menu.count(); ++i) {
        const uint32_t state = menu.stateAt(i);
        const std::wstring text = withoutMarks(menu.textAt(i));
        if (state & kMenuSeparator) {
            XoUiScript::instance().note(indent + L"---");
            continue;
        }
        CMenu* const subMenu = menu.subMenuAt(i);
        const bool isGreyed = (state & (kMenuGreyed | kMenuDisabled)) != 0;
        XoUiScript::instance().note(indent + text + (subMenu ? L" >" : L" [" + std::to_wstring(menu.idAt(i)) + L"]") +
                                    (isGreyed ? L" greyed" : L"") + (state & kMenuChecked ? L" checked" : L""));
        if (subMenu)
            show(*subMenu, context, indent + L"  ");
        else
            openMenu.push_back({context, menu.idAt(i), text, !isGreyed});
    }
}

// Starts with the class of the first object and climbs to the parent until the class of the next
// object derives from it. Two classes that share only the parent A thus give A. Returns null if
// there are no ids.
const XoRxClass* commonClass(const XoDbObjectIdArray& ids) {
    const XoRxClass* common = nullptr;
    for (const XoDbObjectId id : ids) {
        const XoRxClass* const record = id.runtimeClass();
        if (!common)
            common = record;
        while (common && record && !record->isDerivedFrom(common))
            common = common->parent();
    }
    return common;
}

// Names are compared without regard to case, so "Item" and "ITEM" share one state.
std::map<std::wstring, XoEdMenuItemState, XoLessNoCase>& itemStates() {
    static std::map<std::wstring, XoEdMenuItemState, XoLessNoCase> states;
    return states;
}

}  // namespace

bool xoedAddObjectContextMenu(XoRxClass* objectClass, XoEdUIContext* context, const void*) {
    return objectClass && add({objectClass, context});
}
bool xoedRemoveObjectContextMenu(XoRxClass* objectClass, XoEdUIContext* context) {
    return remove({objectClass, context});
}
bool xoedAddDefaultContextMenu(XoEdUIContext* context, const void*, const wchar_t*) {
    return add({nullptr, context});
}
bool xoedRemoveDefaultContextMenu(XoEdUIContext* context) {
    return remove({nullptr, context});
}

void XoEdOpenMenu::open(const XoApDocument* document) {
    openMenu.clear();
    XoDbObjectIdArray ids;
    XoArray<XoDbFullSubentPath> parts;
    for (const XoEdSelected& member : XoEdSelectionSets::instance().gripped(document)) {
        ids.append(member.entity);
        // Only a picked part inside a container gets a path, which lists the containers first and
        // the entity last.
        if (member.how == XoEdSelected::How::Pick && member.marker != 0 && !member.containers.empty()) {
            parts.emplace_back();
            parts.back().objectIds = member.containers;
            parts.back().objectIds.append(member.entity);
        }
    }
    const XoRxClass* const common = commonClass(ids);
    XoUiScript::instance().note(L"context menu:");
    // Loops over a copy, because the calls below run code of the contexts, which may add or remove
    // registrations.
    for (const Registered& entry : std::vector<Registered>(contexts())) {
        // A default entry is used only if nothing is gripped, and a class entry only if the common
        // class of all gripped objects derives from its class.
        const bool isWanted = entry.objectClass ? common && common->isDerivedFrom(entry.objectClass) : ids.empty();
        if (!isWanted)
            continue;
        CMenu* const menu = parts.empty() ? entry.context->getMenuContext(common, ids)
                                          : entry.context->getMenuContext(common, ids, parts);
        if (!menu)
            continue;
        // Comes before show, so that changes the context makes to its menu here are still noted
        // and remembered.
        entry.context->onUpdateMenu();
        show(*menu, entry.context, L"  ");
    }
}

bool XoEdOpenMenu::pick(int32_t command, const std::wstring& itemText) {
    // Empties the list even if the pick fails, so the menu must be opened again before another
    // pick.
    const std::vector<Shown> items = std::exchange(openMenu, {});
    const auto picked = std::find_if(items.begin(), items.end(), [&](const Shown& item) {
        // A text, if given, takes precedence over the number. The first match wins, so if two
        // contexts use the same number, the one shown first gets the command.
        return itemText.empty() ? item.command == command : xoEqualNoCase(item.text, itemText);
    });
    // The context may have been removed since the menu was opened, so its pointer is looked up
    // before it is used.
    if (picked == items.end() || !picked->canBePicked || !existingContexts().contains(picked->context))
        return false;
    xoedCommandRunner().runMenuItem([&] { picked->context->onCommand(static_cast<uint32_t>(picked->command)); });
    return true;
}

// Splits the macro at the first equals sign: "Item=~" greys the item, "Item=!." checks it and
// "Item=" enables it. A null macro, an empty name or any other state gives Error and changes
// nothing.
int xoedMenuCmd(const wchar_t* macro) {
    const std::wstring text = macro ? macro : L"";
    const size_t equals = text.find(L'=');
    if (equals == std::wstring::npos || equals == 0)
        return XoResult::Error;
    const std::wstring state = text.substr(equals + 1);
    if (!state.empty() && state != L"~" && state != L"!.")
        return XoResult::Error;
    // Replaces the earlier state, so an item is never both greyed and checked.
    itemStates()[text.substr(0, equals)] = state.empty()   ? XoEdMenuItemState::Enabled
                                           : state == L"~" ? XoEdMenuItemState::Greyed
                                                           : XoEdMenuItemState::Checked;
    return XoResult::Normal;
}

// An item that no macro has set counts as enabled, and asking for it doesn't add an entry.
XoEdMenuItemState xoedMenuItemState(const std::wstring& item) {
    const auto at = itemStates().find(item);
    return at == itemStates().end() ? XoEdMenuItemState::Enabled : at->second;
}
