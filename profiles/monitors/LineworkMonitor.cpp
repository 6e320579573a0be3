#include "profiles/monitors/LineworkMonitor.h"

#include "base/display/StreamXoGi.h"
#include "host/ap/Document.h"
#include "host/ge/Curves3d.h"
#include "util/ClassAnnouncement.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelPointMonitorLineworkSegment, XoEdInputPointMonitor, nullptr)

ZelPointMonitorLineworkSegment::ZelPointMonitorLineworkSegment(XoApDocument* document,
                                                               const XoArray<XoGePoint3d>& points)
    : m_document(document), m_points(points) {
    if (!m_points.empty() && !m_points.front().isEqualTo(m_points.back()))
        m_points.append(XoGePoint3d(m_points.front()));
    attach();
}
ZelPointMonitorLineworkSegment::~ZelPointMonitorLineworkSegment() {
    detach();
}

void ZelPointMonitorLineworkSegment::attach() {
    if (XoEdInputPointManager* const manager = m_document->inputPointManager())
        manager->addPointMonitor(this);
}
void ZelPointMonitorLineworkSegment::detach() {
    if (XoEdInputPointManager* const manager = m_document->inputPointManager())
        manager->removePointMonitor(this);
}

int32_t ZelPointMonitorLineworkSegment::nearestSegment(const XoGePoint3d& point) const {
    int32_t nearest = 0;
    double distance = std::numeric_limits<double>::infinity();
    for (size_t i = 1; i < m_points.size(); ++i)
        if (const double d = XoGeLineSeg3d(m_points[i - 1], m_points[i]).distanceTo(point); d < distance) {
            distance = d;
            nearest = static_cast<int32_t>(i) - 1;
        }
    return nearest;
}

ErrorStatus ZelPointMonitorLineworkSegment::monitorInputPoint(const XoEdInputPoint& input,
                                                              XoEdInputPointMonitorResult&) {
    constexpr int kRed = 1;
    if (!input.drawContext() || m_points.size() < 2)
        return ErrorStatus::Ok;
    const auto nearest = static_cast<size_t>(nearestSegment(input.rawPoint()));
    ZelStreamXoGi stream(m_document->database(), input.drawContext());
    stream.pushColor(kRed);
    stream.pushModelTransform(m_transform);
    stream.drawLineSegment(m_points[nearest], m_points[nearest + 1]);
    stream.popModelTransform();
    stream.popColor();
    return ErrorStatus::Ok;
}
