// Called only by other modules.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

class ZelGeRing;

// Keeps a dragged grip on the edges of a ring or, if that is allowed, on the tangents beyond its ends.
class ZelGripConstrainToPolyline : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToPolyline)

public:
    // The matrix transforms the ring's plane to world coordinates. If the ring has no edges, constrainPoint returns
    // InvalidInput.
    ZelGripConstrainToPolyline(ZelGrip* grip, const ZelGeRing& ring, const XoGeMatrix3d& toWorld, bool extendsStart,
                               bool extendsEnd);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();

    bool drawsCursorToPlane = true, drawsPlaneToGrip = true, drawsGripToBase = false;

private:
    struct End {
        XoGePoint3d point;
        XoGeVector3d derivative;  // not of unit length
        bool isExtended;
    };
    std::optional<XoGeCompositeCurve3d> m_chain;
    XoGeVector3d m_normal;
    std::optional<XoGePlane> m_plane;
    XoGePoint3d m_projectedCursor;
    End m_start, m_end;
};
