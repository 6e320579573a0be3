/*
 * Tells the host's counting and block spot modules which classes they can't handle, and the
 * counting module also when to suspend itself. The linker's callbacks recognize a module by its
 * file name, register when it has been loaded and unregister before it goes. registerCounting and
 * unregisterCounting reach the same code without a linker event.
 */
#include "app/reactors/RxDLinkerReactor.h"

#include "app/Components.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "host/db/Counting.h"
#include "host/db/Database.h"
#include "host/rx/SystemRegistry.h"
#include "system/files/Path.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelRxDLinkerReactor, XoRxDLinkerReactor, nullptr)

namespace {

const XoDbClassNames kClasses = {L"ZelDbEntity"};  // includes derived classes

// The function in each entry looks up the working database when it is called, so the answer
// follows a switch to another drawing.
const XoDbCountingSuspendMode kSuspendModes[] = {
    {L"Zel2dSectionEditLiveMode", L"Zel2dSectionEditLive", L"ZelExitEditInView", 1, L"Edit Live Section",
     [] { return zelBaseLiveSectionEditActive(xodbWorkingDatabase()); }},
    {L"ZelEditInSectionMode", L"ZelEditInSection", L"ZelExitEditInView", 1, L"Edit Live Section",
     [] { return zelBaseEditInViewActive(xodbWorkingDatabase()); }},
};

bool isModule(const wchar_t* path, std::wstring_view fileName) {
    // Folder and case don't matter: XoCounting.qpo in any folder matches kCounting.
    return xoEqualNoCase(XoPath::name(path), fileName);
}
constexpr std::wstring_view kCounting = L"xocounting.qpo", kBlockSpot = L"xoblockspot.qpo";

}  // namespace

void ZelRxDLinkerReactor::registerFilterAndModeForCount() {
    if (!xodbIsCountingRegistered())
        return;
    xodbCountingRegisterUncountableClasses(kClasses);
    for (const XoDbCountingSuspendMode& mode : kSuspendModes)
        xodbCountingRegisterSuspendMode(mode);
}

void ZelRxDLinkerReactor::unregisterFilterAndModeForCount() {
    if (!xodbIsCountingRegistered())
        return;
    xodbCountingUnregisterUncountableClasses(kClasses);
    // Modes are removed by name, so a name must be the same here as at registration.
    for (const XoDbCountingSuspendMode& mode : kSuspendModes)
        xodbCountingUnregisterSuspendMode(mode.name.c_str());
}

void ZelRxDLinkerReactor::moduleWasLoaded(const wchar_t* path) {
    if (isModule(path, kCounting))
        registerFilterAndModeForCount();
    else if (isModule(path, kBlockSpot))
        xodbBlockSpotRegisterUnsupportedClasses(kClasses);
}

void ZelRxDLinkerReactor::moduleWillBeUnloaded(const wchar_t* path) {
    // The module is still loaded at this point, so its functions can still be called.
    if (isModule(path, kCounting))
        unregisterFilterAndModeForCount();
    else if (isModule(path, kBlockSpot))
        xodbBlockSpotUnregisterUnsupportedClasses(kClasses);
}

std::shared_ptr<ZelRxDLinkerReactor> newLinkerReactor() {
    auto reactor = std::make_shared<ZelRxDLinkerReactor>();
    if (XoRxDynamicLinker* linker = xorxDynamicLinker())
        linker->addReactor(reactor.get());
    return reactor;
}
// Serves a counting module that was loaded before the reactor was added, for which moduleWasLoaded
// is not called.
void registerCounting() {
    ZelRxDLinkerReactor::registerFilterAndModeForCount();
}
void unregisterCounting() {
    ZelRxDLinkerReactor::unregisterFilterAndModeForCount();
}
