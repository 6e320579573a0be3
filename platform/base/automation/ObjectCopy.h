#pragma once

#include "host/db/ObjectId.h"
#include "system/com/Com.h"
#include "system/com/Identifiers.h"

// Copies the data that applications have attached to an object, after a new object was created with the properties of
// another one. An instance is created through the class XoIds::kObjectCopyClass.
class IZelObjectCopy : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kObjectCopy;
    virtual HRESULT copyData(XoDbObjectId source, XoDbObjectId made) = 0;  // S_FALSE if one of the ids is null
};
