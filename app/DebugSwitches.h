// Debugging switches of this library.
#pragma once

#include "base/app/DebugSwitches.h"

extern const ZelDebugSwitch zelNoSilhouetteRefresh;  // redraws only objects with silhouettes when the view turns
extern const ZelDebugSwitch zelAlertInsertionBaseChange;
extern const ZelDebugSwitch zelFixFirstSubentity;  // adds a temporary fix constraint to the first selected part
