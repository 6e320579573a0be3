// The library and its one application object.
#pragma once

#include <cstdint>
#include <memory>

#include "system/text/Text.h"

class ZelCoreApp;
class ZelGeProfile;

ZelCoreApp* zelCoreApp();              // null before the host started the application and after it ended it
const ZelRmCString& zelCoreAppName();  // only while there is one
uint32_t activeExplodeType();          // 0 while no export runs

// The host's messages. InvalidInput for all but the first while there is no application.
int zelDispatchAppMessage(int message, void* appId);

// Zelu::pickBoundary under the name by which modules find it that don't know the utilities.
int zelPickBoundary(std::unique_ptr<ZelGeProfile>& profile, const ZelRmCString& selectionMessage,
                    const ZelRmCString& pointMessage, bool outerFallback, bool& usedOuterFallback);
