// The runtime classes of this folder.
#include "schedule/autoattach/Recorder.h"
#include "schedule/grips/DataLocationGrip.h"
#include "schedule/modelview/NodeData.h"
#include "util/ClassAnnouncement.h"

namespace {

// Falls between NumberAgain (18583) and Command::kDefineTag (18585) in ScheduleTexts.h, neither of
// which uses it.
constexpr int kDataLocationIcon = 18584;

// Each entry names a class and its base. ZelBldgModelViewNodeData stands before the two classes
// that derive from it.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelPsdAutoAttachObjectsRecorder, XoDbDatabaseReactor>(),
    zelCoreClass<ZelGripAdditionalGraphicsScheduleDataLocation, ZelGripAdditionalGraphics>(),
    zelCoreClass<ZelGripScheduleDataLocation, ZelGrip>(kDataLocationIcon),
    zelCoreClass<ZelBldgModelViewNodeData, XoRxObject>(),
    zelCoreClass<ZelBldgModelViewNodeDataDescription, ZelBldgModelViewNodeData>(),
    zelCoreClass<ZelBldgModelViewNodeDataPropSets, ZelBldgModelViewNodeData>(),
};

}  // namespace
