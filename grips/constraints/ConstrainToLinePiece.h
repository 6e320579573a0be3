// Constraints to rays and segments.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// The common base of both constraints. It has no runtime class. A grip that is dragged to an end returns to its base
// point, so that it doesn't coincide with whatever is there.
class ZelGripConstrainToLinePiece : public ZelGripConstraintCursorBased {
public:
    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    void directionChanged(const XoGeVector3d& from, const XoGeVector3d& to) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    void updateGeometry();

    const XoGePoint3d& start() const { return m_start; }
    const XoGeVector3d& direction() const { return m_direction; }  // of unit length; zero if there is no line
    // Perpendicular to the direction. There is no plane if it is missing or unusable.
    const std::optional<XoGeVector3d>& planeNormal() const { return m_planeNormal; }
    const XoGePoint3d& projectedCursor() const { return m_projectedCursor; }

    bool drawsCursorToPlane = true, drawsPlaneToGrip = true, drawsGripToBase = false;
    bool leavesStart = true, leavesEnd = true;  // whether a grip dragged there returns to the base point

protected:
    ZelGripConstrainToLinePiece(ZelGrip* grip, const XoGePoint3d& start, const XoGeVector3d& direction,
                                const std::optional<XoGePoint3d>& end, const std::optional<XoGeVector3d>& planeNormal);

private:
    bool isEnd(const XoGePoint3d& point) const;

    XoGePoint3d m_start, m_projectedCursor;
    std::optional<XoGePoint3d> m_end;  // none for a ray
    XoGeVector3d m_direction;
    std::optional<XoGeVector3d> m_planeNormal;
    std::unique_ptr<XoGeLinearEnt3d> m_piece;
    std::optional<XoGePlane> m_plane;
    XoGePoint3d m_linePoint;   // on the infinite line, nearest to the cursor
    XoGePoint3d m_piecePoint;  // on the ray or segment, before returning to the base point
};

class ZelGripConstrainToLineRay : public ZelGripConstrainToLinePiece {
    XO_CLASS(ZelGripConstrainToLineRay)

public:
    // With a zero direction, constrainPoint returns InvalidInput.
    ZelGripConstrainToLineRay(ZelGrip* grip, const XoGePoint3d& origin, const XoGeVector3d& direction);
    ZelGripConstrainToLineRay(ZelGrip* grip, const XoGePoint3d& origin, const XoGeVector3d& direction,
                              const XoGeVector3d& planeNormal);
};

class ZelGripConstrainToLineSegment : public ZelGripConstrainToLinePiece {
    XO_CLASS(ZelGripConstrainToLineSegment)

public:
    // Equal ends give a segment of length 1 along X.
    ZelGripConstrainToLineSegment(ZelGrip* grip, const XoGePoint3d& start, const XoGePoint3d& end);
    ZelGripConstrainToLineSegment(ZelGrip* grip, const XoGePoint3d& start, const XoGePoint3d& end,
                                  const XoGeVector3d& planeNormal);
};
