/*
 * Files an arc as center, normal, reference vector, radius and the two angles. Both functions must
 * keep this order, since nothing in the data marks the fields.
 */
#include "host/db/filing/ArcFiling.h"

using Volo::ErrorStatus;

ErrorStatus xodbWriteArc(XoDbDwgFiler& filer, const XoGeCircArc3d& arc) {
    filer.writePoint3d(arc.center());
    filer.writeVector3d(arc.normal());
    filer.writeVector3d(arc.refVec());
    for (const double value : {arc.radius(), arc.startAng(), arc.endAng()})
        filer.writeDouble(value);
    return filer.status();
}

ErrorStatus xodbReadArc(XoDbDwgFiler& filer, XoGeCircArc3d& arc) {
    XoGePoint3d center;
    XoGeVector3d normal, reference;
    double radius = 0, start = 0, end = 0;
    filer.readPoint3d(center);
    filer.readVector3d(normal);
    filer.readVector3d(reference);
    for (double* value : {&radius, &start, &end})
        filer.readDouble(*value);
    if (filer.status() != ErrorStatus::Ok)
        return filer.status();
    // Written as a negation so that a NaN radius, for which "radius > 0" is false, is refused
    // along with zero and negative ones.
    if (!(radius > 0) || normal.isZeroLength() || reference.isZeroLength())
        return ErrorStatus::DamagedDrawing;
    arc = XoGeCircArc3d(center, normal, reference, radius, start, end);
    return ErrorStatus::Ok;
}
