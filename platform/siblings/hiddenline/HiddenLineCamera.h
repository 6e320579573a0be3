#pragma once

#include <optional>
#include <span>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// Maps the world into window space: x to the right, y up, and a depth z that is smaller for nearer points. Flat
// polygons stay flat in perspective too. A perspective camera clips away what is not in front of the eye.
class HiddenLineCamera {
public:
    struct Segment {
        XoGePoint3d start, end;            // in window space
        XoGePoint3d worldStart, worldEnd;  // The ends of the part that is left after clipping.
    };

    HiddenLineCamera() : HiddenLineCamera({0, 0, 1}, {}, {0, 1, 0}, false) {}
    // An up vector along the line of sight is replaced by any other. At first the target maps to the window's origin,
    // and window units are drawing units at the distance of the target.
    HiddenLineCamera(const XoGePoint3d& position, const XoGePoint3d& target, const XoGeVector3d& up,
                     bool isPerspective);
    void setWindow(const XoGePoint2d& centre, const XoGeVector2d& pixelsPerUnit);

    std::optional<XoGePoint3d> project(const XoGePoint3d& point) const;
    std::optional<Segment> project(const XoGePoint3d& start, const XoGePoint3d& end) const;
    std::vector<XoGePoint3d> project(std::span<const XoGePoint3d> polygon) const;
    // Returns the world point that appears at a fraction of the segment's length in the window.
    XoGePoint3d worldPointAt(const Segment& segment, double fraction) const;

    // Returns false for a face that is seen from behind or edge on. The normal has unit length.
    bool isFacedBy(const XoGePoint3d& pointOfFace, const XoGeVector3d& normal) const;
    // Returns the rounding error, in window units, of computed coordinates that are as large as the point's.
    double resolutionAt(const XoGePoint3d& point) const;

private:
    double distanceAhead(const XoGePoint3d& point) const;  // from the eye, along the line of sight
    bool isClipped(const XoGePoint3d& point) const;
    XoGePoint3d clip(const XoGePoint3d& kept, const XoGePoint3d& clipped) const;
    XoGePoint3d toWindow(const XoGePoint3d& point) const;

    XoGePoint3d m_position;
    XoGeVector3d m_right, m_up, m_ahead;
    double m_targetDistance;
    bool m_isPerspective;
    XoGePoint2d m_centre;
    XoGeVector2d m_scale{1, 1};
};
