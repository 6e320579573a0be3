// The entry point of a library that contains one application:
//
//   extern "C" int xorxEntryPoint(int message, void* appId) {
//       return Zel::runApplication<TablesApp>(message, appId);
//   }
#pragma once

#include "base/app/Application.h"
#include "host/rx/DynamicLinker.h"

namespace Zel {

// Creates the application when the host starts it, and deletes it when the host unloads it.
template <class Application>
int runApplication(int message, void* appId) {
    static std::unique_ptr<Application> application;
    if (message == static_cast<int>(XoAppMessage::Init))
        application = std::make_unique<Application>(appId);
    if (!application)
        return toNumber(Volo::ErrorStatus::InvalidInput);
    const int answer = dispatch(application.get(), message);
    if (message == static_cast<int>(XoAppMessage::Unload))
        application.reset();
    return answer;
}

}  // namespace Zel
