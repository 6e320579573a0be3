// What the user has selected, before a command or for the next one.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

namespace Zelu {

// Selects the objects, with grips. Ids that name no entity are left out; an empty list clears.
bool setPickfirstIds(const XoDbObjectIdArray& ids);
bool setPickfirstId(XoDbObjectId id);
int setPickfirstAndGrips(const XoDbObjectIdArray& ids);  // the same, answering an XoResult
void getPickfirstIds(XoDbObjectIdArray& ids);

// What the running command works on: during a grip edit the objects selected before it. NoDatabase without a working
// drawing.
Volo::ErrorStatus getCurrentSelection(XoDbObjectIdArray& ids, XoDbDatabase* database);

// Whether there are any, and all are the same.
bool allIdsEqual(const XoDbObjectIdArray& ids);
bool allIdsEqual(const XoArray<int64_t>& ids);

}  // namespace Zelu
