// The functions of this library that the host calls. The library contains three applications, because other libraries
// list all three names as required modules.
#include "base/app/Application.h"
#include "base/app/Decorators.h"
#include "base/constraints/ConstraintSupport.h"
#include "base/data/Override.h"
#include "base/entity/StyleExtensions.h"
#include "base/session/Session.h"
#include "host/rx/DynamicLinker.h"

using Volo::ErrorStatus;

// The application that starts and ends the services of this library.
class ZelBaseApp : public ZelAppVrk {
    XO_CLASS(ZelBaseApp)

public:
    explicit ZelBaseApp(void* appId) : ZelAppVrk(appId, L"ZelBase80", &zelBaseInstance, L"ZelBase") {}
    ErrorStatus init() override;
    ErrorStatus unload() override;
};

ZEL_CLASS_BODY(ZelBaseApp, ZelAppVrk, nullptr)

ErrorStatus ZelBaseApp::init() {
    if (XoRxDynamicLinker* linker = xorxDynamicLinker()) {
        linker->declareApplication(appId());
        linker->addLivingCheck(&ZelOverride::exist);
    }
    // The session begins before the two attachments are made, and unload() ends it only after both
    // are undone. A service that needs the session belongs after this line.
    ZelBaseSession::begin();
    ZelDbEntityStyleEx::attachToEntities();
    ZelConstraintSupport::attachToEntities();
    return ErrorStatus::Ok;
}

// Undoes init() in the opposite order.
ErrorStatus ZelBaseApp::unload() {
    ZelConstraintSupport::detachFromEntities();
    ZelDbEntityStyleEx::detachFromEntities();
    ZelBaseSession::end();
    return ErrorStatus::Ok;
}

namespace {

// Owns the applications. They are made at the Init message and deleted at Unload.
XoArray<ZelAppVrk*> applications;
uint32_t apiCheck = 0;
constexpr int kOpened = 1;  // why the host calls xorxLibraryMain

void makeApplications(void* appId) {
    // This one comes first, so its init() runs before the other two get their message.
    applications.append(new ZelBaseApp(appId));
    for (const wchar_t* name : {L"ZelBaseEx80", L"ZelSolidModeler80"})
        applications.append(new ZelAppVrk(appId, name, &zelBaseInstance, L"ZelBase"));
}

}  // namespace

extern "C" int xorxLibraryMain(int reason, void* library) {
    // Any reason other than opening clears the instance. The applications were given its address,
    // not its value.
    zelBaseInstance = reason == kOpened ? library : nullptr;
    return 1;
}

extern "C" uint32_t xorxGetApiVersion(uint32_t argument) {
    return xorxAnswerApiVersion(apiCheck, argument);
}

extern "C" int xorxEntryPoint(int message, void* appId) {
    // A repeated Init does not make the applications twice. After Unload the list is empty, so a
    // later Init makes new ones.
    if (message == static_cast<int>(XoAppMessage::Init) && applications.isEmpty())
        makeApplications(appId);
    const bool ends = message == static_cast<int>(XoAppMessage::Unload);
    // Reversing the list makes ZelBaseApp the last to be unloaded.
    if (ends)
        std::reverse(applications.begin(), applications.end());
    // A message that finds no applications is answered with InvalidInput, since the loop below
    // then has nothing to run.
    int answer = applications.isEmpty() ? toNumber(ErrorStatus::InvalidInput) : 0;
    // A failure does not stop the loop. The others still get the message, and the last status
    // other than 0 is returned.
    for (ZelAppVrk* app : applications)
        if (const int status = Zel::dispatch(app, message); status != 0)
            answer = status;
    // Deleting waits until each application has handled the message.
    if (ends) {
        for (ZelAppVrk* app : applications)
            delete app;
        applications.clear();
    }
    return answer;
}
