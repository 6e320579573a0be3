// The runtime classes of this folder.
#include "profiles/grips/PolygonGrips.h"
#include "profiles/monitors/LineworkMonitor.h"
#include "profiles/monitors/ProfileMonitor.h"
#include "profiles/vertices/EdgePicking.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelGripProfilePolygonVertex, ZelGripProfileVertex>(9255),
    zelCoreClass<ZelGripProfilePolygonEdge, ZelGripProfileEdge>(9248),
    zelCoreClass<ZelPolygonProfileEdgeMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelGripProfile, ZelGrip>(),
    zelCoreClass<ZelGripProfileEdge, ZelGripProfile>(23514),
    zelCoreClass<ZelGripProfileVertex, ZelGripProfile>(23517),
    zelCoreClass<ZelPointMonitorLineworkSegment, XoEdInputPointMonitor>(),
    zelCoreClass<ZelPointMonitorProfile, XoEdInputPointMonitor>(),
    zelCoreClass<ZelPointMonitorProfileVertexAddRemove, ZelPointMonitorProfile>(),
};

}  // namespace
