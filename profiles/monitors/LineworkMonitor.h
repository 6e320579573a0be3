#pragma once

#include "host/ed/input/InputPoint.h"
#include "host/ge/Matrix3d.h"

// Highlights the piece of a closed chain of points that is nearest to the cursor. For other modules.
class ZelPointMonitorLineworkSegment : public XoEdInputPointMonitor {
    XO_CLASS(ZelPointMonitorLineworkSegment)

public:
    // World points; the last one may repeat the first. Attaches itself.
    ZelPointMonitorLineworkSegment(XoApDocument* document, const XoArray<XoGePoint3d>& points);
    ~ZelPointMonitorLineworkSegment() override;

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    virtual void setTransform(const XoGeMatrix3d& matrix) { m_transform = matrix; }  // of the highlight alone

    void attach();
    void detach();
    int32_t nearestSegment(const XoGePoint3d& point) const;  // index of its first point; 0 without any segment

private:
    XoApDocument* m_document;
    XoArray<XoGePoint3d> m_points;
    XoGeMatrix3d m_transform;
};
