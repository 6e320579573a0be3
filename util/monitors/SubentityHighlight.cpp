/*
 * Stores the first selection mark and the computed point of an input event. Events without marks
 * or a draw context change nothing, so the values remain after the cursor leaves the part.
 */
#include "util/monitors/SubentityHighlight.h"

#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelSubEntityHighlightMonitor, XoEdInputPointMonitor, nullptr)

Volo::ErrorStatus ZelSubEntityHighlightMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                                  XoEdInputPointMonitorResult&) {
    if (input.drawContext() && !input.gsSelectionMarks().isEmpty()) {
        m_marker = input.gsSelectionMarks().front();
        m_point = input.computedPoint();
    }
    return Volo::ErrorStatus::Ok;
}
