// The runtime classes of this folder.
#include "blocks/anchors/AnchorReactor.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {zelCoreClass<ZelAnchorReactor, XoDbDatabaseReactor>()};

}  // namespace
