/*
 * Lists the grip classes of this module for the runtime class system, each together with its
 * parent class. The work is done by a table of static objects: nothing calls into this code or
 * reads the table by name, so its effect comes from creating and destroying the elements. A class
 * that is added to the module with XO_CLASS needs its header included above and an entry in the
 * table below.
 */
#include "grips/EditDimensionAngle.h"
#include "grips/EditDimensionLength.h"
#include "grips/GripAdditionalGraphicsProfile.h"
#include "grips/GripEditModeSwitch.h"
#include "grips/GripLocation.h"
#include "grips/constraints/ConstrainByValues.h"
#include "grips/constraints/ConstrainLinearCurvesToPlane.h"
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
#include "grips/dimensions/DimensionsLengthDelta.h"
#include "grips/dimensions/DimensionsLengthScale.h"
#include "grips/dimensions/DimensionsLengthWidth.h"
#include "grips/dimensions/DimensionsPosition.h"
#include "grips/rows/GridLengthStringDivideBy.h"
#include "grips/rows/GridLengthStringManual.h"
#include "grips/rows/GridLengthStringRepeat.h"
#include "util/ClassAnnouncement.h"

namespace {

// Only the entry of ZelGripLocation passes an icon; the others rely on the default. The class body
// in GripLocation.cpp names an icon as well, so check both places when changing one.
constexpr int kLocationIcon = 23882;

// Elements are created from top to bottom and destroyed in reverse. Every parent that is itself in
// the table stands above its children, for example ZelGripDimensionsLength, then its Delta, then
// DeltaProjected; keep this order when adding a class. C++ doesn't extend it to static objects in
// other source files.
const ZelRxClassDecorator kClasses[] = {
    zelCoreClass<ZelEditDimensionAngle, ZelEditDimension>(),
    zelCoreClass<ZelEditDimensionLength, ZelEditDimension>(),
    zelCoreClass<ZelEditDimensionLengthRotated, ZelEditDimension>(),
    zelCoreClass<ZelGripConstraintCursorBased, ZelGripConstraint>(),
    zelCoreClass<ZelGripConstrainToXoDbCurve, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToXoDbCurveSegment, ZelGripConstrainToXoDbCurve>(),
    zelCoreClass<ZelGripConstrainToBody, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToCircle, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToCircleSegment, ZelGripConstrainToCircle>(),
    zelCoreClass<ZelGripConstrainToLine, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToLineRay, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToLineRayByValues, ZelGripConstrainToLineRay>(),
    zelCoreClass<ZelGripConstrainToLineSegment, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToLineSegmentByValues, ZelGripConstrainToLineSegment>(),
    zelCoreClass<ZelGripConstrainToPlane, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainLinearCurvesToPlane, ZelGripConstrainToPlane>(),
    zelCoreClass<ZelGripConstrainToPlaneLineCircle, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToPlaneLineLine, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToPolyline, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToRadialRay, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripConstrainToSpacePlaneLineLine, ZelGripConstraintCursorBased>(),
    zelCoreClass<ZelGripDimensionsAngle, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsAngleDelta, ZelGripDimensionsAngle>(),
    zelCoreClass<ZelGripDimensionsEdge, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsLength, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsGridLengthString, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsGridLengthStringDivideBy, ZelGripDimensionsGridLengthString>(),
    zelCoreClass<ZelGripDimensionsGridLengthStringManual, ZelGripDimensionsGridLengthString>(),
    zelCoreClass<ZelGripDimensionsGridLengthStringRepeat, ZelGripDimensionsGridLengthString>(),
    zelCoreClass<ZelGripDimensionsLengthDelta, ZelGripDimensionsLength>(),
    zelCoreClass<ZelGripDimensionsLengthDeltaProjected, ZelGripDimensionsLengthDelta>(),
    zelCoreClass<ZelGripDimensionsLengthScale, ZelGripDimensionsLength>(),
    zelCoreClass<ZelGripDimensionsLengthWidth, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsLengthWidthHeight, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsPosition, ZelGripDimensions>(),
    zelCoreClass<ZelGripDimensionsVertex, ZelGripDimensions>(),
    zelCoreClass<ZelGripEditModePointMonitor, XoEdInputPointMonitor>(),
    zelCoreClass<ZelGripLocation, ZelGrip>(kLocationIcon),
    zelCoreClass<ZelGripDimSetValueLocationX, ZelGripDimSetValue>(),
    zelCoreClass<ZelGripDimSetValueLocationY, ZelGripDimSetValue>(),
    zelCoreClass<ZelGripDimSetValueLocationZ, ZelGripDimSetValue>(),
    zelCoreClass<ZelGripAdditionalGraphicsProfile, ZelGripAdditionalGraphics>(),
};

}  // namespace
