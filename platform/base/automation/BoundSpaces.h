#pragma once

#include "system/com/Com.h"
#include "system/com/Identifiers.h"

// An additional interface of wrappers whose objects can be the boundary of a space.
class IZelBoundSpaces : public IUnknown {
public:
    using Parent = IUnknown;
    static constexpr XoGuid kIid = XoIds::kBoundSpaces;
    static constexpr int32_t kDefault = 2;
    virtual HRESULT getBoundSpaces(int32_t& value) = 0;
    virtual HRESULT putBoundSpaces(int32_t value) = 0;
};
