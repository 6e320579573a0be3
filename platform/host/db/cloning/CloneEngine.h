// Copies objects, with the objects they own and need, inside a drawing or between drawings. See CloneEngine.cpp.
#pragma once

#include "host/db/Database.h"
#include "host/db/cloning/IdMapping.h"

struct XoDbCloneRequest {
    XoDbDatabase* source = nullptr;
    XoDbDatabase* target = nullptr;
    XoDbObjectIdArray ids;      // the objects to copy, in order
    XoDbObjectId owner;         // the copies' block, table or dictionary; null: the counterpart of the original's owner
    XoDbObjectIdArray carried;  // further objects to copy, always to the counterpart of their owner
    XoGeMatrix3d transform;     // applied to the copies of entities in `ids`
    // What happens if the target already has a record of the same name: false keeps it, true replaces its state.
    bool replacesIds = false;
    bool replacesCarried = false;
    bool replacesOthers = false;  // records that the copies need; only for a target that the user has not worked on yet
    // Maps ids of source objects to objects of the target that take over the state of the copy. The objects that these
    // owned before are erased.
    std::unordered_map<XoDbObjectId, XoDbObjectId> inPlace;
    // Returns the name in the target of a record that is copied because others need it. By default it keeps its name.
    std::function<std::wstring(const XoDbObject&, const std::wstring&)> rename;
    // Returns a new name for a needed record if the target already has another one of that name. By default, or if it
    // returns an empty name, the target's record is used in its place. If the new name is taken as well, this is called
    // again for that record, and then for the names with a number.
    std::function<std::wstring(const XoDbObject& record, const XoDbObject& present, const std::wstring& name)>
        renameTaken;
};

// Objects that the mapping already contains are not copied again. After a failure the target is unchanged, with one
// exception: if an entity can't be transformed, everything is copied, that entity stays as it was, and its status is
// returned.
Volo::ErrorStatus xodbClone(const XoDbCloneRequest& request, XoDbIdMapping& mapping);
// Copies what the model space of the source contributes to another drawing, in draw order. Ignores the `ids` of the
// request.
Volo::ErrorStatus xodbCloneModelSpace(XoDbCloneRequest request, XoDbIdMapping& mapping);

// Removes from the list the ids of objects that the drawing needs, like XoDbDatabase::purge. But objects that only
// others of the list need stay in it, so all of them must be erased together.
Volo::ErrorStatus xodbPurgeTogether(XoDbDatabase& drawing, XoDbObjectIdArray& ids);
