#include "system/resources/Menu.h"

static constexpr uint32_t kStateFlags = 0xFF;  // the flags that are stored as the state of an item

const CMenu::Item* CMenu::at(int position) const {
    return position >= 0 && position < count() ? &m_items[static_cast<size_t>(position)] : nullptr;
}

CMenu::Place CMenu::find(int32_t item, uint32_t flags) {
    if (flags & kMenuByPosition)
        return {at(item) ? this : nullptr, item};
    for (int i = 0; i < count(); ++i) {
        const Item& candidate = m_items[static_cast<size_t>(i)];
        if (candidate.subMenu) {
            if (const Place inside = candidate.subMenu->find(item, flags); inside.menu)
                return inside;
        } else if (candidate.id == item && !(candidate.state & kMenuSeparator)) {
            return {this, i};
        }
    }
    return {};
}

int32_t CMenu::idAt(int position) const {
    const Item* const item = at(position);
    return item && !item->subMenu ? item->id : -1;
}

ZelRmCString CMenu::textAt(int position) const {
    constexpr size_t kLongest = 254;
    const Item* const item = at(position);
    return item ? ZelRmCString(item->text.substr(0, kLongest)) : ZelRmCString();
}

uint32_t CMenu::stateAt(int position) const {
    const Item* const item = at(position);
    return item ? item->state : 0;
}

uintptr_t CMenu::dataAt(int position) const {
    const Item* const item = at(position);
    return item ? item->data : 0;
}

bool CMenu::setDataAt(int position, uintptr_t data) {
    const Place place = find(position, kMenuByPosition);
    if (place.menu)
        place->data = data;
    return place.menu;
}

bool CMenu::setOwnerDrawn(int position) {
    const Place place = find(position, kMenuByPosition);
    if (place.menu)
        place->state |= kMenuOwnerDrawn;
    return place.menu;
}

CMenu* CMenu::subMenuAt(int position) {
    const Item* const item = at(position);
    return item ? item->subMenu.get() : nullptr;
}

void CMenu::append(uint32_t state, int32_t id, std::wstring_view text) {
    insert(count(), state | kMenuByPosition, id, text);
}

void CMenu::append(uint32_t state, CMenu subMenu, std::wstring_view text) {
    insert(count(), state | kMenuByPosition, std::move(subMenu), text);
}

void CMenu::insert(int32_t before, uint32_t flagsAndState, int32_t id, std::wstring_view text) {
    insertItem(before, flagsAndState, {id, flagsAndState & kStateFlags & ~kMenuPopup, std::wstring(text), 0, nullptr});
}

void CMenu::insert(int32_t before, uint32_t flagsAndState, CMenu subMenu, std::wstring_view text) {
    insertItem(before, flagsAndState,
               {0, (flagsAndState & kStateFlags) | kMenuPopup, std::wstring(text), 0,
                std::make_unique<CMenu>(std::move(subMenu))});
}

void CMenu::insertItem(int32_t before, uint32_t flags, Item item) {
    Place place = find(before, flags);
    if (!place.menu)
        place = {this, count()};
    place.menu->m_items.insert(place.menu->m_items.begin() + place.position, std::move(item));
}

bool CMenu::remove(int32_t item, uint32_t flags) {
    const Place place = find(item, flags);
    if (place.menu)
        place.menu->m_items.erase(place.menu->m_items.begin() + place.position);
    return place.menu;
}

bool CMenu::setState(int32_t item, uint32_t flagsAndState, uint32_t mask) {
    const Place place = find(item, flagsAndState);
    if (place.menu)
        place->state = (place->state & ~mask) | (flagsAndState & mask);
    return place.menu;
}

bool CMenu::enable(int32_t item, uint32_t flagsAndState) {
    return setState(item, flagsAndState, kMenuGreyed | kMenuDisabled);
}

bool CMenu::check(int32_t item, uint32_t flagsAndState) {
    return setState(item, flagsAndState, kMenuChecked);
}

bool CMenu::setData(int32_t id, uintptr_t data) {
    const Place place = find(id, 0);
    if (place.menu)
        place->data = data;
    return place.menu;
}

ZelRmCString CMenu::textOf(int32_t id) {
    const Place place = find(id, 0);
    return place.menu ? place.menu->textAt(place.position) : ZelRmCString();
}
