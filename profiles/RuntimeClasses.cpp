// The runtime classes of this folder.
#include "profiles/grips/PolygonGrips.h"
#include "profiles/monitors/LineworkMonitor.h"
#include "profiles/monitors/ProfileMonitor.h"
#include "profiles/vertices/EdgePicking.h"
#include "util/ClassAnnouncement.h"

namespace {

// Only the four concrete grip classes have icons; the monitors and ZelGripProfile are listed
// without one.
constexpr int kPolygonVertexIcon = 9255, kPolygonEdgeIcon = 9248, kProfileEdgeIcon = 23514, kProfileVertexIcon = 23517;

// Each row names a class and then the one above it. Rows need not run from base to derived: the
// first two refer to classes listed further down. Nothing refers to the array by name, so it is
// the construction of its elements that takes effect.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelGripProfilePolygonVertex, ZelGripProfileVertex>(kPolygonVertexIcon),
    zelCoreClass<ZelGripProfilePolygonEdge, ZelGripProfileEdge>(kPolygonEdgeIcon),
    zelCoreClass<ZelPolygonProfileEdgeMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelGripProfile, ZelGrip>(),
    zelCoreClass<ZelGripProfileEdge, ZelGripProfile>(kProfileEdgeIcon),
    zelCoreClass<ZelGripProfileVertex, ZelGripProfile>(kProfileVertexIcon),
    zelCoreClass<ZelPointMonitorLineworkSegment, XoEdInputPointMonitor>(),
    zelCoreClass<ZelPointMonitorProfile, XoEdInputPointMonitor>(),
    zelCoreClass<ZelPointMonitorProfileVertexAddRemove, ZelPointMonitorProfile>(),
};

}  // namespace
