// Translates the messages of the host into calls of an application's operations.
#include "base/app/Application.h"
#include "base/app/Decorators.h"
#include "host/ap/HostServices.h"
#include "host/rx/DynamicLinker.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;

namespace {

XoArray<ZelAppVrk*> loaded;  // in order of loading

// This is a function-local object because static constructors of other files add to it.
std::vector<void (*)(const ZelAppVrk&)>& unloadCallbacks() {
    static std::vector<void (*)(const ZelAppVrk&)> all;
    return all;
}
// A callback is a bare pointer into a library's code. If one stayed listed after its library was
// unloaded, the next stop would call code that is gone.
const XoRxLeftoverCheck kForgetsCallbacks(nullptr, [](const XoRxLibraryRange& library) {
    return library.eraseFrom(unloadCallbacks());
});
const XoRxLeftoverCheck kForgetsApplications(L"an application",
                                             [](const XoRxLibraryRange& library) { return library.eraseFrom(loaded); });

// Lists the application. It replaces a listed one of the same name.
void list(ZelAppVrk* app) {
    for (ZelAppVrk*& one : loaded)
        if (one->name() == app->name()) {
            // The new object takes the old one's place, so the order of loading is kept.
            one = app;
            return;
        }
    loaded.append(app);
}

// Returns the file of the library that contains the application.
ZelRmCString fileOf(const ZelRmCString& application) {
    // Several applications can share one file. A name that is not in the table is used as the file
    // name itself.
    static constexpr struct {
        const wchar_t *application, *file;
    } kFiles[] = {{L"ZelBase80", L"ZelBase.vrk"},
                  {L"ZelBaseEx80", L"ZelBase.vrk"},
                  {L"ZelSolidModeler80", L"ZelBase.vrk"},
                  {L"ZelCore80", L"ZelCore.qpo"}};
    for (const auto& known : kFiles)
        if (application == known.application)
            return known.file;
    return application;
}

bool isLoaded(const ZelRmCString& name) {
    return zelBaseFindApp(name.c_str()) || xorxAppIsLoaded(name.c_str());
}

bool loadRequiredModules(ZelAppVrk* app) {
    ZelRmCStringArray names;
    app->requiredBaseModules(names);
    app->requiredHostModules(names);
    app->requiredModelerModules(names);
    XoRxDynamicLinker* linker = xorxDynamicLinker();
    return std::all_of(names.begin(), names.end(), [&](const ZelRmCString& name) {
        // The name is checked again after a successful load, because a file can load without the
        // wanted application. Loading ZelBase.vrk for ZelBaseEx80 counts only if that name is then
        // known.
        return isLoaded(name) ||
               (linker && linker->loadModule(fileOf(name).c_str(), false) == ErrorStatus::Ok && isLoaded(name));
    });
}

ErrorStatus start(ZelAppVrk* app) {
    const ZelAppVrk* const listed = zelBaseFindApp(app->name().c_str());
    // The same library may start again under its name; list then swaps the object.
    if (listed && listed->instance() != app->instance()) {
        xoutPrintf(L"\nAnother module has an application with the name %s.", app->name());
        return ErrorStatus::AlreadyListed;
    }
    ZelDecoratorManager::registerPending();
    if (!loadRequiredModules(app))
        return ErrorStatus::InvalidInput;
    if (const ErrorStatus status = app->addServiceDependencies(); status != ErrorStatus::Ok)
        return status;
    // Listing comes before init, so init can already find the application by name, and a failed
    // init leaves it listed for stop to undo.
    list(app);
    if (const ErrorStatus status = app->init(); status != ErrorStatus::Ok)
        return status;
    app->registerCommands();  // the application can also run without some commands and help topics
    app->bindCommandHelp();
    return ErrorStatus::Ok;
}

// An application that failed to start before it was listed has nothing to undo.
void stop(ZelAppVrk* app) {
    if (!loaded.contains(app))
        return;
    // The statuses are ignored, so one failed step does not keep the rest from being undone.
    app->unload();
    app->unregisterCommands();
    app->removeServiceDependencies();
    // The callbacks run after the removal, so they no longer find the application in the list, but
    // its object still exists and its name can be read.
    loaded.remove(app);
    for (const auto callback : unloadCallbacks())
        callback(*app);
}

}  // namespace

// The destructor stands here because the list is local to this file. An object destroyed while
// still listed would otherwise leave a dangling pointer.
ZelAppVrk::~ZelAppVrk() {
    loaded.remove(this);
}

// Only Init can give a result other than 0. Messages without a case are ignored.
int Zel::dispatch(ZelAppVrk* app, int message) {
    switch (XoAppMessage(message)) {
        case XoAppMessage::Init:
            return toNumber(start(app));
        case XoAppMessage::Unload:
            stop(app);
            break;
        case XoAppMessage::LoadDocument:
            app->defineLispFunctions();
            app->applyDefaultAnnotationScale(xodbHostApplicationServices()->workingDatabase());
            break;
        case XoAppMessage::UnloadDocument:
            app->undefineLispFunctions();
            break;
        case XoAppMessage::InvokeLisp:
            app->invokeLispFunction();
            break;
    }
    return 0;
}

// The reference is to the live list, which changes when applications start or stop. A loop that
// loads or unloads needs a copy.
const XoArray<ZelAppVrk*>& Zel::loadedApplications() {
    return loaded;
}
void Zel::onApplicationUnloaded(void (*callback)(const ZelAppVrk&)) {
    unloadCallbacks().push_back(callback);
}

ZelAppVrk* zelBaseFindApp(const wchar_t* name) {
    const auto at =
        std::find_if(loaded.begin(), loaded.end(), [&](const ZelAppVrk* app) { return app->name() == name; });
    return at == loaded.end() ? nullptr : *at;
}
// Appends a copy of the list and keeps what the array already holds.
void zelBaseLoadedApplications(XoArray<ZelAppVrk*>& out) {
    out.append(loaded);
}
XoRxClass* zelBaseApplicationClass() {
    return ZelAppVrk::desc();
}
ZelRegistryInfo* zelBaseAppSettings() {
    const ZelAppVrk* app = zelBaseFindApp(L"ZelBase80");
    return app ? app->userSettings() : nullptr;
}
