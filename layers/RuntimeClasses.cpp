// The runtime classes of this folder.
#include "layers/manager/Reactors.h"
#include "layers/manager/Services.h"
#include "util/ClassAnnouncement.h"

namespace {

const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelLMgrServices, XoRxService>(),
    zelCoreClass<ZelLMgrEventReactor, XoRxEventReactor>(),
    zelCoreClass<ZelLMgrReactor, XoDbDatabaseReactor>(),
};

}  // namespace
