// The functions that the host calls in this library, and the lifetime of the application object.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "app/Entry.h"
#include "base/grip/GripManager.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"
#include "ui/prompts/utilities/PromptUtilities.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

void* zelCoreInstance = nullptr;

namespace {

uint32_t apiCheck = 0;
// If the host never sends the Unload message, the object is destroyed with the library.
std::unique_ptr<ZelCoreApp> application;

constexpr const wchar_t* kDatabaseModule = L"ZelCore.vrk";
constexpr int kDatabaseModuleEntry = 8;

// A component framework calls these two functions to load and unload the library as a module of the drawing database.
void loadAsDatabaseModule() {
    static bool isDone = false;
    XoRxDynamicLinker* linker = xorxDynamicLinker();
    if (std::exchange(isDone, true) || !linker)
        return;
    linker->registerEntry(kDatabaseModuleEntry, kZelCoreName, kDatabaseModule, &zelDispatchAppMessage);
    linker->loadModule(kDatabaseModule, false, false);
}

void unloadAsDatabaseModule() {
    static bool isDone = false;
    XoRxDynamicLinker* linker = xorxDynamicLinker();
    if (!std::exchange(isDone, true) && linker)
        linker->unloadModule(kDatabaseModule, false);
}

const bool hooksAreEntered = [] {
    xorxNamedHooks(L"WuvikVrkInitializers").push_back(&loadAsDatabaseModule);
    xorxNamedHooks(L"WuvikVrkFinalizers").push_back(&unloadAsDatabaseModule);
    return true;
}();

// If the host starts the application a second time, everything that the first one installed must be removed. Otherwise
// the host would call into a deleted object.
void replaceApplication(void* appId) {
    std::unique_ptr<ZelCoreApp> former = std::exchange(application, std::make_unique<ZelCoreApp>(appId));
    if (former) {
        former->unload();
        former->unregisterCommands();
        ZelGripManager::instance().removeFactories(former->name());
    }
}

}  // namespace

extern "C" int xorxLibraryMain(int reason, void* library) {
    constexpr int kClosed = 0, kOpened = 1;  // other reasons concern threads
    if (reason == kOpened || reason == kClosed)
        zelCoreInstance = reason == kOpened ? library : nullptr;
    return 1;
}

extern "C" uint32_t xorxGetApiVersion(uint32_t argument) {
    return xorxAnswerApiVersion(apiCheck, argument);
}

extern "C" int xorxEntryPoint(int message, void* appId) {
    return zelDispatchAppMessage(message, appId);
}

int zelDispatchAppMessage(int message, void* appId) {
    const bool starts = message == static_cast<int>(XoAppMessage::Init), startsAgain = starts && application;
    if (starts)
        replaceApplication(appId);
    if (!application)
        return toNumber(ErrorStatus::InvalidInput);
    const int answer = Zel::dispatch(application.get(), message);
    if (startsAgain)
        zelReleaseCoreServices();  // the first application never released its dependency
    if (message == static_cast<int>(XoAppMessage::Unload))
        std::exchange(application, nullptr).reset();
    return answer;
}

ZelCoreApp* zelCoreApp() {
    return application.get();
}
const ZelRmCString& zelCoreAppName() {
    return application->name();
}
uint32_t activeExplodeType() {
    return application ? application->explodeType : 0;
}

int zelPickBoundary(std::unique_ptr<ZelGeProfile>& profile, const ZelRmCString& selectionMessage,
                    const ZelRmCString& pointMessage, bool outerFallback, bool& usedOuterFallback) {
    return Zelu::pickBoundary(profile, selectionMessage, pointMessage, outerFallback, usedOuterFallback);
}
