/*
 * Keeps a list of classes, each with a flag for exact matching, and tests other classes against it
 * in two directions. `takes` asks whether objects of a class pass, `names` whether a class covers
 * something on the list. `expanded` applies `takes` to the classes registered at that moment, so
 * its result is a snapshot that later changes to the filter don't reach.
 */
#include "ui/prompts/ClassFilter.h"

#include "base/app/Decorators.h"

using Volo::ErrorStatus;

ErrorStatus ZelUiClassFilter::add(XoRxClass* objectClass, bool exactly) {
    if (!objectClass)
        return ErrorStatus::InvalidInput;
    // The flag isn't compared, so adding a listed class with another `exactly` fails and keeps the
    // old flag. Remove the class first to change it.
    if (std::any_of(m_entries.begin(), m_entries.end(),
                    [&](const Entry& entry) { return entry.objectClass == objectClass; }))
        return ErrorStatus::DuplicateKey;
    m_entries.push_back({objectClass, exactly});
    return ErrorStatus::Ok;
}

bool ZelUiClassFilter::remove(const XoRxClass* objectClass) {
    return std::erase_if(m_entries, [&](const Entry& entry) { return entry.objectClass == objectClass; }) > 0;
}

// Null passes only an empty filter, because `add` keeps null out of the entries.
bool ZelUiClassFilter::takes(const XoRxClass* objectClass) const {
    return isEmpty() || std::any_of(m_entries.begin(), m_entries.end(), [&](const Entry& entry) {
               return entry.exactly ? objectClass == entry.objectClass
                                    : objectClass && objectClass->isDerivedFrom(entry.objectClass);
           });
}

// Derivation is tested the other way round than in `takes`. If Line derives from Entity and is the
// only entry, not exact, `names` is true for Entity but `takes` is false.
bool ZelUiClassFilter::names(const XoRxClass* objectClass) const {
    return std::any_of(m_entries.begin(), m_entries.end(), [&](const Entry& entry) {
        return entry.exactly ? entry.objectClass == objectClass : entry.objectClass->isDerivedFrom(objectClass);
    });
}

XoArray<XoRxClass*> ZelUiClassFilter::classes() const {
    XoArray<XoRxClass*> listed;
    for (const Entry& entry : m_entries)
        listed.append(entry.objectClass);
    return listed;
}

XoArray<XoRxClass*> ZelUiClassFilter::expanded() const {
    XoArray<XoRxClass*> all = classes();
    // An empty filter takes everything, so without this test the result would be all registered
    // classes instead of none.
    if (!isEmpty())
        for (XoRxClass* known : xorxAllClasses())
            if (takes(known) && !all.contains(known))
                all.append(known);
    return all;
}

ZelRmCString ZelUiClassFilter::text() const {
    std::wstring names;
    for (const Entry& entry : m_entries)
        names += (names.empty() ? L"" : L", ") + Zel::displayName(entry.objectClass);
    return names;
}
