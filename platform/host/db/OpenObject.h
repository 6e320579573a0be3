// Opening objects by id, and the two names of an object: its id and the entity name of input functions.
#pragma once

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbObject;

namespace XoDb {

enum class OpenMode { ForRead, ForWrite };

// Codes of the programs' file versions, oldest first.
enum XoDbDwgVersion : int {
    kOldestVersion = 21,  // knows short names only
    kCurrentVersion = 33,
};

}  // namespace XoDb

// Whoever opens an object closes it. Reading works many times over, writing once; the statuses:
//   NullObjectId, NameNotFound (no such object), WasErased, WrongClass,
//   OpenForWrite (held by a writer), OpenForReadElsewhere (wanted for write), OnLockedLayer (wanted for write).
Volo::ErrorStatus xodbOpenObject(XoDbObject*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false,
                                 bool evenOnLockedLayer = false);

// Only for objects of `wanted` or a class below it; with `acceptProxy` also a proxy that stands for such an object.
Volo::ErrorStatus xodbOpenObjectOfClass(XoDbObject*& object, XoDbObjectId id, const XoRxClass* wanted,
                                        XoDb::OpenMode mode, bool openErased = false, bool evenOnLockedLayer = false,
                                        bool acceptProxy = false);

template <class T>
Volo::ErrorStatus xodbOpenObject(T*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false,
                                 bool evenOnLockedLayer = false) {
    XoDbObject* opened = nullptr;
    const auto status = xodbOpenObjectOfClass(opened, id, T::desc(), mode, openErased, evenOnLockedLayer);
    if (status == Volo::ErrorStatus::Ok)
        object = static_cast<T*>(opened);
    return status;
}

// How often objects were opened since the start: what an operation costs in a large drawing.
uint64_t xodbOpeningCount();

// InvalidInput for a name that is none.
Volo::ErrorStatus xodbGetObjectId(XoDbObjectId& id, const XoDbEntityName& name);
Volo::ErrorStatus xodbGetEntityName(XoDbEntityName& name, XoDbObjectId id);
