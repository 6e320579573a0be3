// Called only by other modules.
#pragma once

#include <optional>

#include "grips/GripConstraintCursorBased.h"
#include "host/ge/Curves3d.h"

// Polar movement in a plane about a centre. A typed distance (index 0) keeps the grip on a circle, a typed angle (index
// 1) on a line from the centre, and both together at one point.
class ZelGripConstrainToPlaneLineCircle : public ZelGripConstraintCursorBased {
    XO_CLASS(ZelGripConstrainToPlaneLineCircle)

public:
    // A zero normal means the Z axis. With `isFreeAtFirst`, the grip follows the cursor until a value is typed, even
    // away from the plane.
    ZelGripConstrainToPlaneLineCircle(ZelGrip* grip, const XoGePoint3d& center, const XoGeVector3d& normal,
                                      bool isFreeAtFirst);

    Volo::ErrorStatus constrainPoint(XoGePoint3d& point) override;
    Volo::ErrorStatus drawFeedback(ZelStreamVolo* stream) override;
    bool allValuesLocked() override { return m_isLineLocked && m_isCircleLocked; }
    Volo::ErrorStatus clearValues() override;
    Volo::ErrorStatus setValue(int32_t index, const XoGeVector3d& fromBasePoint) override;
    bool offsetForValue(ZelGripDimSetValue* handler, double value, const XoGeVector3d& typedSoFar,
                        XoGeVector3d& offset) override;
    void updateGeometry();

    bool drawsCursorToPlane = true, drawsPlaneToGrip = false, drawsSweep = false, drawsRadiusChange = false;

    // constrainPoint and drawFeedback call these, depending on the values that are locked. Derived classes can replace
    // them.
    virtual Volo::ErrorStatus drawUnlocked(ZelStreamVolo* stream) { return drawLines(stream, false); }
    virtual Volo::ErrorStatus drawLineLocked(ZelStreamVolo* stream);
    virtual Volo::ErrorStatus drawCircleLocked(ZelStreamVolo* stream) { return drawLines(stream, false); }
    virtual Volo::ErrorStatus drawBothLocked(ZelStreamVolo* stream) { return drawLineLocked(stream); }
    virtual Volo::ErrorStatus constrainUnlocked(XoGePoint3d& point);
    virtual Volo::ErrorStatus constrainToLine(XoGePoint3d& point);
    virtual Volo::ErrorStatus constrainToCircle(XoGePoint3d& point);
    virtual Volo::ErrorStatus constrainToIntersection(XoGePoint3d& point);

private:
    Volo::ErrorStatus lockLine(const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus lockCircle(const XoGeVector3d& fromBasePoint);
    Volo::ErrorStatus drawLines(ZelStreamVolo* stream, bool isAtLimit);
    void drawPolarLines(ZelStreamVolo* stream) const;

    XoGePoint3d m_center;
    XoGeVector3d m_normal, m_lineDirection;
    std::optional<XoGePlane> m_plane;
    // These are empty if the value was locked while the grip had no base point.
    std::optional<XoGeLine3d> m_line;
    std::optional<XoGeCircArc3d> m_circle;
    bool m_isLineLocked = false, m_isCircleLocked = false, m_isFreeAtFirst;
};
