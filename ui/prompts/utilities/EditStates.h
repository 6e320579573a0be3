// Gives selected objects an edit state, which decides what grips they show, and leaves them selected.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"
#include "system/text/Text.h"

namespace Zelu {

// Asks for objects, of one class unless that is null. Ok also when the user gives up. InvalidInput for a class that is
// no edit state. Without `attach` the states are taken away. The first other failure ends it: nothing is selected then.
Volo::ErrorStatus selectAndApplyEditState(const ZelRmCString& message, XoRxClass* objectClass, XoRxClass* stateClass,
                                          bool attach);
// The same, unasked.
Volo::ErrorStatus applyEditState(const XoDbObjectIdArray& ids, XoRxClass* stateClass, bool attach);

}  // namespace Zelu
