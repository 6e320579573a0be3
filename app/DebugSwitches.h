// The switches by which developers look into this library.
#pragma once

#include "base/app/DebugSwitches.h"

extern const ZelDebugSwitch zelNoSilhouetteRefresh;  // while the view direction changes
extern const ZelDebugSwitch zelAlertInsertionBaseChange;
extern const ZelDebugSwitch zelFixFirstSubentity;  // when a constraint is added
