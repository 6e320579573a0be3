// The grip that frees an object from its object anchor. It sits on a bow from the object to its host:
//
//              . grip .
//         .               .
//   object o               o host
#pragma once

#include "base/grip/GripFactory.h"
#include "base/grip/GripGraphics.h"

struct ZelGripFactoryObjAnchorTData {
    // Returns InvalidInput unless the object has an object anchor with a host.
    Volo::ErrorStatus init(const XoDbEntity* object);
    bool hasBow() const { return isHostValid && !hostPoint.isEqualTo(objectPoint); }

    XoGePoint3d bowMidpoint, hostPoint, objectPoint;  // without a bow its midpoint is the object's location
    XoGeVector3d linkDirection, sideDirection;
    bool isHostValid = false;  // it could be opened and is visible
};

class ZelGripFactoryObjAnchor : public ZelGripFactory {
public:
    ZelGripFactoryObjAnchor();

    // Returns NullObject for an object that cannot be anchored, and InvalidInput for one without an object anchor.
    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    void gripClasses(XoArray<XoRxClass*>& classes) override;
    bool isSupplement() const override { return true; }
};

class ZelGripObjAnchorDetach : public ZelGrip {
    XO_CLASS(ZelGripObjAnchorDetach)

public:
    using ZelGrip::ZelGrip;

    int32_t onClick() override;
    const wchar_t* toolTip() override;
    const ZelGripData& appearance() override;
    XoRxClass* additionalGraphicsClass() override;
};

// Draws the bow.
class ZelGripAdditionalGraphicsObjAnchor : public ZelGripAdditionalGraphics {
    XO_CLASS(ZelGripAdditionalGraphicsObjAnchor)

public:
    void draw(XoDbObjectId object, ZelStreamVolo* stream) override;
};
