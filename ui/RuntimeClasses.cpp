// The runtime classes of this folder.
#include "ui/prompts/subentities/OverlappingGraphics.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelStreamDisplayResolveOverlappingGraphics, ZelStreamVolo>(),
};

}  // namespace
