/*
 * Builds the edit modes of a grip that moves a whole object, draws the grip with its marker, and
 * applies typed distances. addEditModes() picks a plane or space from the view direction and
 * stores the axes in m_axes, from which addMode() makes the working plane, constraint, dimensions
 * and typed values of each mode. A typed value reads its axis from m_axes again when it is
 * applied, so the axes must still be those of the current modes by then.
 */
#include "grips/GripLocation.h"

#include "base/entity/DbEntity.h"
#include "grips/GripEditModeSwitch.h"
#include "grips/GripLocationMarker.h"
#include "grips/WorkingPlaneUCS.h"
#include "grips/constraints/ConstrainToPlaneLineLine.h"
#include "grips/constraints/ConstrainToSpacePlaneLineLine.h"
#include "grips/dimensions/DimensionsPosition.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripLocation, ZelGrip, xorxMake<ZelGripLocation>, ZelClassIcon::Location)
ZEL_CORE_CLASS_BODY(ZelGripDimSetValueLocationX, ZelGripDimSetValue, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripDimSetValueLocationY, ZelGripDimSetValue, nullptr)
ZEL_CORE_CLASS_BODY(ZelGripDimSetValueLocationZ, ZelGripDimSetValue, nullptr)

namespace {

constexpr int32_t kToolTip = 23564;
constexpr int32_t kModeNames[] = {23879, 23880, 23881}, kModeDescriptions[] = {24463, 24464, 24465};

// The number selects both texts and also becomes the mode's number, so it must be from 0 to 2.
ZelGripLocation::ModeText standardMode(int32_t number) {
    return {zelText(kModeNames[number]), zelText(kModeDescriptions[number]), number};
}

ZelRefPtr<ZelGripDimSetValue> newSetter(ZelGrip* grip, size_t axis) {
    switch (axis) {
        case ZelGripLocation::kX:
            return ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValueLocationX(grip));
        case ZelGripLocation::kY:
            return ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValueLocationY(grip));
        default:
            return ZelRefPtr<ZelGripDimSetValue>(new ZelGripDimSetValueLocationZ(grip));
    }
}

ErrorStatus moveEntity(XoDbEntity* object, const XoGeVector3d& offset) {
    ZelDbEntity* const entity = xoCast<ZelDbEntity>(object);
    return entity ? entity->setLocation(entity->location() + offset) : ErrorStatus::NullObject;
}

}  // namespace

// Creates no marker, which is why draw() has to test for one.
ZelGripLocation::ZelGripLocation() = default;
ZelGripLocation::ZelGripLocation(ZelGripFactory* factory, XoDbEntity* object)
    : ZelGrip(factory, object),
      m_axes{XoGeVector3d::kXAxis, XoGeVector3d::kYAxis, XoGeVector3d::kZAxis},
      m_marker(std::make_unique<ZelGripAdditionalGraphicsLocationStandardMarker>(this)) {
    setDisplay(ZelRefPtr<ZelGripDisplay>(new ZelGripDisplay(this, ZelGripGlyph::Move)));
    setEditModeSwitch(new ZelGripEditModeSwitch(this));
}
ZelGripLocation::~ZelGripLocation() = default;

ErrorStatus ZelGripLocation::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    // A zero offset succeeds at once, without a look at the object or a call of setLocation().
    return offset.isZeroLength() ? ErrorStatus::Ok : moveEntity(object, offset);
}

const wchar_t* ZelGripLocation::toolTip() {
    // The caller gets a pointer into this text, so it has to outlive the call. It is loaded once
    // and shared by all grips of the class.
    static const ZelRmCString tip = zelText(kToolTip);
    return tip.c_str();
}

const ZelGripData& ZelGripLocation::ownAppearance() {
    constexpr int32_t kShape = 5, kVariant = 1;
    constexpr uint16_t kFlags = 0x40;
    // These fields are written again at each call, so a change made to them elsewhere lasts only
    // until the next one.
    m_data.shape = kShape;
    m_data.variant = kVariant;
    m_data.flags = kFlags;
    return m_data;
}

void ZelGripLocation::draw(ZelStreamVolo* stream, ZelGripDrawKind kind, double gripSize) {
    ZelGrip::draw(stream, kind, gripSize);
    if (m_isMarkerHidden || !m_marker)
        return;
    // The marker keeps its own copy of the position, so it is updated before each drawing to
    // follow a changed base point or direction.
    m_marker->setAxes(basePoint(), xDirection(), yDirection(), xDirection().crossProduct(yDirection()).normal());
    m_marker->draw(stream, kind, gripSize);
}

// ---- edit modes ----

ErrorStatus ZelGripLocation::addStandardEditModes(XoDbEntity* object, const XoGeVector3d& viewDirection, bool xyOnly) {
    return addEditModes(object, viewDirection, standardMode(0), standardMode(1), standardMode(2), xyOnly);
}
ErrorStatus ZelGripLocation::addStandardSpaceModes(XoDbEntity* object, const XoGeVector3d& viewDirection) {
    return addSpaceModes(object, viewDirection, standardMode(0), standardMode(1), standardMode(2));
}

ErrorStatus ZelGripLocation::addEditModes(XoDbEntity* object, const XoGeVector3d& viewDirection, const ModeText& first,
                                          const ModeText& second, const ModeText& third, bool xyOnly) {
    const ZelDbEntity* const entity = xoCast<ZelDbEntity>(object);
    if (!entity)
        return ErrorStatus::NullObject;
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    entity->localToWorld().getCoordSystem(origin, x, y, z);
    // What the owner has set is kept. The three tests are independent, so a grip can combine its
    // own base point with the object's directions.
    if (!hasBasePoint())
        setBasePoint(origin);
    if (xDirection().isZeroLength())
        setXDirection(x);
    if (yDirection().isZeroLength())
        setYDirection(y);

    const XoGeVector3d &along = xDirection(), &aside = yDirection(), up = along.crossProduct(aside);
    const auto inPlane = [&](const XoGeVector3d& planeX, const XoGeVector3d& planeY, const XoGeVector3d& normal,
                             const ModeText& mode) {
        m_axes[kX] = planeX, m_axes[kY] = planeY, m_axes[kZ] = normal;
        return addPlaneMode(object, viewDirection, mode);
    };
    // Must come before any mode is added, because addXYPlaneMode() and addSpaceModes() read m_axes
    // and don't set it. Only the views handled by inPlane() replace these values.
    m_axes[kX] = along, m_axes[kY] = aside, m_axes[kZ] = up;
    if (xyOnly)
        return addXYPlaneMode(object, viewDirection, first);
    if (viewDirection.isParallelTo(z))
        return inPlane(along, aside, up, first);
    // In such a side view the slots change their meaning. For an object along the world axes, seen
    // along (1, 0, 0), m_axes becomes Y, Z, X, so the typed value for kX moves the object along Y.
    if (viewDirection.isParallelTo(x))
        return inPlane(aside, up, along, second);
    if (viewDirection.isParallelTo(y))
        return inPlane(along, up, -aside, third);
    // Catches the remaining views from the side, so it has to follow the tests for x and y, which
    // are perpendicular to z as well. With z = (0, 0, 1) and a view along (1, 1, 0), the first
    // axis becomes (-1, 1, 0), which runs across the view.
    if (viewDirection.isPerpendicularTo(z))
        return inPlane(z.crossProduct(viewDirection), z, viewDirection, first);
    return addSpaceModes(object, viewDirection, first, second, third);
}

ErrorStatus ZelGripLocation::addXYPlaneMode(XoDbEntity* object, const XoGeVector3d& viewDirection,
                                            const ModeText& mode) {
    // The qualified name always calls the version of this class, even if a derived class overrides
    // addPlaneMode().
    return ZelGripLocation::addPlaneMode(object, viewDirection, mode);
}
ErrorStatus ZelGripLocation::addPlaneMode(XoDbEntity*, const XoGeVector3d& viewDirection, const ModeText& mode) {
    addMode(viewDirection, mode, {kX, kY});
    return ErrorStatus::Ok;
}
ErrorStatus ZelGripLocation::addSpaceModes(XoDbEntity*, const XoGeVector3d& viewDirection, const ModeText& first,
                                           const ModeText& second, const ModeText& third) {
    // The first two axes of each list span the working plane, so the three modes work in XY, YZ
    // and ZX. The third completes the space.
    addMode(viewDirection, first, {kX, kY, kZ});
    addMode(viewDirection, second, {kY, kZ, kX});
    addMode(viewDirection, third, {kZ, kX, kY});
    return ErrorStatus::Ok;
}

void ZelGripLocation::addMode(const XoGeVector3d& viewDirection, const ModeText& text,
                              const std::vector<size_t>& axes) {
    const XoGeVector3d &x = m_axes[axes[0]], &y = m_axes[axes[1]];
    std::vector<ZelRefPtr<ZelGripDimSetValue>> setters;
    // Setters follow the order of the list, not that of the axes: for {kY, kZ, kX}, index 0
    // belongs to kY.
    for (const size_t axis : axes)
        setters.push_back(newSetter(this, axis));

    auto mode = std::make_unique<ZelGripEditMode>();
    mode->setName(text.name);
    mode->setDescription(text.description);
    mode->setWorkingPlane(ZelRefPtr<ZelWorkingPlane>(new ZelWorkingPlaneUCS(XoGePlane(basePoint(), x, y))));
    if (axes.size() == 2) {
        // A list of two axes is always kX and kY here, which leaves m_axes[kZ] as the normal of
        // the plane.
        auto* const constraint = new ZelGripConstrainToPlaneLineLine(this, x, y, m_axes[kZ]);
        constraint->drawsLegsToBase = true;
        mode->setConstraint(ZelRefPtr<ZelGripConstraint>(constraint));
        mode->addDimensions(new ZelGripDimensionsPosition(this, setters[0], setters[1], basePoint(), x, y,
                                                          viewDirection, /*gap=*/0,
                                                          /*isYFirst=*/false));
    } else {
        const XoGeVector3d& z = m_axes[axes[2]];
        auto* const constraint = new ZelGripConstrainToSpacePlaneLineLine(this, x, y, z);
        constraint->drawsLegsToBase = true;
        mode->setConstraint(ZelRefPtr<ZelGripConstraint>(constraint));
        mode->addDimensions(new ZelGripDimensionsPosition(this, setters[0], setters[1], setters[2], basePoint(), x, y,
                                                          z, viewDirection, /*gap=*/0, /*legOrder=*/0));
    }
    // The mode must have its constraint by now, because the set is created with it. A constraint
    // recognises its own typed values by comparing itself with the constraint of their set.
    auto* const byIndex = new ZelGripDimSetValueSet(this, mode->constraint().get());
    for (size_t i = 0; i < setters.size(); ++i)
        byIndex->add(static_cast<int32_t>(i), setters[i]);
    mode->setValueSetters(ZelRefPtr<ZelGripDimSetValueSet>(byIndex));

    // The switch takes over the mode under its number. Without a switch, the mode is destroyed
    // when this method returns.
    if (ZelGripEditModeSwitchBase* const modes = editModeSwitch())
        modes->takeMode(text.number, std::move(mode));
}

// ---- typed values ----

ErrorStatus ZelGripDimSetValueLocation::moveByValue(XoDbEntity* object, double value, XoGeVector3d& offset) {
    auto* const location = xoCast<ZelGripLocation>(grip);
    if (!location)
        return ErrorStatus::InvalidInput;
    if (!object)
        return ErrorStatus::NullObject;
    // An axis can be a plain cross product of any length, so it is normalized first: 250 along (0,
    // 0, 2) gives (0, 0, 250). The caller gets the offset even if the move then fails.
    offset = location->modeAxis(m_axis).normal() * value;
    // By default the entity is moved directly, so an override of moveObject() only takes part if
    // valueMovesThroughGrip() returns true.
    return location->valueMovesThroughGrip() ? location->moveObject(object, offset) : moveEntity(object, offset);
}
