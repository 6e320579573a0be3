// The point at which the schedule data of one entity is shown, if that is not its own location.
#pragma once

#include "base/data/Override.h"

class ZelDbEntity;

class ZelOverrideScheduleDataLocation : public ZelOverride {
    XO_CLASS(ZelOverrideScheduleDataLocation)

public:
    ZelOverrideScheduleDataLocation() = default;
    explicit ZelOverrideScheduleDataLocation(const XoGePoint3d& location) : m_location(location) {}

    const XoGePoint3d& location() const { return m_location; }  // in the entity's own coordinates
    // Sets the location of an entity that is open for write, and adds the override if the entity has none.
    static Volo::ErrorStatus setLocation(ZelDbEntity& entity, const XoGePoint3d& location);

    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;
    void transformWithSizes(const XoGeMatrix3d& matrix) override;

private:
    XoGePoint3d m_location;
};
