// The runtime classes of this folder.
#include "graphics/bitmap/StreamBitmap.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelStreamBitmap, ZelStreamVolo>(),
};

}  // namespace
