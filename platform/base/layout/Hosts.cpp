#include "base/layout/Hosts.h"

ZEL_DB_CLASS_BODY(ZelDbNodeHost, ZelDbAnchorableEntity, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbCellHost, ZelDbNodeHost, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbVolumeHost, ZelDbCellHost, nullptr, nullptr)

double ZelDbNodeHost::nodeReach(double smallestBay, const XoGePoint3d& node) {
    constexpr double kShareOfBay = 0.1;
    return std::max(smallestBay * kShareOfBay, XoGeContext::gTol.at(node).equalPoint);
}

XoGeMatrix3d ZelDbCellHost::worldFrameAt(const XoGePoint3d& centre, const XoGeVector3d& xDirection) const {
    const XoGeVector3d x = localToWorld() * xDirection, z = normal();
    return XoGeMatrix3d().setCoordSystem(localToWorld() * centre, x, z.crossProduct(x), z);
}
