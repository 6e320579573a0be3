// The runtime classes of this folder.
#include "tools/ucs/AlignUcsToFaceMonitor.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelAlignUcsToFaceMonitor, XoEdInputPointMonitor>(),
};

}  // namespace
