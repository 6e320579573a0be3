// Places the grips of layout curves. Only those on a straight base have dimensions that take a typed length.
//
//   manual         a grip to drag each node, one to remove it, and one to add a node in each gap
//   repeat         the two offsets and the spacing
//   space evenly   the two offsets, and grips to add and remove nodes
#pragma once

#include "base/grip/GripFactory.h"
#include "base/layout/LayoutAxis.h"

class ZelDbLayoutCurve;

// The places on one layout curve where grips may stand.
struct ZelGripFactoryLayoutCurvePickTData {
    struct GripSite {
        XoGePoint3d point{};
        XoGeVector3d direction{}, sideDirection{};
        int32_t index = -1;  // of its node, if it belongs to one
        double distance = 0;
    };

    // Returns NullObject for anything but a layout curve. A curve without a base leaves the data invalid.
    Volo::ErrorStatus compute(const XoDbEntity* entity);

    bool isValid = false, isCurved = true;
    ZelLayoutMode mode = ZelLayoutMode::Manual;
    XoGeVector3d xDirection, yDirection, zDirection;
    XoGePoint3d startPoint, endPoint;
    GripSite startOffsetSite, endOffsetSite;  // the latter points back along the curve
    std::vector<GripSite> nodeSites;          // in the order of the nodes
    std::vector<GripSite> addSites;           // in the middle of each gap, in order along the curve
};

class ZelGripFactoryLayoutCurvePick : public ZelGripFactory {
public:
    using ZelGripFactory::ZelGripFactory;

    Volo::ErrorStatus createGrips(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                  ZelGripPointArray2& grips) override;
    // Makes none: STRETCH moves the base and the nodes follow it, so moving them as well would move them twice.
    Volo::ErrorStatus createGrips2(XoDbEntity* object, double gripSize, const XoGeVector3d& viewDirection,
                                   ZelGripPointArray2& grips) override;
    void gripClasses(XoArray<XoRxClass*>& classes) override;
};

// Returns false only if the base is a line, a polyline of one straight segment, or a product entity whose curve is one.
bool isCurvedBaseCurve(const ZelDbLayoutCurve& curve);
