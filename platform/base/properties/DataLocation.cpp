/*
 * Stores a point as an override on an entity, replaces an earlier one when the point is set again,
 * and carries it through filing and scaling.
 */
#include "base/properties/DataLocation.h"

#include "base/entity/DbEntity.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelOverrideScheduleDataLocation, ZelOverride, xorxMake<ZelOverrideScheduleDataLocation>)

ErrorStatus ZelOverrideScheduleDataLocation::setLocation(ZelDbEntity& entity, const XoGePoint3d& location) {
    // Counts down so that a removal cannot shift the overrides that are still to be checked.
    for (int index = entity.overrideCount() - 1; index >= 0; --index)
        if (entity.overrideAt(index)->isKindOf(desc()))
            if (const ErrorStatus status = entity.removeOverrideAt(index); status != ErrorStatus::Ok)
                return status;
    return entity.appendOverride(std::make_unique<ZelOverrideScheduleDataLocation>(location));
}

ErrorStatus ZelOverrideScheduleDataLocation::fileOut(XoDbDwgFiler* filer) const {
    ZelOverride::fileOut(filer);
    return filer->writePoint3d(m_location);
}

ErrorStatus ZelOverrideScheduleDataLocation::fileIn(XoDbDwgFiler* filer) {
    ZelOverride::fileIn(filer);
    return filer->readPoint3d(m_location);
}

void ZelOverrideScheduleDataLocation::transformWithSizes(const XoGeMatrix3d& matrix) {
    // Takes only the scale from the matrix: with a scale of 2, the point (1, 3, 0) becomes (2, 6,
    // 0).
    m_location = XoGeMatrix3d::scaling(matrix.scale()) * m_location;
}
