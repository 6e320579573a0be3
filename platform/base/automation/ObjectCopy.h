#pragma once

#include "host/db/ObjectId.h"
#include "system/com/Com.h"
#include "system/com/Identifiers.h"

// Told when an object was placed after the pattern of another one, it gives the new object the data that doesn't come
// with the pattern's properties: what applications attached to it. The class is XoIds::kObjectCopyClass.
class IZelObjectCopy : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kObjectCopy;
    virtual HRESULT copyData(XoDbObjectId source, XoDbObjectId made) = 0;  // S_FALSE when one of them is null
};
