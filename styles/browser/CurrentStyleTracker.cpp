/*
 * Keeps the name of the current style in step with the default stored for the add command.
 * setCurrent writes only to those defaults; refresh later reads them back, and a difference from
 * m_name is what makes it notify the listeners. current turns the name into an item of the host's
 * collection, which it searches anew at each call, so no item pointer is kept.
 */
#include "styles/browser/CurrentStyleTracker.h"

#include "styles/browser/commands/AddingCommands.h"

namespace {

// This key is used for all add commands, even those that store their default style under another one.
constexpr const wchar_t* kStyleNameKey = L"StyleName";

const XoRxProperty* findNameMember(const XoDiDynamicObject& item) {
    for (const auto members = item.newMemberIterator(); !members->done(); members->next())
        if (xoEqualNoCase(members->current()->name(), L"Name"))
            return members->current();
    return nullptr;
}

// The value can hold either an XoString or a plain character pointer, so both are tried. A missing
// member, a failed read or a null pointer gives an empty name.
ZelRmCString nameOf(const XoDiDynamicObject& item) {
    const XoRxProperty* const member = findNameMember(item);  // Not kept, since its module can be unloaded.
    XoValue value;
    if (!member || item.getValue(*member, value) != Volo::ErrorStatus::Ok)
        return {};
    if (const auto* text = value.as<XoString>())
        return text->c_str();
    const auto* pointer = value.as<const wchar_t*>();
    return pointer ? ZelRmCString(*pointer) : ZelRmCString();
}

}  // namespace

XoDiDynamicObject* ZelDiImpStyleCurTracker::current() {
    if (m_name.isEmpty())
        m_name = readCurrentStyleName();
    return findItem(m_name);
}

void ZelDiImpStyleCurTracker::setCurrent(XoDiDynamicObject* item) {
    if (!item)
        return;
    // m_name is left alone on purpose of the protocol: changing it here would make the next
    // refresh see no difference and tell nobody.
    const ZelRmCString name = nameOf(*item);
    if (const auto defaults = openStyleDefaults(m_context.addTableRow()); defaults && name != m_name)
        defaults->setText(kStyleNameKey, name.c_str());
}

void ZelDiImpStyleCurTracker::refresh() {
    const ZelRmCString name = readCurrentStyleName();
    // The exchange stores the new name before any listener runs, so a listener that calls current
    // already gets the new item.
    if (std::exchange(m_name, name) == name)
        return;
    std::erase_if(m_listeners, [](const auto& listener) { return !listener; });
    const auto listeners = m_listeners;  // They can add, remove and destroy others.
    // Each entry of the copy is checked against the live list again, because an earlier listener
    // may have removed or destroyed it.
    for (auto listener = listeners.rbegin(); listener != listeners.rend(); ++listener)
        if (*listener && std::find(m_listeners.begin(), m_listeners.end(), listener->get()) != m_listeners.end())
            (*listener)->currentChanged();
}

ZelRmCString ZelDiImpStyleCurTracker::readCurrentStyleName() const {
    // Without an add table row there are no defaults to read. Returning the present name makes
    // refresh see no change.
    if (!m_context.addTableRow())
        return m_name;
    const auto defaults = openStyleDefaults(m_context.addTableRow());
    return defaults ? defaults->getText(kStyleNameKey, Zel::kStandardName) : ZelRmCString(Zel::kStandardName);
}

// An exact match wins at once. "Standard" is matched without regard to case and is returned only
// after the whole collection has been searched; with neither present the result is null.
XoDiDynamicObject* ZelDiImpStyleCurTracker::findItem(const ZelRmCString& name) {
    XoDiCollection* const collection = XoDiManager::getKnownCollection(m_context.styleData().dictionaryKey.c_str());
    if (!collection)
        return nullptr;
    XoDiDynamicObject* standard = nullptr;
    for (XoDiDynamicObject* item : collection->getItems()) {
        const ZelRmCString candidate = nameOf(*item);
        if (candidate == name)
            return item;
        if (candidate.equalsNoCase(Zel::kStandardName))
            standard = item;
    }
    return standard;
}
