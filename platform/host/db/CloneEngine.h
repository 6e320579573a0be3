// Copies objects with what they own and need, inside a drawing and between drawings: see CloneEngine.cpp.
#pragma once

#include <functional>

#include "host/db/Database.h"
#include "host/db/IdMapping.h"

struct XoDbCloneRequest {
    XoDbDatabase* source = nullptr;
    XoDbDatabase* target = nullptr;
    XoDbObjectIdArray ids;       // primary ones, in order
    XoDbObjectId owner;          // gets them; null: the same place as in the source, by table or dictionary keys
    XoDbObjectIdArray carried;   // come along to the same place as in the source
    bool replacesRoots = false;  // a named root that the target has takes the new state in place
    bool replacesCarried = false;
    XoGeMatrix3d transform;  // of the entities among the ids
    // Under which name a named record that comes along is looked up and made in the target; by default its own.
    std::function<std::wstring(XoDbObjectId, const std::wstring&)> rename;
    bool mergesBlocks = true;  // false: blocks that come along are always new, under a free name
};

// The mapping may hold pairs already: what they name is not copied again. A failure changes nothing.
Volo::ErrorStatus xodbClone(const XoDbCloneRequest& request, XoDbIdMapping& mapping);
