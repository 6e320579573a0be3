#pragma once

#include <memory>
#include <vector>

#include "base/geometry/Profile.h"
#include "host/ed/input/InputPoint.h"
#include "util/monitors/PointMonitorLink.h"

// Previews the boundary around the cursor while the user is asked for a point inside one. The preview is drawn slightly
// inside the boundary.
class ZelPointMonitorBoundaryDetect : public XoEdInputPointMonitor {
    XO_CLASS(ZelPointMonitorBoundaryDetect)

public:
    using Profiles = std::vector<std::unique_ptr<ZelGeProfile>>;
    // The profiles are in UCS coordinates, and the list must outlive the monitor. The first one is the outline of the
    // whole. With `takesOutline`, it is used for points outside all the others.
    ZelPointMonitorBoundaryDetect(const Profiles& profiles, bool takesOutline);
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

    // Returns the index of the boundary for the point that the user entered, in world coordinates, or kNone. A typed
    // point need not be at the cursor.
    int boundaryFor(const XoGePoint3d& answer);
    static constexpr int kOutline = 0, kNone = -1;

private:
    void lookAt(const XoGePoint3d& world);

    const Profiles& m_profiles;
    bool m_takesOutline;
    int m_current = kNone;
    std::unique_ptr<ZelGeProfile> m_preview;
    XoGePoint3d m_answer;  // the point that a click at the last cursor position returns
    double m_previewOffset;
    XoGeMatrix3d m_worldToPlane, m_planeToWorld;
    ZelPointMonitorLink m_link;
};
