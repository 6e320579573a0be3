#include "util/monitors/SubentityHighlight.h"

XO_CLASS_BODY(ZelSubEntityHighlightMonitor, XoEdInputPointMonitor, nullptr)

Volo::ErrorStatus ZelSubEntityHighlightMonitor::monitorInputPoint(const XoEdInputPoint& input,
                                                                  XoEdInputPointMonitorResult&) {
    if (input.drawContext() && !input.gsSelectionMarks().isEmpty()) {
        m_marker = input.gsSelectionMarks().front();
        m_point = input.computedPoint();
    }
    return Volo::ErrorStatus::Ok;
}
