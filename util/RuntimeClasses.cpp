// The runtime classes of this folder.
#include "util/ClassAnnouncement.h"
#include "util/display/ThemeUiEditors.h"
#include "util/monitors/BoundaryDetect.h"
#include "util/monitors/SubentityHighlight.h"
#include "util/view/StreamGrDraw.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelDisplayThemeUiEditorBase, XoRxObject>(),
    zelCoreClass<ZelPointMonitorBoundaryDetect, XoEdInputPointMonitor>(),
    zelCoreClass<ZelStreamGrDraw, ZelStreamVolo>(),
    zelCoreClass<ZelSubEntityHighlightMonitor, XoEdInputPointMonitor>(),
};

}  // namespace
