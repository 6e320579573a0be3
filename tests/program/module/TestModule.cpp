// A minimal module. The environment variable TEST_MODULE_BEHAVIOUR makes it misbehave: with "refuses" it returns an
// error at the start, with "throws" it throws an exception, and with "forgets" it never removes its callbacks from the
// host.
#include "host/ap/HostDialog.h"
#include "host/ap/HostSession.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Viewport.h"
#include "host/ed/UiContext.h"
#include "host/ed/WinMsg.h"
#include "host/ed/script/ScriptEntries.h"
#include "host/rx/DynamicLinker.h"
#include "host/rx/SystemRegistry.h"

// Functions of the leak checker; null in a build without it.
extern "C" {
[[gnu::weak]] void __lsan_disable();
[[gnu::weak]] void __lsan_enable();
}

namespace TestModule {

class Thing : public XoRxObject {
    XO_CLASS(Thing)
};
XO_CLASS_BODY_NAMED(Thing, L"TestModuleThing", L"XoRxObject", &xorxMake<Thing>, 0, nullptr, nullptr)

class Listener : public XoRxDLinkerReactor {
public:
    void moduleWasLoaded(const wchar_t*) override { ++heard; }
    int heard = 0;
};

Listener listener;  // Its destructor removes it from the linker while the library is being closed.

class Menu : public XoEdUIContext {
public:
    void onCommand(uint32_t) override {}
};

// The host has no command that freezes a layer in a viewport.
void freezeInViewport(const XoScriptArguments& arguments) {
    xoScriptChangeDrawing([&](XoDbDatabase& drawing) {
        const XoDbOpened<XoDbViewport> viewport(arguments.object(0), XoDb::OpenMode::ForWrite);
        xoScriptRequire(viewport.status());
        xoScriptRequire(viewport->freezeLayersInViewport({drawing.header().id(XoDbSetting::CurrentLayer)}));
    });
}
const XoScriptDirective kFreeze(L"freeze H", L"Freezes the current layer in a viewport.", &freezeInViewport);

// Registers a callback in every list of the host, and never removes them.
void leaveBehind() {
    xorxDynamicLinker()->addReactor(new Listener);
    if (!xoapHostSession())
        return;
    xoedAddDefaultContextMenu(new Menu, nullptr);
    xoedRegisterWatchWinMsg([](const XoWindowMessage*) {});
    xoedRegisterOnIdleWinMsg([] {});
    XoApHostDialogService::instance().add(L"TestModuleDialog",
                                          [](XoApHostDialogParams*) { return Volo::ErrorStatus::Ok; });
    xoapDocManager()->postToApplicationContext([] {});
}

}  // namespace TestModule

extern "C" {

uint32_t xorxGetApiVersion(uint32_t argument) {
    static uint32_t check = 0;
    return xorxAnswerApiVersion(check, argument);
}

int xorxLibraryMain(int, void*) {
    return 1;
}

int xorxEntryPoint(int message, void* application) {
    if (message == static_cast<int>(XoAppMessage::Init)) {
        const char* const wanted = std::getenv("TEST_MODULE_BEHAVIOUR");
        const std::string behaviour = wanted ? wanted : "";
        if (behaviour == "refuses")
            return toNumber(Volo::ErrorStatus::InvalidInput);
        if (behaviour == "throws")
            throw std::runtime_error("no luck");
        xorxDynamicLinker()->declareApplication(application);
        xorxDynamicLinker()->addReactor(&TestModule::listener);
        TestModule::Thing::rxInit();
        xorxNamedHooks(L"TestModuleHooks").push_back([] {});
        if (behaviour == "forgets") {
            if (__lsan_disable)
                __lsan_disable();
            TestModule::leaveBehind();
            if (__lsan_enable)
                __lsan_enable();
        }
    }
    return 0;
}
}
