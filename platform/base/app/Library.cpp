// The functions of this library that the host calls. The library contains three applications, because other libraries
// list all three names as required modules.
#include "base/app/Application.h"
#include "base/app/Decorators.h"
#include "host/rx/DynamicLinker.h"

namespace {

XoArray<ZelAppVrk*> applications;
uint32_t apiCheck = 0;
constexpr int kOpened = 1;  // why the host calls xorxLibraryMain

void makeApplications(void* appId) {
    applications.append(new ZelBaseApp(appId));
    for (const wchar_t* name : {L"ZelBaseEx80", L"ZelSolidModeler80"})
        applications.append(new ZelAppVrk(appId, name, &zelBaseInstance, L"ZelBase"));
}

}  // namespace

extern "C" int xorxLibraryMain(int reason, void* library) {
    zelBaseInstance = reason == kOpened ? library : nullptr;
    return 1;
}

extern "C" uint32_t xorxGetApiVersion(uint32_t argument) {
    return xorxAnswerApiVersion(apiCheck, argument);
}

extern "C" int xorxEntryPoint(int message, void* appId) {
    if (message == static_cast<int>(XoAppMessage::Init) && applications.isEmpty())
        makeApplications(appId);
    const bool ends = message == static_cast<int>(XoAppMessage::Unload);
    if (ends)
        std::reverse(applications.begin(), applications.end());
    int answer = applications.isEmpty() ? toNumber(Volo::ErrorStatus::InvalidInput) : 0;
    for (ZelAppVrk* app : applications)
        if (const int status = Zel::dispatch(app, message); status != 0)
            answer = status;
    if (ends) {
        for (ZelAppVrk* app : applications)
            delete app;
        applications.clear();
    }
    return answer;
}
