// Gives selected objects an edit state, which decides which grips they have, and leaves them selected.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

namespace Zelu {

// Asks for objects, which must be of `objectClass` unless that is null. Without `attach`, removes their edit states
// instead. Returns Ok even if the user cancels, and InvalidInput if `stateClass` is no edit state. Stops at the first
// other failure; then nothing is selected.
Volo::ErrorStatus selectAndApplyEditState(const ZelRmCString& message, XoRxClass* objectClass, XoRxClass* stateClass,
                                          bool attach);
// The same for given objects.
Volo::ErrorStatus applyEditState(const XoDbObjectIdArray& ids, XoRxClass* stateClass, bool attach);

}  // namespace Zelu
