// The pickfirst set: the objects that are selected before a command starts.
#pragma once

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zelu {

// Selects the objects and shows their grips. Ids that are not entities are skipped. An empty list clears the selection.
bool setPickfirstIds(const XoDbObjectIdArray& ids);
bool setPickfirstId(XoDbObjectId id);
int setPickfirstAndGrips(const XoDbObjectIdArray& ids);  // the same, but returns an XoResult
void getPickfirstIds(XoDbObjectIdArray& ids);

// These return whether all elements are equal; false for an empty list.
bool allIdsEqual(const XoDbObjectIdArray& ids);
bool allIdsEqual(const XoArray<int64_t>& ids);

}  // namespace Zelu
