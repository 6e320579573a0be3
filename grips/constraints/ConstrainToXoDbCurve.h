// Constraints to a curve of the drawing, or to a part of it.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Plane.h"

class XoDbCurve;

// The curve isn't owned and must outlive the constraint: grips go before their object does. The cursor first falls onto
// the curve's plane, if it has one.
class ZelGripConstrainToXoDbCurve : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToXoDbCurve)

public:
    // The normal gives the grip's second direction; zero means the Z axis.
    ZelGripConstrainToXoDbCurve(ZelGrip* grip, const XoDbCurve* curve, const XoGeVector3d& normal);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;  // InvalidInput without a curve
    Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second) override;  // turn with the tangent
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;

    bool drawsPlaneToGrip = true, drawsCursorToPlane = true;

protected:
    const XoDbCurve* m_curve;
    XoGePoint3d m_start, m_end;  // where the grip must stop

private:
    XoGeVector3d m_normal;
    std::optional<XoGePlane> m_plane;  // none for a curve that has no plane of its own
};

class ZelGripConstrainToXoDbCurveSegment : public ZelGripConstrainToXoDbCurve {
    XO_CLASS(ZelGripConstrainToXoDbCurveSegment)

public:
    // The limits, in order along the curve, are taken to their closest points on it.
    ZelGripConstrainToXoDbCurveSegment(ZelGrip* grip, const XoDbCurve* curve, const XoGeVector3d& normal,
                                       const XoGePoint3d& firstLimit, const XoGePoint3d& secondLimit);
    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
};
