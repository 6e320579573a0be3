// The runtime classes of this folder.
#include "graphics/faces/FaceSelectionMonitor.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelFaceSelectionMonitor, XoEdInputPointMonitor>(),
};

}  // namespace
