/*
 * Casts a ray at the solid bodies under the cursor whenever the host reports an input point, and
 * draws the outline of the nearest face into the prompt's draw context. The hit and its outline
 * remain in members between calls, so a held face can be redrawn and the owner can read the result
 * after the prompt.
 */
#include "tools/ucs/AlignUcsToFaceMonitor.h"

#include "base/display/StreamXoGi.h"
#include "host/db/Database.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelAlignUcsToFaceMonitor, XoEdInputPointMonitor, nullptr)

Volo::ErrorStatus ZelAlignUcsToFaceMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                              XoEdInputPointMonitorResult&) {
    // Without a draw context the call changes nothing, and the last face remains available.
    if (!input.drawContext())
        return Volo::ErrorStatus::Ok;
    if (!holdsFace)
        pickFace(input.computedPoint(), input.pickedEntities());
    if (m_outline) {
        ZelStreamXoGi stream(xodbWorkingDatabase(), input.drawContext());
        stream.pushOption(true);
        m_outline->draw(stream, m_display);
    }
    return Volo::ErrorStatus::Ok;
}

// If the host reports no entity, the last body is tested again.
void ZelAlignUcsToFaceMonitor::pickFace(const XoGePoint3d& cursor, const XoDbObjectIdArray& picked) {
    // The owner is copied into the list before m_hit is overwritten below.
    const std::vector<ZelPickedBody> bodies =
        picked.isEmpty() && m_hit ? std::vector{m_hit->owner} : ZelFaceRayPick::bodiesOf(picked);
    m_hit = ZelFaceRayPick::nearestFace(bodies, cursor);
    m_outline = m_hit ? ZelFaceOutline::of(*m_hit->face) : std::nullopt;
}
