// The grips of polygons.
#pragma once

#include "base/profiles/Polygon.h"
#include "profiles/grips/GripFactoryProfile.h"
#include "profiles/grips/GripProfile.h"

// Bound to ZelDbDispRepPolygon, which appearance() gives as the grip's one display class. The
// constructors are inherited, so the grip still needs its factory, object and point index.
class ZelGripProfilePolygonVertex : public ZelGripProfileTemplateVertex<ZelDbDispRepPolygon> {
    XO_CLASS(ZelGripProfilePolygonVertex)

public:
    using ZelGripProfileTemplate::ZelGripProfileTemplate;
};

class ZelGripProfilePolygonEdge : public ZelGripProfileTemplateEdge<ZelDbDispRepPolygon> {
    XO_CLASS(ZelGripProfilePolygonEdge)

public:
    using ZelGripProfileTemplate::ZelGripProfileTemplate;
};

// Supplies what ZelGripProfile needs to reach a polygon's profile. An object that is not a polygon
// gives a null profile or NullObject.
class ZelGripFactoryPolygon : public ZelGripFactoryProfile {
public:
    using ZelGripFactoryProfile::ZelGripFactoryProfile;

    // All of them together move the polygon itself; its shape stays.
    Volo::ErrorStatus moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all, const XoArray<int32_t>& picked,
                                     const XoGeVector3d& offset) override;
    Volo::ErrorStatus moveWhole(XoDbEntity* object, const XoGeVector3d& offset) override;
    void gripClasses(XoArray<XoRxClass*>& classes) override;
    // The result is const and shared with the polygon, so changes are made in a copy.
    std::shared_ptr<const ZelGeProfile> profile(XoDbEntity* object) override;
    // Leaves the caller's profile as it is.
    Volo::ErrorStatus setProfile(XoDbEntity* object, const ZelGeProfile& profile) override;
    ZelGripProfileVertex* makeVertexGrip(XoDbEntity* object, int32_t pointIndex) override;
    ZelGripProfileEdge* makeEdgeGrip(XoDbEntity* object, int32_t pointIndex) override;
};
