/*
 * Follows the cursor and previews the profile around it. Each input event with a draw context
 * passes its raw point to lookAt(), which picks a profile and rebuilds the preview only when the
 * choice changes. boundaryFor() then reuses that choice or searches again for a different point.
 */
#include "util/monitors/BoundaryDetect.h"

#include "base/display/StreamXoGi.h"
#include "base/units/Ucs.h"
#include "host/db/Database.h"
#include "util/ClassAnnouncement.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelPointMonitorBoundaryDetect, XoEdInputPointMonitor, nullptr)

namespace {
constexpr double kPreviewPixels = 2;
constexpr int kRed = 1;
}  // namespace

// The pixel offset and both matrices are taken once, so later zoom or UCS changes have no effect
// on them. The link is the last member: it registers the monitor when all else is ready, and is
// destroyed first.
ZelPointMonitorBoundaryDetect::ZelPointMonitorBoundaryDetect(const Profiles& profiles, bool takesOutline)
    : m_profiles(profiles),
      m_takesOutline(takesOutline),
      m_previewOffset(kPreviewPixels * Zelu::pixelSize()),
      m_worldToPlane(Zel::worldToUcsMatrix()),
      m_planeToWorld(Zel::ucsToWorldMatrix()),
      m_link(*this) {}

void ZelPointMonitorBoundaryDetect::lookAt(const XoGePoint3d& world) {
    const XoGePoint2d point = (m_worldToPlane * world).convert2d();
    // The outline is the fallback, without a test that the point lies in it. Where other profiles
    // overlap, the lowest index wins.
    int found = m_takesOutline && !m_profiles.empty() ? kOutline : kNone;
    for (size_t i = 1; i < m_profiles.size(); ++i)
        if (m_profiles[i]->place(point) == ZelGePlace::inside) {
            found = static_cast<int>(i);
            break;
        }
    if (found == m_current)
        return;
    m_current = found;
    m_preview.reset();
    if (found == kNone)
        return;
    const ZelGeProfile& boundary = *m_profiles[static_cast<size_t>(found)];
    m_preview = boundary.offsetCopy(found == kOutline ? m_previewOffset : -m_previewOffset);
    // A found boundary thus gets a preview even if no offset copy can be made; callers read a null
    // preview as nothing found.
    if (!m_preview)
        m_preview.reset(boundary.clone());
}

ErrorStatus ZelPointMonitorBoundaryDetect::monitorInputPoint(const XoEdInputPoint& input,
                                                             XoEdInputPointMonitorResult& result) {
    if (!input.drawContext())
        return ErrorStatus::Ok;
    // The answer is compared with the computed point, but the search uses the raw one, so a snap
    // onto an edge doesn't change the boundary under the cursor.
    m_answer = input.computedPoint();
    lookAt(input.rawPoint());
    if (!m_preview) {
        result.setAdditionalTooltipString(L"No boundary detected");
        return ErrorStatus::Ok;
    }
    ZelStreamXoGi stream(xodbWorkingDatabase(), input.drawContext());
    stream.pushModelTransform(m_planeToWorld);
    stream.pushColor(kRed);
    m_preview->draw(stream);
    stream.flush();
    return ErrorStatus::Ok;
}

int ZelPointMonitorBoundaryDetect::boundaryFor(const XoGePoint3d& answer) {
    if (!answer.isEqualTo(m_answer))
        lookAt(answer);
    return m_current;
}
