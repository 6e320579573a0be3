#pragma once

#include <memory>
#include <vector>

#include "base/geometry/Profile.h"
#include "host/ed/input/InputPoint.h"
#include "util/monitors/PointMonitorLink.h"

// Shows which boundary a pick would take, a little within it, while the user asks for a point inside.
class ZelPointMonitorBoundaryDetect : public XoEdInputPointMonitor {
    XO_CLASS(ZelPointMonitorBoundaryDetect)

public:
    using Profiles = std::vector<std::unique_ptr<ZelGeProfile>>;
    // In the user's system. The first is the outline of everything, taken only with `takesOutline`: where none of the
    // others has the point. The list must outlive the monitor.
    ZelPointMonitorBoundaryDetect(const Profiles& profiles, bool takesOutline);
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

    // The boundary for the answer, a world point: typed ones were never under the cursor. A number in the list, -1 for
    // none.
    int boundaryFor(const XoGePoint3d& answer);
    static constexpr int kOutline = 0, kNone = -1;

private:
    void lookAt(const XoGePoint3d& world);

    const Profiles& m_profiles;
    bool m_takesOutline;
    int m_current = kNone;
    std::unique_ptr<ZelGeProfile> m_preview;
    XoGePoint3d m_answer;  // what a click at the last place gives
    double m_previewOffset;
    XoGeMatrix3d m_worldToPlane, m_planeToWorld;
    ZelPointMonitorLink m_link;
};
