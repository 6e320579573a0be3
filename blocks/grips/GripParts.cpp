/*
 * Equips a grip that the caller passes in with its place, glyph, appearance and drag behaviour.
 * The point has to be set before dragInPlane runs, because the plane and the dimensions are built
 * from the point the grip has at that moment. A typed coordinate goes through AxisSetter to the
 * grip's own moveObject, so a grip class needs only that one method for its changes.
 */
#include "blocks/grips/GripParts.h"

#include "base/blocks/MvBlockRef.h"
#include "grips/GripLocationMarker.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/constraints/ConstrainToPlaneLineLine.h"
#include "grips/dimensions/DimensionsPosition.h"
#include "host/db/Database.h"

using Volo::ErrorStatus;

namespace ZelBlockGrips {

// A null database counts as not being in a layout. TILEMODE is 0 while a layout is current and 1
// in the Model tab.
bool isInLayout(const XoDbDatabase* db) {
    return db && db->header().integer(XoDbSetting::TileMode) == 0;
}

XoGePoint3d insertionPointOf(const ZelDbMvBlockRef& reference) {
    return reference.location() + reference.scaleOffset();
}

void placeGrip(ZelGrip& grip, const XoGePoint3d& point, const ZelDbMvBlockRef& reference) {
    grip.setPoint(point);
    grip.setXDirection(reference.localToWorld() * XoGeVector3d::kXAxis);
    grip.setYDirection(reference.localToWorld() * XoGeVector3d::kYAxis);
}

void setGlyph(ZelGrip& grip, int32_t glyph, GlyphStyle style) {
    grip.setDisplay(ZelRefPtr<ZelGripDisplay>(new ZelGripDisplay(&grip, glyph)));
    grip.display()->setSettings(style, 0);
}

void standOff(ZelGrip& grip, const XoGeVector3d& direction) {
    grip.setGlyphDirection(direction);
    grip.setStandsOff(true);
}

ZelGripData partAppearance(int32_t variant, bool isAnnotative) {
    ZelGripData appearance(kPartShape, kButtonStyle, variant, kDraggedFlags);
    if (isAnnotative)
        appearance.flags |= ZelGripData::kAnnotative;
    appearance.classes.push_back(ZelDbDispRepMvBlockRef::desc());
    return appearance;
}

void drawAxes(ZelGrip& grip, ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    const XoGeVector3d &x = grip.xDirection(), &y = grip.yDirection();
    ZelGripAdditionalGraphicsLocationStandardMarker marker(&grip);
    marker.setAxes(grip.point(), x, y, x.crossProduct(y).normal());
    marker.draw(stream, kind, gripSize);
}

ErrorStatus AxisSetter::moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset) {
    // The offset is an output for the caller, written before the move and so set even when
    // moveObject fails.
    offset = m_axis * value;
    return grip->moveObject(object, offset);
}

void dragInPlane(ZelGrip& grip, std::unique_ptr<AxisSetter> xSetter, std::unique_ptr<AxisSetter> ySetter,
                 const XoGeVector3d& viewDirection) {
    // Copy the axes first: release() below empties both pointers.
    const XoGeVector3d x = xSetter->axis(), y = ySetter->axis();
    const ZelRefPtr<ZelGripDimSetValue> alongX(xSetter.release()), alongY(ySetter.release());
    grip.setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(new ZelWorkingPlaneUCS(XoGePlane(grip.point(), x, y))));
    grip.setConstraint(
        ZelRefPtr<ZelGripConstraint>(new ZelGripConstrainToPlaneLineLine(&grip, x, y, x.crossProduct(y))));
    grip.addDimensions(
        new ZelGripDimensionsPosition(&grip, alongX, alongY, grip.point(), x, y, viewDirection, 0, false));
    // The set takes the grip's constraint, so setConstraint has to come first. Index 0 is X and
    // index 1 is Y.
    grip.setValueSetters(ZelRefPtr<ZelGripDimSetValueSet>(new ZelGripDimSetValueSet(&grip, grip.constraint().get())));
    grip.valueSetters()->add(0, alongX);
    grip.valueSetters()->add(1, alongY);
}

}  // namespace ZelBlockGrips
