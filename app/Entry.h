// The library and its one application object.
#pragma once

#include <cstdint>
#include <memory>

#include "system/text/Text.h"

class ZelCoreApp;
class ZelGeProfile;

ZelCoreApp* zelCoreApp();              // null before the host starts the application and after it unloads it
const ZelRmCString& zelCoreAppName();  // must only be called while there is an application
uint32_t activeExplodeType();          // 0 if no export is running

// Handles a message of the host, an XoAppMessage. Without an application, returns InvalidInput for all but Init.
int zelDispatchAppMessage(int message, void* appId);

// Calls Zelu::pickBoundary. Modules that don't include the utilities look the function up by this name.
int zelPickBoundary(std::unique_ptr<ZelGeProfile>& profile, const ZelRmCString& selectionMessage,
                    const ZelRmCString& pointMessage, bool outerFallback, bool& usedOuterFallback);
