// The grip that moves the point at which an entity's schedule data is shown. Only entities with a
// ZelOverrideScheduleDataLocation have one.
#pragma once

#include "base/grip/GripFactory.h"
#include "base/grip/GripGraphics.h"

class ZelGripFactoryScheduleDataLocation : public ZelGripFactory {
public:
    ZelGripFactoryScheduleDataLocation();

    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    bool isSupplement() const override { return true; }
    void gripClasses(XoArray<XoRxClass*>& classes) override;
};

class ZelGripScheduleDataLocation : public ZelGrip {
    XO_CLASS(ZelGripScheduleDataLocation)

public:
    using ZelGrip::ZelGrip;

    // Until the grip has been hovered, this moves only the drag graphics. Only anchorable entities are changed.
    Volo::ErrorStatus moveObject(XoDbEntity* object, const XoGeVector3d& offset) override;
    void setGripStatus(XoDbEntity* object, ZelGripStatus status) override;
    const ZelGripData& appearance() override;
    XoRxClass* additionalGraphicsClass() override;

private:
    bool m_writesThrough = false;
};

// An S-shaped link from the entity's origin to the dragged point.
class ZelGripAdditionalGraphicsScheduleDataLocation : public ZelGripAdditionalGraphics {
    XO_CLASS(ZelGripAdditionalGraphicsScheduleDataLocation)

public:
    Volo::ErrorStatus update(XoDbEntity* object) override;  // returns InvalidInput without an override
    void draw(XoDbObjectId object, ZelStreamVolo* stream) override;
    void setOffset(const XoGeVector3d& offset);

private:
    XoGePoint3d m_origin, m_location;
    XoGeVector3d m_offset;
};
