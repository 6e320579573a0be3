// Constraints to a curve in the drawing, or to a part of it.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Plane.h"

class XoDbCurve;

// The curve isn't owned and must outlive the constraint; grips are destroyed before their objects. If the curve is
// planar, the cursor is first projected onto its plane.
class ZelGripConstrainToXoDbCurve : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToXoDbCurve)

public:
    // The normal determines the grip's second direction; zero means the Z axis.
    ZelGripConstrainToXoDbCurve(ZelGrip* grip, const XoDbCurve* curve, const XoGeVector3d& normal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;  // InvalidInput without a curve
    Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second) override;  // they follow the tangent
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    bool keepsToPlane() const override { return m_plane.has_value(); }

    bool drawsPlaneToGrip = true, drawsCursorToPlane = true;

protected:
    const XoDbCurve* m_curve;
    XoGePoint3d m_start, m_end;  // the limits of the grip's movement

private:
    XoGeVector3d m_normal;
    std::optional<XoGePlane> m_plane;  // none if the curve isn't planar
};

class ZelGripConstrainToXoDbCurveSegment : public ZelGripConstrainToXoDbCurve {
    XO_CLASS(ZelGripConstrainToXoDbCurveSegment)

public:
    // The limits must be in order along the curve. They are moved to the closest points on it.
    ZelGripConstrainToXoDbCurveSegment(ZelGrip* grip, const XoDbCurve* curve, const XoGeVector3d& normal,
                                       const XoGePoint3d& firstLimit, const XoGePoint3d& secondLimit);
    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
};
