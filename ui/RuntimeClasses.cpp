/*
 * Announces three classes, each with its base class, to the runtime class system; constructing the
 * static array does the work, so nothing refers to it by name.
 */
#include "ui/prompts/monitors/DiagnosticMonitors.h"
#include "ui/prompts/subentities/OverlappingGraphics.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelSpatialTreePointMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelInputPointMonitorShowLocalExtents, XoEdInputPointMonitor>(),
    zelCoreClass<ZelStreamDisplayResolveOverlappingGraphics, ZelStreamVolo>(),
};

}  // namespace
