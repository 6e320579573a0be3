// The runtime classes of this folder.
#include "graphics/hiddenlines/Stream2dSection.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelStreamPelkoHlr, ZelStreamVolo>(),
    zelCoreClass<ZelStream2dSection, ZelStreamPelkoHlr>(),
};

}  // namespace
