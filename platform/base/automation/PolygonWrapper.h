#pragma once

#include "system/com/Automation.h"
#include "system/com/Identifiers.h"

// The automation interface of polygons. They have only the common properties.
class IZelPolygon : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelPolygon;
};
