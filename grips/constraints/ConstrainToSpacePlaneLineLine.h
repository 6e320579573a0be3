#pragma once

#include <array>
#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Free movement in space, by three coordinates. The first typed coordinate keeps the grip in a plane perpendicular to
// its axis, the next one on a line in that plane, and the last one at one point. The indices 0, 1 and 2 mean the X, Y
// and Z axes that are passed to the constructor.
class ZelGripConstrainToSpacePlaneLineLine : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToSpacePlaneLineLine)

public:
    ZelGripConstrainToSpacePlaneLineLine(ZelGrip* grip, const XoGeVector3d& xAxis, const XoGeVector3d& yAxis,
                                         const XoGeVector3d& zAxis);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    bool coversPlane() const override { return true; }
    bool keepsToPlane() const override { return false; }
    Volo::ErrorStatus gripDirections(XoGeVector3d& first, XoGeVector3d& second) override;  // the X and the Y axis
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    Volo::ErrorStatus clearValues() override;
    Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint) override;

    bool drawsCursorToPlane = true, drawsLegsToBase = false;

protected:
    virtual Volo::ErrorStatus lockX(const XoGeVector3d& fromBasePoint) { return lockAxis(0, fromBasePoint); }
    virtual Volo::ErrorStatus lockY(const XoGeVector3d& fromBasePoint) { return lockAxis(1, fromBasePoint); }
    virtual Volo::ErrorStatus lockZ(const XoGeVector3d& fromBasePoint) { return lockAxis(2, fromBasePoint); }
    virtual Volo::ErrorStatus constrainToPlane(XoGePoint3d& point);
    virtual Volo::ErrorStatus constrainToFirstLine(XoGePoint3d& point) { return constrainToLine(0, point); }
    virtual Volo::ErrorStatus constrainToSecondLine(XoGePoint3d& point) { return constrainToLine(1, point); }
    virtual Volo::ErrorStatus constrainToIntersection(XoGePoint3d& point);

private:
    struct LockedLine {
        std::optional<XoGeLine3d> line;  // none if the grip had no base point
        bool isLocked = false;
    };
    const XoGeVector3d& frame(int place) const { return m_axes[static_cast<size_t>((m_planeAxis + place) % 3)]; }
    Volo::ErrorStatus lockAxis(int axis, const XoGeVector3d& fromBasePoint);
    void lockPlane(const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus lockLine(int which, const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus constrainToLine(int which, XoGePoint3d& point) const;

    std::array<XoGeVector3d, 3> m_axes;
    std::array<XoGePlane, 3> m_basePlanes;  // perpendicular to each axis, through the base point
    // The frame consists of the axis of the locked plane and the other two in cyclic order. The first line runs along
    // its second axis, the second line along its third.
    int m_planeAxis = 0;
    std::optional<XoGePlane> m_plane;
    bool m_isPlaneLocked = false;
    LockedLine m_lines[2];
};
