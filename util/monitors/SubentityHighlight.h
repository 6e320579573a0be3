// Called only by other modules.
#pragma once

#include "host/ed/input/InputPoint.h"
#include "util/monitors/PointMonitorLink.h"

// Remembers which part of an object was last under the cursor. Prompts that ask for a part use it to know what to
// highlight.
class ZelSubEntityHighlightMonitor : public XoEdInputPointMonitor {
    XO_CLASS(ZelSubEntityHighlightMonitor)

public:
    ZelSubEntityHighlightMonitor() : m_link(*this) {}
    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;

    int64_t marker() const { return m_marker; }  // 0 before the first part
    const XoGePoint3d& point() const { return m_point; }

private:
    int64_t m_marker = 0;
    XoGePoint3d m_point;
    ZelPointMonitorLink m_link;
};
