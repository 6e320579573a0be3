/*
 * Holds, for the whole process, the class names and modes that applications exclude from counting,
 * and the class names they exclude from the block search. Uncountable classes and suspend modes
 * are taken only while the counting module is loaded, but can be withdrawn at any time. The list
 * for the block search has no such condition.
 */
#include "host/db/Counting.h"

#include <algorithm>

#include "host/rx/DynamicLinker.h"
#include "host/rx/LibraryRange.h"
#include "host/rx/SystemRegistry.h"

namespace {

XoDbClassNames uncountable, unsupported;
std::vector<XoDbCountingSuspendMode> suspendModes;

// The mode's `isActive` points into the library that registered it, and xodbActiveSuspendMode
// would still call it after that library is gone.
const XoRxLeftoverCheck kForgetsModes(L"a mode without counting", [](const XoRxLibraryRange& library) {
    return library.eraseFrom(suspendModes, &XoDbCountingSuspendMode::isActive);
});

// A name is held once however often it is added, so a single removal is enough.
void add(XoDbClassNames& list, const XoDbClassNames& classes) {
    for (const std::wstring& name : classes)
        if (std::ranges::find(list, name) == list.end())
            list.push_back(name);
}
void remove(XoDbClassNames& list, const XoDbClassNames& classes) {
    std::erase_if(list, [&](const std::wstring& name) { return std::ranges::find(classes, name) != classes.end(); });
}

}  // namespace

bool xodbIsCountingRegistered() {
    const XoRxDynamicLinker* linker = xorxDynamicLinker();
    return linker && linker->isLoaded(L"xocounting.qpo");
}

void xodbCountingRegisterUncountableClasses(const XoDbClassNames& classes) {
    if (xodbIsCountingRegistered())
        add(uncountable, classes);
}
void xodbCountingUnregisterUncountableClasses(const XoDbClassNames& classes) {
    remove(uncountable, classes);
}
const XoDbClassNames& xodbUncountableClasses() {
    return uncountable;
}

void xodbCountingRegisterSuspendMode(const XoDbCountingSuspendMode& mode) {
    xodbCountingUnregisterSuspendMode(mode.name.c_str());
    if (xodbIsCountingRegistered())
        suspendModes.push_back(mode);
}
void xodbCountingUnregisterSuspendMode(const wchar_t* name) {
    std::erase_if(suspendModes, [name](const XoDbCountingSuspendMode& mode) { return mode.name == name; });
}
// Calls `isActive` of the modes in order of registration up to the first that returns true, so
// each mode needs that function. The pointer is good only until modes are next registered or
// unregistered.
const XoDbCountingSuspendMode* xodbActiveSuspendMode() {
    const auto found = std::ranges::find_if(suspendModes, [](const auto& mode) { return mode.isActive(); });
    return found == suspendModes.end() ? nullptr : &*found;
}

void xodbBlockSpotRegisterUnsupportedClasses(const XoDbClassNames& classes) {
    add(unsupported, classes);
}
void xodbBlockSpotUnregisterUnsupportedClasses(const XoDbClassNames& classes) {
    remove(unsupported, classes);
}
const XoDbClassNames& xodbBlockSpotUnsupportedClasses() {
    return unsupported;
}
