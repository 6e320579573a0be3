#pragma once

#include <array>
#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Free movement in space, by three coordinates. The first one typed keeps the grip in a plane across its axis, the next
// on a line in that plane, the last at one place. The indices 0, 1 and 2 are the X, Y and Z axes given here.
class ZelGripConstrainToSpacePlaneLineLine : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToSpacePlaneLineLine)

public:
    ZelGripConstrainToSpacePlaneLineLine(ZelGrip* grip, const XoGeVector3d& xAxis, const XoGeVector3d& yAxis,
                                         const XoGeVector3d& zAxis);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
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
        std::optional<XoGeLine3d> line;  // none when the grip had no base point
        bool isLocked = false;
    };
    const XoGeVector3d& frame(int place) const { return m_axes[static_cast<size_t>((m_planeAxis + place) % 3)]; }
    Volo::ErrorStatus lockAxis(int axis, const XoGeVector3d& fromBasePoint);
    void lockPlane(const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus lockLine(int which, const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus constrainToLine(int which, XoGePoint3d& point) const;

    std::array<XoGeVector3d, 3> m_axes;
    std::array<XoGePlane, 3> m_basePlanes;  // across each axis, through the base point
    // The frame begins with the axis of the locked plane and goes on in cyclic order. The first line runs along its
    // second axis, the second line along its third.
    int m_planeAxis = 0;
    std::optional<XoGePlane> m_plane;
    bool m_isPlaneLocked = false;
    LockedLine m_lines[2];
};
