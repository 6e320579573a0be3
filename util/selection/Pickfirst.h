// What the user has selected, before a command or for the next one.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zelu {

// Selects the objects, with grips. Ids that name no entity are left out; an empty list clears.
bool setPickfirstIds(const XoDbObjectIdArray& ids);
bool setPickfirstId(XoDbObjectId id);
int setPickfirstAndGrips(const XoDbObjectIdArray& ids);  // the same, answering an XoResult
void getPickfirstIds(XoDbObjectIdArray& ids);

// Whether there are any, and all are the same.
bool allIdsEqual(const XoDbObjectIdArray& ids);
bool allIdsEqual(const XoArray<int64_t>& ids);

}  // namespace Zelu
