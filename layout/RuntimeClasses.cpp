// The runtime classes of this folder.
#include "layout/curves/LayoutCurveGrips.h"
#include "layout/curves/LayoutCurveTexts.h"
#include "util/ClassAnnouncement.h"

namespace {

using namespace ZelLayoutCurveText;

// Each row ties a grip class and `ZelGrip` to a name from `GripName`. The rows are built when the
// module's static objects are initialized, so a further grip class needs only its own row here.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelGripLayoutCurveManualNodeAddRemove, ZelGrip>(GripName::kManualAddRemove),
    zelCoreClass<ZelGripLayoutCurveManualNodeDistance, ZelGrip>(GripName::kNodeDistance),
    zelCoreClass<ZelGripLayoutCurveOffsetStartAndEnd, ZelGrip>(GripName::kOffset),
    zelCoreClass<ZelGripLayoutCurveRepeatNodeSpacing, ZelGrip>(GripName::kSpacing),
    zelCoreClass<ZelGripLayoutCurveSpaceOutNodeAddRemove, ZelGrip>(GripName::kEvenAddRemove),
};

}  // namespace
