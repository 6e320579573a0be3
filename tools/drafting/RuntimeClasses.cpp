// The runtime classes of the drafting tools.
#include "tools/arranging/ArrayJig.h"
#include "tools/arranging/StreamAxisExtent.h"
#include "tools/linework/TrimByLineMonitor.h"
#include "tools/picking/ConstructionLineMonitor.h"
#include "util/ClassAnnouncement.h"

namespace {

// Each row gives the class first and its base second. Another monitor or stream class of these
// tools needs its own row here to be announced with them.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelTrimByLineMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelArrayMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelConstructionLineMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelStreamAxisExtent, ZelStreamVolo>(),
};

}  // namespace
