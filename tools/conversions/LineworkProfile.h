// A profile that grows by one closed curve at a time. The first curve settles the plane. Whether a ring is a hole
// follows from how the rings are nested, whatever their order and direction.
#pragma once

#include "base/geometry/Profile.h"

class ZelLineworkProfile {
public:
    enum class Outcome { Added, NoRing, CrossesOther };

    Outcome add(XoDbObjectId curve);  // Changes nothing unless it returns Added.

    const ZelGeProfile& profile() const { return m_profile; }
    const XoGeMatrix3d& worldToPlane() const { return m_worldToPlane; }
    const XoDbObjectIdArray& curves() const { return m_curves; }  // Those that became rings.

private:
    ZelGeProfile m_profile;
    std::vector<XoGeBox2d> m_boxes;  // of its rings
    XoGeMatrix3d m_worldToPlane;
    XoDbObjectIdArray m_curves;
};
