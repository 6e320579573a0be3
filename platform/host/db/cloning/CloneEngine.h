// Copies objects with what they own and need, inside a drawing and between drawings: see CloneEngine.cpp.
#pragma once

#include "host/db/Database.h"
#include "host/db/cloning/IdMapping.h"

struct XoDbCloneRequest {
    XoDbDatabase* source = nullptr;
    XoDbDatabase* target = nullptr;
    XoDbObjectIdArray ids;      // in order
    XoDbObjectId owner;         // gets them: a block, table or dictionary; null: the same place as in the source
    XoDbObjectIdArray carried;  // come along, to the same place as in the source
    XoGeMatrix3d transform;     // of the entities among the ids
    // A named record that the target has already is kept, or takes the new state in place.
    bool replacesIds = false;
    bool replacesCarried = false;
    bool replacesOthers = false;  // what comes along because it is needed: only for a target that nobody has filled
    // These take the state of a copy in place: by source id. The others they own go.
    std::unordered_map<XoDbObjectId, XoDbObjectId> inPlace;
    // The name under which a record that comes along is looked up and made in the target; by default its own.
    std::function<std::wstring(const XoDbObject&, const std::wstring&)> rename;
};

// The mapping may hold pairs already: what they name is not copied again. A failure changes nothing, but for entities
// that can't take the transform: they are copied as they are, and the status tells.
Volo::ErrorStatus xodbClone(const XoDbCloneRequest& request, XoDbIdMapping& mapping);
