// The runtime classes of this library, in the order in which they are announced. The host registers them before the
// application starts, parents first. A line is switched on, and its header included, when its class exists.
#include "app/CoreApp.h"
#include "app/CoreServices.h"
#include "app/Entry.h"
#include "app/documents/CoreDatabaseData.h"
#include "app/documents/CoreDocumentData.h"
#include "app/reactors/AnnoScaleReactor.h"
#include "app/reactors/BaseDocumentReactor.h"
#include "app/reactors/BaseEditorReactor.h"
#include "app/reactors/BlockRefDatabaseReactor.h"
#include "app/reactors/LongTransactionReactor.h"
#include "app/reactors/RxDLinkerReactor.h"
#include "app/reactors/VisualStyleReactor.h"
#include "app/services/EditorServices.h"
#include "base/app/Decorators.h"
#include "grips/EditDimensionAngle.h"
#include "grips/EditDimensionLength.h"
#include "grips/GripAdditionalGraphicsProfile.h"
#include "grips/GripEditModeSwitch.h"
#include "grips/GripLocation.h"
#include "grips/constraints/ConstrainByValues.h"
#include "grips/constraints/ConstrainToBody.h"
#include "grips/constraints/ConstrainToCircle.h"
#include "grips/constraints/ConstrainToLine.h"
#include "grips/constraints/ConstrainToPlane.h"
#include "grips/constraints/ConstrainToPlaneLineCircle.h"
#include "grips/constraints/ConstrainToPlaneLineLine.h"
#include "grips/constraints/ConstrainToPolyline.h"
#include "grips/constraints/ConstrainToRadialRay.h"
#include "grips/constraints/ConstrainToSpacePlaneLineLine.h"
#include "grips/constraints/ConstrainToXoDbCurve.h"
#include "grips/dimensions/DimensionsAngle.h"
#include "grips/dimensions/DimensionsLength.h"
#include "grips/dimensions/DimensionsPosition.h"
#include "profiles/grips/PolygonGrips.h"
#include "profiles/monitors/LineworkMonitor.h"
#include "profiles/monitors/ProfileMonitor.h"
#include "profiles/vertices/EdgePicking.h"
#include "ui/streams/OverlappingGraphics.h"
#include "util/display/ThemeUiEditors.h"
#include "util/monitors/BoundaryDetect.h"
#include "util/monitors/SubentityHighlight.h"
#include "util/view/StreamGrDraw.h"

namespace {

template <class Class, class Parent>
ZelRxClassDecorator decorator(int iconId = -1) {
    return {typeid(Class), typeid(Parent), &Class::rxInit, &Class::desc, &zelCoreInstance, kZelCoreName, iconId};
}

// clang-format off
const ZelRxClassDecorator kClasses[] = {
    // Module frame and application
    decorator<ZelRxDLinkerReactor, XoRxDLinkerReactor>(),
    decorator<ZelBlockRefDatabaseReactor, XoDbDatabaseReactor>(),
    decorator<ZelCommandStackReactorProgressiveUpdate, XoEdCommandStackReactor>(),
    decorator<ZelAnnoScaleReactor, XoDbAnnotationScaleReactor>(),
    decorator<ZelAppQpo, ZelAppVrk>(),
    decorator<ZelAppEditorServicesVolo, ZelAppEditorServices>(),
    decorator<ZelBaseDocumentReactor, XoApDocManagerReactor>(),
    decorator<ZelBaseEditorReactor, XoEditorReactor>(),
    decorator<ZelBaseLongTransactionReactor, XoApLongTransactionReactor>(),
    decorator<ZelDatabaseDataZelCore, ZelDatabaseData>(),
    decorator<ZelDocumentData, XoRxObject>(),
    decorator<ZelDocumentDataZelCore, ZelDocumentData>(),
    decorator<ZelDocumentDataMgr, XoRxObject>(),
    decorator<ZelDocumentDataMgrDictionary, XoRxObject>(),
    decorator<ZelCoreApp, ZelAppQpo>(),
    decorator<ZelCoreServices, XoRxService>(),
    decorator<ZelVisualStyleReactor, XoDbDatabaseReactor>(),
    // Shared utilities
    decorator<ZelDisplayThemeUiEditorBase, XoRxObject>(),
    decorator<ZelPointMonitorBoundaryDetect, XoEdInputPointMonitor>(),
    decorator<ZelStreamGrDraw, ZelStreamVolo>(),
    decorator<ZelSubEntityHighlightMonitor, XoEdInputPointMonitor>(),
    // Command and prompt framework
    // decorator<ZelSpatialTreePointMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelInputPointMonitorShowLocalExtents, XoEdInputPointMonitor>(),
    decorator<ZelStreamDisplayResolveOverlappingGraphics, ZelStreamVolo>(),
    // Grip editing framework
    decorator<ZelEditDimensionAngle, ZelEditDimension>(),
    decorator<ZelEditDimensionLength, ZelEditDimension>(),
    decorator<ZelEditDimensionLengthRotated, ZelEditDimension>(),
    // decorator<ZelGripConstrainLinearCurvesToPlane, ZelGripConstrainToPlane>(),
    decorator<ZelGripConstraintCursorBased, ZelGripConstraint>(),
    decorator<ZelGripConstrainToXoDbCurve, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToXoDbCurveSegment, ZelGripConstrainToXoDbCurve>(),
    decorator<ZelGripConstrainToBody, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToCircle, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToCircleSegment, ZelGripConstrainToCircle>(),
    decorator<ZelGripConstrainToLine, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToLineRay, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToLineRayByValues, ZelGripConstrainToLineRay>(),
    decorator<ZelGripConstrainToLineSegment, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToLineSegmentByValues, ZelGripConstrainToLineSegment>(),
    decorator<ZelGripConstrainToPlane, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToPlaneLineCircle, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToPlaneLineLine, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToPolyline, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToRadialRay, ZelGripConstraintCursorBased>(),
    decorator<ZelGripConstrainToSpacePlaneLineLine, ZelGripConstraintCursorBased>(),
    decorator<ZelGripDimensionsAngle, ZelGripDimensions>(),
    decorator<ZelGripDimensionsAngleDelta, ZelGripDimensionsAngle>(),
    decorator<ZelGripDimensionsEdge, ZelGripDimensions>(),
    // decorator<ZelGripDimensionsGridLengthString, ZelGripDimensions>(),
    // decorator<ZelGripDimensionsGridLengthStringDivideBy, ZelGripDimensionsGridLengthString>(),
    // decorator<ZelGripDimensionsGridLengthStringManual, ZelGripDimensionsGridLengthString>(),
    // decorator<ZelGripDimensionsGridLengthStringRepeat, ZelGripDimensionsGridLengthString>(),
    decorator<ZelGripDimensionsLength, ZelGripDimensions>(),
    // decorator<ZelGripDimensionsLengthDelta, ZelGripDimensionsLength>(),
    // decorator<ZelGripDimensionsLengthDeltaProjected, ZelGripDimensionsLengthDelta>(),
    // decorator<ZelGripDimensionsLengthScale, ZelGripDimensionsLength>(),
    // decorator<ZelGripDimensionsLengthWidth, ZelGripDimensions>(),
    // decorator<ZelGripDimensionsLengthWidthHeight, ZelGripDimensions>(),
    decorator<ZelGripDimensionsPosition, ZelGripDimensions>(),
    decorator<ZelGripDimensionsVertex, ZelGripDimensions>(),
    decorator<ZelGripEditModePointMonitor, XoEdInputPointMonitor>(),
    decorator<ZelGripLocation, ZelGrip>(23882),
    decorator<ZelGripDimSetValueLocationX, ZelGripDimSetValue>(),
    decorator<ZelGripDimSetValueLocationY, ZelGripDimSetValue>(),
    decorator<ZelGripDimSetValueLocationZ, ZelGripDimSetValue>(),
    decorator<ZelGripAdditionalGraphicsProfile, ZelGripAdditionalGraphics>(),
    // Polygons, profiles and in-place editing
    decorator<ZelGripProfilePolygonVertex, ZelGripProfileVertex>(9255),
    decorator<ZelGripProfilePolygonEdge, ZelGripProfileEdge>(9248),
    decorator<ZelPolygonProfileEdgeMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelGripInPlaceEditProfileVertex, ZelGripProfileVertex>(23517),
    // decorator<ZelGripInPlaceEditProfileEdge, ZelGripProfileEdge>(23514),
    // decorator<ZelGripInPlaceEditProfileInsertionPoint, ZelGrip>(23515),
    decorator<ZelGripProfile, ZelGrip>(),
    decorator<ZelGripProfileEdge, ZelGripProfile>(23514),
    decorator<ZelGripProfileVertex, ZelGripProfile>(23517),
    decorator<ZelPointMonitorLineworkSegment, XoEdInputPointMonitor>(),
    decorator<ZelPointMonitorProfile, XoEdInputPointMonitor>(),
    decorator<ZelPointMonitorProfileVertexAddRemove, ZelPointMonitorProfile>(),
    // Layout curves and grids
    // decorator<ZelGripLayoutCurveManualNodeAddRemove, ZelGrip>(11152),
    // decorator<ZelGripLayoutCurveManualNodeDistance, ZelGrip>(11153),
    // decorator<ZelGripLayoutCurveOffsetStartAndEnd, ZelGrip>(11150),
    // decorator<ZelGripLayoutCurveRepeatNodeSpacing, ZelGrip>(11154),
    // decorator<ZelGripLayoutCurveSpaceOutNodeAddRemove, ZelGrip>(11151),
    // Multi-view blocks, masks and anchors
    // decorator<ZelGripAdditionalGraphicsObjAnchor, ZelGripAdditionalGraphics>(),
    // decorator<ZelGripObjAnchorDetach, ZelGrip>(11290),
    // decorator<ZelAnchorReactor, XoDbDatabaseReactor>(),
    // decorator<ZelGripAdditionalGraphicsMvBlockRefLocation, ZelGripAdditionalGraphics>(),
    // decorator<ZelEditStateGripEditAttribute, ZelEditStateGrip>(),
    // decorator<ZelEditStateGripEditViewBlock, ZelEditStateGrip>(),
    // decorator<ZelEditStateGripEditAttributeJustification, ZelEditStateGrip>(),
    // decorator<ZelGripMvBlockRefAttributeBase, ZelGripMvBlockRefBase>(),
    // decorator<ZelGripMvBlockRefAttributeJustification, ZelGripMvBlockRefAttributeBase>(24394),
    // decorator<ZelGripMvBlockRefAttributeLocation, ZelGripMvBlockRefAttributeBase>(9246),
    // decorator<ZelGripMvBlockRefAttributeRotation, ZelGripMvBlockRefAttributeBase>(9246),
    // decorator<ZelGripMvBlockRefAttributeWidth, ZelGripMvBlockRefAttributeBase>(24395),
    // decorator<ZelGripMvBlockRefBase, ZelGrip>(),
    // decorator<ZelGripMvBlockRefEditAttributeJustification, ZelGripMvBlockRefAttributeBase>(24394),
    // decorator<ZelGripMvBlockRefEditAttributes, ZelGripMvBlockRefBase>(24399),
    // decorator<ZelGripMvBlockRefLocation, ZelGripLocation>(9252),
    // decorator<ZelGripMvBlockRefScaleRepLocation, ZelGripMvBlockRefLocation>(9252),
    // decorator<ZelGripMvBlockRefViewblockOffset, ZelGrip>(9256),
    // Property data, schedules and tags
    // decorator<ZelPsdAutoAttachObjectsRecorder, XoDbDatabaseReactor>(),
    // decorator<ZelBldgModelViewNodeDataPropSets, ZelBldgModelViewNodeData>(),
    // decorator<ZelGripAdditionalGraphicsScheduleDataLocation, ZelGripAdditionalGraphics>(),
    // decorator<ZelGripScheduleDataLocation, ZelGrip>(18584),
    // decorator<ZelBldgModelViewNodeData, XoRxObject>(),
    // decorator<ZelBldgModelViewNodeDataDescription, ZelBldgModelViewNodeData>(),
    // Graphics streams, sections and visual comparison
    // decorator<ZelStreamCountEntity, ZelStreamVolo>(),
    // decorator<ZelStream2dSection, ZelStreamPelkoHlr>(),
    // decorator<ZelStreamBitmap, ZelStreamVolo>(),
    // decorator<ZelStreamClosestCurve, ZelStreamVolo>(),
    // decorator<ZelStreamCollectIfcGeometry, ZelStreamVolo>(),
    // decorator<ZelStreamGS, ZelStreamXoGi>(),
    // decorator<ZelStreamPelkoHlr, ZelStreamVolo>(),
    // decorator<ZelStreamNapkin, ZelStreamVolo>(),
    // decorator<ZelFaceSelectionMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelSectionMergeCommonMaterialNode, XoRxObject>(),
    // decorator<ZelGsDrawable, XoGiDrawable>(),
    // decorator<ZelStreamVisualFidelity, ZelStreamVolo>(),
    // Layers
    // decorator<ZelLMgrServices, XoRxService>(),
    // decorator<ZelLMgrEventReactor, XoRxEventReactor>(),
    // decorator<ZelLMgrReactor, XoDbDatabaseReactor>(),
    // Drafting tools, constraints and isolation
    // decorator<ZelTrimByLineMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelCommandReactorConstraintBase, XoEdCommandReactor>(),
    // decorator<ZelCommandReactorDimConstraint, ZelCommandReactorConstraintBase>(),
    // decorator<ZelCommandReactorGeomConstraint, ZelCommandReactorConstraintBase>(),
    // decorator<ZelCommandReactorAutoConstraint, ZelCommandReactorConstraintBase>(),
    // decorator<ZelCommandReactorGeomConstraintHorizontal, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintVertical, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintPerpendicular, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintTangent, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintParallel, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintSmooth, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintCoincident, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintCollinear, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintConcentric, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintSymmetric, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintEqual, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorGeomConstraintFix, ZelCommandReactorGeomConstraint>(),
    // decorator<ZelCommandReactorDimConstraintLinear, ZelCommandReactorDimConstraint>(),
    // decorator<ZelCommandReactorDimConstraintAligned, ZelCommandReactorDimConstraint>(),
    // decorator<ZelCommandReactorDimConstraintHorizontal, ZelCommandReactorDimConstraint>(),
    // decorator<ZelCommandReactorDimConstraintVertical, ZelCommandReactorDimConstraint>(),
    // decorator<ZelCommandReactorDimConstraintAngular, ZelCommandReactorDimConstraint>(),
    // decorator<ZelCommandReactorDimConstraintRadius, ZelCommandReactorDimConstraint>(),
    // decorator<ZelCommandReactorDimConstraintDiameter, ZelCommandReactorDimConstraint>(),
    // decorator<ZelConstraintAddingPointMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelCoreConstraintCommandStackReactor, XoEdCommandStackReactor>(),
    // decorator<ZelCommandReactorDim, XoEdCommandReactor>(),
    // decorator<ZelDimAddingPointMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelIsolationCommandReactorBase, XoEdCommandReactor>(),
    // decorator<ZelIsolateCommandReactor, ZelIsolationCommandReactorBase>(),
    // decorator<ZelHideCommandReactor, ZelIsolationCommandReactorBase>(),
    // decorator<ZelUnIsolateCommandReactor, ZelIsolationCommandReactorBase>(),
    // decorator<ZelAlignUcsToFaceMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelArrayMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelConstructionLineMonitor, XoEdInputPointMonitor>(),
    // decorator<ZelStreamAxisExtent, ZelStreamVolo>(),
};
// clang-format on

}  // namespace
