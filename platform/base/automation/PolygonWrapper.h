#pragma once

#include "system/com/Automation.h"
#include "system/com/Identifiers.h"

// Polygons as automation clients see them: the common properties.
class IZelPolygon : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelPolygon;
};
