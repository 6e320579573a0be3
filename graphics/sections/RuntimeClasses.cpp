// The runtime classes of this folder.
#include "graphics/sections/MaterialMerge.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {zelCoreClass<ZelSectionMergeCommonMaterialNode, XoRxObject>()};

}  // namespace
