// The part of a flat grid that is shown: what lies inside its boundary and outside all of its holes.
#pragma once

#include <optional>

#include "base/geometry/Meetings.h"
#include "host/ge/Matrix3d.h"

class ZelGridClip {
public:
    // Projects the curves into the plane z = 0 of the grid. One that is erased or no longer closed is ignored.
    ZelGridClip(XoDbObjectId boundary, const XoDbObjectIdArray& holes, const XoGeMatrix3d& worldToGrid);

    // Returns whether the object is a closed curve that encloses an area as seen from the grid.
    static bool canClip(XoDbObjectId curve, const XoGeMatrix3d& worldToGrid);

    bool shows(const XoGePoint2d& point) const;  // true on a border
    std::vector<XoGeEdge2d> shownParts(const XoGeEdge2d& line) const;

private:
    XoGeTol m_tolerance;
    std::optional<ZelGeBorder> m_boundary;
    std::vector<ZelGeBorder> m_holes;
};
