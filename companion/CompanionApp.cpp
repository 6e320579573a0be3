/*
 * Connects this module to the host and to the editor libraries that are loaded. The entry point
 * hands the host's messages to runApplication for ZelCompanionApp. Its init creates the objects in
 * HostLinks, registers style kinds, dialogs and property data, and then has the editor libraries
 * register their pending commands; unload releases these things, starting with HostLinks. The
 * module handle in `library` is set by xorxLibraryMain and shared by address with the class
 * decorator and the application object.
 */
#include "companion/CompanionApp.h"

#include "app/CoreServices.h"
#include "base/app/Decorators.h"
#include "base/app/ModuleEntry.h"
#include "base/properties/PropertyDataRegistry.h"
#include "companion/Palette.h"
#include "companion/PropertiesGroup.h"
#include "companion/StyleKindRow.h"
#include "companion/dialogs/DialogRow.h"
#include "companion/graphics/CompareCommands.h"
#include "host/ap/DocumentManager.h"
#include "host/rx/DynamicLinker.h"
#include "layers/manager/Services.h"
#include "tools/isolation/IsolationReactors.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kAppName = L"ZelCompanion80";

// Passed on by address, not by value, because the static decorator below is not tied to the moment
// at which the handle becomes known.
void* library = nullptr;

// Calls a member function of every loaded editor library.
template <class Change>
void forEveryEditorLibrary(Change change) {
    for (ZelAppVrk* app : Zel::loadedApplications())
        if (auto* editorApp = xoCast<ZelAppQpo>(app))
            (editorApp->*change)();
}

}  // namespace

XO_CLASS_BODY(ZelCompanionApp, ZelAppQpo, nullptr)
static const ZelRxClassDecorator decorator(typeid(ZelCompanionApp), typeid(ZelAppQpo), &ZelCompanionApp::rxInit,
                                           &ZelCompanionApp::desc, &library, kAppName);

// Requests the default annotation scale of each new drawing, because it is created only on request.
class ZelCompanionDocumentReactor : public XoApDocManagerReactor {
public:
    void documentCreated(XoApDocument* document) override {
        if (ZelCoreServices* services = zelCoreServices())
            services->addPendingDatabase(document->database());
    }
};

// Groups what exists only between init and unload, so that one reset ends it all. The members are
// destroyed in reverse order, the document reactor last.
struct ZelCompanionApp::HostLinks {
    ZelCompanionDocumentReactor documentReactor;
    ZelCompanionPalette palette;
    ZelCompanionCompareCommands compareCommands;
    ZelCompanionPropertiesGroup propertiesGroup;
};

ZelCompanionApp::ZelCompanionApp(void* appId) : ZelAppQpo(appId, kAppName, &library, L"ZelCompanion") {}
// Defined here and not in the header, because destroying the unique_ptr needs the complete
// HostLinks.
ZelCompanionApp::~ZelCompanionApp() = default;

void ZelCompanionApp::requiredBaseModules(ZelRmCStringArray& names) {
    names.append(L"ZelCore80");
}

ErrorStatus ZelCompanionApp::init() {
    if (XoRxDynamicLinker* linker = xorxDynamicLinker())
        linker->declareApplication(appId());
    // Must come before the reactor is added, since the document manager is given the address of a
    // member of this object.
    m_links = std::make_unique<HostLinks>();
    if (XoApDocManager* documents = xoapDocManager())
        documents->addReactor(&m_links->documentReactor);
    // This fails after a reload, because the service cannot be made twice. Everything else works without it.
    ZelLMgrServices::createService();
    ZelStyleKindRow::registerAll();
    ZelDialogRow::registerAll();
    ZelPropertyDataRegistry::instance().installDefault();
    ZelPropertyDataRegistry::instance().hasExtensionProvider = true;
    attachIsolationCommandReactors();
    // Comes after the registrations above, so the style kinds, dialogs and property data are in
    // place when the held commands are registered.
    forEveryEditorLibrary(&ZelAppQpo::registerPendingCommands);
    return ErrorStatus::Ok;
}

ErrorStatus ZelCompanionApp::unload() {
    m_links.reset();
    ZelLMgrServices::releaseService();
    // Assigning an empty registry drops the default data and the provider flag together.
    ZelPropertyDataRegistry::instance() = {};
    detachIsolationCommandReactors();
    ZelDialogRow::unregisterAll();
    ZelStyleKindRow::unregisterAll();
    forEveryEditorLibrary(&ZelAppQpo::unregisterUnavailableCommands);
    return ErrorStatus::Ok;
}

void ZelCompanionApp::afterRegisterCommands() {
    ZelCoreServices::registerHeldCommandGroups();
}

extern "C" int xorxLibraryMain(int reason, void* handle) {
    library = reason == 1 ? handle : nullptr;
    return 1;
}

extern "C" uint32_t xorxGetApiVersion(uint32_t argument) {
    // Static, so that the value carries over from one call to the next.
    static uint32_t check = 0;
    return xorxAnswerApiVersion(check, argument);
}

extern "C" int xorxEntryPoint(int message, void* appId) {
    return Zel::runApplication<ZelCompanionApp>(message, appId);
}
