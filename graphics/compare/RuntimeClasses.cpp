// The runtime classes of this folder.
#include "graphics/compare/StreamVisualFidelity.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelStreamVisualFidelity, ZelStreamVolo>(),
};

}  // namespace
