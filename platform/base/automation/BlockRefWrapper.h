// The automation interfaces of multi-view block references and masks. Besides the common properties, they have the
// definition, the three scale factors and the two flags for creating them on screen.
#pragma once

#include "system/com/Automation.h"
#include "system/com/Identifiers.h"

namespace ZelBlockProperty {
inline constexpr int32_t kXScale = 69888, kYScale = 69889, kZScale = 69890;
inline constexpr int32_t kScaleOnScreen = 69891, kRotationOnScreen = 69892;  // see ZelPaletteFlag
}  // namespace ZelBlockProperty

class IZelMaskBlockRef : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelMaskBlockRef;
    static constexpr int32_t kDefinition = 70144, kDefinitionName = 70145;  // kDefinition is only used in notifications
};

class IZelMVBlockRef : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelMVBlockRef;
    static constexpr int32_t kDefinition = 70400, kDefinitionName = 70402;
};
