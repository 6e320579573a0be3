// The runtime classes of this folder.
#include "graphics/views/GsDrawable.h"
#include "graphics/views/StreamGS.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelGsDrawable, XoGiDrawable>(),
    zelCoreClass<ZelStreamGS, ZelStreamXoGi>(),
};

}  // namespace
