// Functions that open objects by id, and that convert between ids and entity names.
#pragma once

#include "host/db/EntityName.h"
#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbObject;

namespace XoDb {

enum class OpenMode { ForRead, ForWrite };

// Codes of file versions.
enum XoDbDwgVersion : int {
    kOldestVersion = 21,  // allows only short symbol names without blanks
    kCurrentVersion = 33,
};

}  // namespace XoDb

// Opens an object, which the caller must close. An object can be open for read several times, or open for write once.
//   NullObjectId          the id is null
//   NameNotFound          there is no such object
//   WasErased             the object is erased, and `openErased` is false
//   WrongClass            the object is not of the requested class
//   DamagedDrawing        the object can't be read from its file
//   OpenForWrite          the object is already open for write
//   OpenForReadElsewhere  for write only: the object is open for read
//   OnLockedLayer         for write only: the entity's layer is locked, and `evenOnLockedLayer` is false
Volo::ErrorStatus xodbOpenObject(XoDbObject*& object, XoDbObjectId id, XoDb::OpenMode mode, bool openErased = false,
                                 bool evenOnLockedLayer = false);

// Opens only objects of the class `wanted` or a derived class; with `acceptProxy` also proxies for such objects.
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

// The number of times that objects have been opened since the program started: a measure of what operations cost.
uint64_t xodbOpeningCount();

// Returns InvalidInput if the name was not made by xodbGetEntityName.
Volo::ErrorStatus xodbGetObjectId(XoDbObjectId& id, const XoDbEntityName& name);
Volo::ErrorStatus xodbGetEntityName(XoDbEntityName& name, XoDbObjectId id);
