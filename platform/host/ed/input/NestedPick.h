// A pick of the innermost entity, for callers that must examine it while the reactors of the pick are still active.
#pragma once

#include <functional>

#include "host/db/ObjectId.h"
#include "host/ge/Matrix3d.h"

struct XoEdPicked {
    XoDbObjectId entity;
    XoGePoint3d point;             // UCS
    XoDbObjectIdArray containers;  // outermost first
    XoGeMatrix3d blockToWorld;
    int64_t marker = 0;
};

// Asks and returns as xoedNEntSelPEx does. After a hit, it calls `examine` before the endNestedPick notification.
int xoedPickNested(const wchar_t* prompt, const std::function<void(const XoEdPicked&)>& examine);
