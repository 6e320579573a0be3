/*
 * Keeps pairs of group and class name in one list, in the order of adding. Names are stored
 * instead of class records, so a class can be added before it is registered; classes looks the
 * records up at each call.
 */
#include "base/app/ClassGroups.h"

ZelClassGroups& ZelClassGroups::instance() {
    static ZelClassGroups groups;
    return groups;
}

// The first group wins: adding a class to Doors and then to Walls leaves it in Doors alone.
void ZelClassGroups::add(const ZelRmCString& group, const wchar_t* className) {
    const auto isSame = [&](const Entry& entry) { return entry.className == className; };
    if (std::none_of(m_entries.begin(), m_entries.end(), isSame))
        m_entries.push_back({group, className});
}

XoArray<XoRxClass*> ZelClassGroups::classes(const ZelRmCString& group) const {
    XoArray<XoRxClass*> found;
    for (const Entry& entry : m_entries)
        if (XoRxClass* record = entry.group == group ? xorxFindClass(entry.className.c_str()) : nullptr)
            found.append(record);
    return found;
}

ZelRmCStringArray ZelClassGroups::groups() const {
    ZelRmCStringArray names;
    for (const Entry& entry : m_entries)
        if (!names.contains(entry.group))
            names.append(entry.group);
    return names;
}

ZelRmCString ZelClassGroups::categoryOf(const XoRxClass* record) const {
    for (const Entry& entry : m_entries)
        if (record && entry.className == record->name())
            return entry.group;
    return {};
}
