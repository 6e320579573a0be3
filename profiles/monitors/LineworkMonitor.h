// Called only by other modules.
#pragma once

#include "host/ed/input/InputPoint.h"
#include "host/ge/Matrix3d.h"

// Highlights the segment of a closed polyline that is nearest to the cursor.
class ZelPointMonitorLineworkSegment : public XoEdInputPointMonitor {
    XO_CLASS(ZelPointMonitorLineworkSegment)

public:
    // Attaches the monitor to the document. The last of the world points can repeat the first.
    ZelPointMonitorLineworkSegment(XoApDocument* document, const XoArray<XoGePoint3d>& points);
    ~ZelPointMonitorLineworkSegment() override;

    Volo::ErrorStatus monitorInputPoint(const XoEdInputPoint& input, XoEdInputPointMonitorResult& result) override;
    virtual void setTransform(const XoGeMatrix3d& matrix) { m_transform = matrix; }  // only affects the highlight

    void attach();
    void detach();
    // Returns the index of the segment's first point, or 0 if there are no segments.
    int32_t nearestSegment(const XoGePoint3d& point) const;

private:
    XoApDocument* m_document;
    XoArray<XoGePoint3d> m_points;
    XoGeMatrix3d m_transform;
};
