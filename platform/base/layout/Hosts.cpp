/*
 * Implements what the hosts share: how near a point must be to a node, how the count of source
 * changes is filed, and how a cell's frame is brought into world coordinates.
 */
#include "base/layout/Hosts.h"

ZEL_DB_CLASS_BODY(ZelDbNodeHost, ZelDbAnchorableEntity, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbCellHost, ZelDbNodeHost, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbVolumeHost, ZelDbCellHost, nullptr, nullptr)

double ZelDbNodeHost::nodeReach(double smallestBay, const XoGePoint3d& node) {
    // A smallest bay of 500 gives a reach of 50. For tiny bays the point tolerance takes over, so
    // the reach does not shrink to nothing.
    constexpr double kShareOfBay = 0.1;
    return std::max(smallestBay * kShareOfBay, XoGeContext::gTol.at(node).equalPoint);
}

Volo::ErrorStatus ZelDbNodeHost::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeInt64(m_sourceChanges);
}

Volo::ErrorStatus ZelDbNodeHost::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbAnchorableEntity::fileIn(filer);
    const Volo::ErrorStatus status = ZelClassVersion::read(filer, version, 1);
    return status == Volo::ErrorStatus::Ok ? filer->readInt64(m_sourceChanges) : status;
}

XoGeMatrix3d ZelDbCellHost::worldFrameAt(const XoGePoint3d& centre, const XoGeVector3d& xDirection) const {
    // Z cross X gives Y, which keeps the frame right-handed.
    const XoGeVector3d x = localToWorld() * xDirection, z = normal();
    return XoGeMatrix3d().setCoordSystem(localToWorld() * centre, x, z.crossProduct(x), z);
}
