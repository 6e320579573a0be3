/*
 * Files optional frames and straightens skewed or scaled ones.
 */
#include "base/anchors/Frames.h"

#include "host/db/filing/DwgFiler.h"

XoGeMatrix3d Zel::withUnitAxes(const XoGeMatrix3d& frame) {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    frame.getCoordSystem(origin, x, y, z);
    // X keeps its direction and Y is rebuilt in the plane of X and Y. The sign of the old Z
    // decides that of the new one, which preserves the mirroring.
    const XoGeVector3d normal = x.crossProduct(y).normal();
    x = x.normal();
    return XoGeMatrix3d().setCoordSystem(origin, x, normal.crossProduct(x),
                                         normal.dotProduct(z) < 0 ? -normal : normal);
}

void Zel::writeFrame(XoDbDwgFiler& filer, const std::optional<XoGeMatrix3d>& frame) {
    filer.writeBool(frame.has_value());
    if (frame)
        filer.writeMatrix3d(*frame);
}

std::optional<XoGeMatrix3d> Zel::readFrame(XoDbDwgFiler& filer) {
    bool isThere = false;
    XoGeMatrix3d frame;
    filer.readBool(isThere);
    // writeFrame() writes no matrix for an absent frame, so none may be read then.
    return isThere && filer.readMatrix3d(frame) == Volo::ErrorStatus::Ok ? std::optional(frame) : std::nullopt;
}
