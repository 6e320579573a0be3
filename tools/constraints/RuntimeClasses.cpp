// The runtime classes of this folder.
#include "tools/constraints/ConstraintPicking.h"
#include "tools/constraints/ConstraintReactors.h"
#include "util/ClassAnnouncement.h"

XO_CLASS_BODY(ZelCommandReactorConstraintBase, XoEdCommandReactor, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraint, ZelCommandReactorConstraintBase, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraint, ZelCommandReactorConstraintBase, nullptr)
XO_CLASS_BODY(ZelCommandReactorAutoConstraint, ZelCommandReactorConstraintBase, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintHorizontal, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintVertical, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintPerpendicular, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintTangent, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintParallel, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintSmooth, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintCoincident, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintCollinear, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintConcentric, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintSymmetric, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintEqual, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorGeomConstraintFix, ZelCommandReactorGeomConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintLinear, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintAligned, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintHorizontal, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintVertical, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintAngular, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintRadius, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCommandReactorDimConstraintDiameter, ZelCommandReactorDimConstraint, nullptr)
XO_CLASS_BODY(ZelCoreConstraintCommandStackReactor, XoEdCommandStackReactor, nullptr)
XO_CLASS_BODY(ZelCommandReactorDim, XoEdCommandReactor, nullptr)

namespace {

// No code here reads the table by name: an entry takes effect by being constructed, during static
// initialisation. Each entry gives a class and its direct base, and bases of this folder stand
// ahead of the classes derived from them, as ZelCommandReactorDimConstraint does before
// ZelCommandReactorDimConstraintLinear. The last three entries are the classes of
// ConstraintPicking.h, which have no class body line above. ZelCommandReactorDim and
// ZelDimAddingPointMonitor are listed for their runtime class alone.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelCommandReactorConstraintBase, XoEdCommandReactor>(),
    zelCoreClass<ZelCommandReactorGeomConstraint, ZelCommandReactorConstraintBase>(),
    zelCoreClass<ZelCommandReactorDimConstraint, ZelCommandReactorConstraintBase>(),
    zelCoreClass<ZelCommandReactorAutoConstraint, ZelCommandReactorConstraintBase>(),
    zelCoreClass<ZelCommandReactorGeomConstraintHorizontal, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintVertical, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintPerpendicular, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintTangent, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintParallel, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintSmooth, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintCoincident, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintCollinear, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintConcentric, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintSymmetric, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintEqual, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorGeomConstraintFix, ZelCommandReactorGeomConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintLinear, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintAligned, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintHorizontal, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintVertical, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintAngular, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintRadius, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCommandReactorDimConstraintDiameter, ZelCommandReactorDimConstraint>(),
    zelCoreClass<ZelCoreConstraintCommandStackReactor, XoEdCommandStackReactor>(),
    zelCoreClass<ZelCommandReactorDim, XoEdCommandReactor>(),
    zelCoreClass<ZelConstraintAddingPointMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelDimAddingPointMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelUiConstraintUtils::ZelDbEntityConstrBarVisibilityPE, xoedConstrBarVisibilityPE>(),
};

}  // namespace
