// Comparing and building the frames with which anchors place entities.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <optional>

#include "host/ge/Matrix3d.h"

class XoDbDwgFiler;

namespace Zel {

void writeFrame(XoDbDwgFiler& filer, const std::optional<XoGeMatrix3d>& frame);
std::optional<XoGeMatrix3d> readFrame(XoDbDwgFiler& filer);

// The frame with perpendicular axes of unit length. It stays mirrored.
XoGeMatrix3d withUnitAxes(const XoGeMatrix3d& frame);

inline XoGePoint3d originOf(const XoGeMatrix3d& frame) {
    return XoGePoint3d() + frame.translation();
}

// The axes of the frame at another origin.
inline XoGeMatrix3d frameAt(XoGeMatrix3d frame, const XoGePoint3d& origin) {
    frame(0, 3) = origin.x, frame(1, 3) = origin.y, frame(2, 3) = origin.z;
    return frame;
}

// The tolerance grows with the distance from the world origin, where rounding errors are larger.
inline bool isSamePlace(const XoGePoint3d& a, const XoGePoint3d& b) {
    constexpr double kSmallest = 1e-8;
    return a.distanceTo(b) <= std::max(XoGeContext::gTol.at(a).equalPoint, kSmallest);
}

inline bool hasSameAxes(const XoGeMatrix3d& a, const XoGeMatrix3d& b) {
    constexpr double kTolerance = 1e-8;
    return std::ranges::all_of(std::initializer_list<XoGeVector3d>{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                               [&](const XoGeVector3d& axis) { return (a * axis - b * axis).length() <= kTolerance; });
}

inline bool isSameFrame(const XoGeMatrix3d& a, const XoGeMatrix3d& b) {
    return isSamePlace(originOf(a), originOf(b)) && hasSameAxes(a, b);
}

}  // namespace Zel
