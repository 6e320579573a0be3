// Multi-view blocks and masks as automation clients see them: the common properties, the definition, the three scale
// factors and the two switches of the creation jig.
#pragma once

#include "system/com/Automation.h"
#include "system/com/Identifiers.h"

namespace ZelBlockProperty {
inline constexpr int32_t kXScale = 69888, kYScale = 69889, kZScale = 69890;
inline constexpr int32_t kScaleOnScreen = 69891, kRotationOnScreen = 69892;  // ZelPaletteFlags of ZelDbBlockRef
}  // namespace ZelBlockProperty

class IZelMaskBlockRef : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelMaskBlockRef;
    static constexpr int32_t kDefinition = 70144, kDefinitionName = 70145;  // the first only appears in notices
};

class IZelMVBlockRef : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelMVBlockRef;
    static constexpr int32_t kDefinition = 70400, kDefinitionName = 70402;
};
