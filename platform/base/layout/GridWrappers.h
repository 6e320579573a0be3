// Layout grids and grid volumes as automation clients and the properties palette see them.
//
// Each axis has an extent, a layout mode, a bay size and a bay count. Putting the bay size switches the axis to repeat
// mode, and putting the bay count switches it to even spacing. Angles are in radians.
#pragma once

#include "host/db/ObjectId.h"
#include "system/com/Automation.h"
#include "system/com/Identifiers.h"

// The names of the numbers of ZelLayoutMode.
inline constexpr XoPropertyChoice kZelLayoutModes[] = {{0, L"Manual"}, {1, L"Repeat"}, {2, L"Space"}};

namespace ZelGridProperty {
inline constexpr int32_t kWidth = 67840, kXMode = 67842, kXBaySize = 67852, kXBayCount = 67853;
inline constexpr int32_t kDepth = 67841, kYMode = 67845, kYBaySize = 67854, kYBayCount = 67855;
inline constexpr int32_t kAngle = 67856, kBayAngle = 67857, kShape = 67858, kInsideRadius = 67859;
inline constexpr int32_t kSetOnScreen = 67863;
inline constexpr int32_t kXDivision = 67864, kYDivision = 67865;  // only in notifications, after the mode was switched
}  // namespace ZelGridProperty

namespace ZelVolumeProperty {
inline constexpr int32_t kWidth = 0x10800, kXMode = 0x10803, kXBaySize = 0x10812, kXBayCount = 0x10813;
inline constexpr int32_t kDepth = 0x10801, kYMode = 0x10806, kYBaySize = 0x10814, kYBayCount = 0x10815;
inline constexpr int32_t kHeight = 0x10802, kZMode = 0x10809, kZBaySize = 0x10816, kZBayCount = 0x10817;
inline constexpr int32_t kSetOnScreen = 0x10821;
inline constexpr int32_t kXDivision = 0x10822, kYDivision = 0x10823, kZDivision = 0x10824;  // the same
}  // namespace ZelVolumeProperty

class IZelLayoutGrid2D : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelLayoutGrid2D;
    // Clips the grid to a closed polyline. Returns E_INVALIDARG for any other object.
    virtual HRESULT setBoundary(XoDbObjectId polyline) = 0;
};

class IZelLayoutGrid3D : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid = XoIds::kZelLayoutGrid3D;
};
