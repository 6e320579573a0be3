// The runtime classes of this folder.
#include "blocks/grips/MvBlockAttributeGrips.h"
#include "blocks/grips/ObjectAnchorGrip.h"
#include "util/ClassAnnouncement.h"

namespace {

// Some icons serve several classes: attribute location and rotation share one, as do the two
// justification grips and the two location grips of the reference.
constexpr int kAttributeIcon = 9246, kLocationIcon = 9252, kOffsetIcon = 9256, kDetachIcon = 11290,
              kJustificationIcon = 24394, kWidthIcon = 24395, kEditAttributesIcon = 24399;

// The second template argument has to name the direct base of the first, as in its declaration:
// ZelGripMvBlockRefScaleRepLocation names ZelGripMvBlockRefLocation, not ZelGripLocation. Bases
// from this table stand above the classes derived from them, so ZelGripMvBlockRefBase comes before
// ZelGripMvBlockRefAttributeBase, and that before its five attribute grips. Rows without an icon
// are the additional graphics, the edit states and the two bases.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelGripAdditionalGraphicsObjAnchor, ZelGripAdditionalGraphics>(),
    zelCoreClass<ZelGripObjAnchorDetach, ZelGrip>(kDetachIcon),
    zelCoreClass<ZelGripAdditionalGraphicsMvBlockRefLocation, ZelGripAdditionalGraphics>(),
    zelCoreClass<ZelEditStateGripEditAttribute, ZelEditStateGrip>(),
    zelCoreClass<ZelEditStateGripEditViewBlock, ZelEditStateGrip>(),
    zelCoreClass<ZelEditStateGripEditAttributeJustification, ZelEditStateGrip>(),
    zelCoreClass<ZelGripMvBlockRefBase, ZelGrip>(),
    zelCoreClass<ZelGripMvBlockRefAttributeBase, ZelGripMvBlockRefBase>(),
    zelCoreClass<ZelGripMvBlockRefAttributeJustification, ZelGripMvBlockRefAttributeBase>(kJustificationIcon),
    zelCoreClass<ZelGripMvBlockRefAttributeLocation, ZelGripMvBlockRefAttributeBase>(kAttributeIcon),
    zelCoreClass<ZelGripMvBlockRefAttributeRotation, ZelGripMvBlockRefAttributeBase>(kAttributeIcon),
    zelCoreClass<ZelGripMvBlockRefAttributeWidth, ZelGripMvBlockRefAttributeBase>(kWidthIcon),
    zelCoreClass<ZelGripMvBlockRefEditAttributeJustification, ZelGripMvBlockRefAttributeBase>(kJustificationIcon),
    zelCoreClass<ZelGripMvBlockRefEditAttributes, ZelGripMvBlockRefBase>(kEditAttributesIcon),
    zelCoreClass<ZelGripMvBlockRefLocation, ZelGripLocation>(kLocationIcon),
    zelCoreClass<ZelGripMvBlockRefScaleRepLocation, ZelGripMvBlockRefLocation>(kLocationIcon),
    zelCoreClass<ZelGripMvBlockRefViewblockOffset, ZelGrip>(kOffsetIcon),
};

}  // namespace
