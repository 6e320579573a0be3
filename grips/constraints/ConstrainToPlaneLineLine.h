#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Movement in the plane through the grip's base point, by two coordinates. A coordinate typed for the first direction
// (index 0) keeps the grip on a line along the second one, and vice versa; both together keep it at one point.
class ZelGripConstrainToPlaneLineLine : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToPlaneLineLine)

public:
    ZelGripConstrainToPlaneLineLine(ZelGrip* grip, const XoGeVector3d& first, const XoGeVector3d& second,
                                    const XoGeVector3d& normal);  // a zero normal means the Z axis

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    bool coversPlane() const override { return true; }
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    bool allValuesLocked() override { return m_lines[0].isLocked && m_lines[1].isLocked; }
    Volo::ErrorStatus clearValues() override;
    Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint) override;
    bool offsetForValue(ZelGripDimSetValue* handler, double value, const XoGeVector3d& typedSoFar,
                        XoGeVector3d& offset) override;
    void updateGeometry();

    bool drawsCursorToPlane = true, drawsPlaneToGrip = true, drawsLegsToBase = false;

protected:
    virtual Volo::ErrorStatus constrainUnlocked(XoGePoint3d& point);
    virtual Volo::ErrorStatus constrainToFirstLine(XoGePoint3d& point) { return constrainToLine(0, point); }
    virtual Volo::ErrorStatus constrainToSecondLine(XoGePoint3d& point) { return constrainToLine(1, point); }
    virtual Volo::ErrorStatus constrainToIntersection(XoGePoint3d& point);

private:
    struct LockedLine {
        std::optional<XoGeLine3d> line;  // none if the grip had no base point
        bool isLocked = false;
    };
    Volo::ErrorStatus lockLine(int which, const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus constrainToLine(int which, XoGePoint3d& point) const;

    XoGeVector3d m_normal, m_directions[2];
    std::optional<XoGePlane> m_plane;
    LockedLine m_lines[2];  // each runs along the direction with the same index
};
