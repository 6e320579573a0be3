// The runtime classes of this folder.
#include "graphics/streams/StreamClosestCurve.h"
#include "graphics/streams/StreamCollectIfcGeometry.h"
#include "graphics/streams/StreamCountEntity.h"
#include "graphics/streams/StreamNapkin.h"
#include "util/ClassAnnouncement.h"

namespace {

// Each entry pairs a stream class with its base, ZelStreamVolo. The entries do their work when
// they are constructed, during the initialization of static objects.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelStreamClosestCurve, ZelStreamVolo>(),
    zelCoreClass<ZelStreamCollectIfcGeometry, ZelStreamVolo>(),
    zelCoreClass<ZelStreamCountEntity, ZelStreamVolo>(),
    zelCoreClass<ZelStreamNapkin, ZelStreamVolo>(),
};

}  // namespace
