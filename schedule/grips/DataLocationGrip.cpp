/*
 * Puts a grip at the place where an entity's schedule data is located, and lets the user drag it.
 * The factory makes the grip for entities that have a location override. While the grip moves, it
 * passes the offset to its drag graphics and, once it has been hovered, also writes the new
 * location to the entity. The graphics draw an S-shaped line from the entity's origin to the
 * dragged location. The override is stored in the entity's own coordinates, so it is converted on
 * the way in and out.
 */
#include "schedule/grips/DataLocationGrip.h"

#include "app/subsystems/Schedule.h"
#include "base/display/DisplayObjects.h"
#include "base/display/StreamVolo.h"
#include "base/entity/AnchorableEntity.h"
#include "base/geometry/Constants.h"
#include "base/grip/GripManager.h"
#include "base/properties/DataLocation.h"
#include "base/properties/ScheduleDataUtils.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;
using Graphics = ZelGripAdditionalGraphicsScheduleDataLocation;

ZEL_CORE_CLASS_BODY(ZelGripScheduleDataLocation, ZelGrip, xorxMake<ZelGripScheduleDataLocation>,
                    ZelClassIcon::TagLocation)
ZEL_CORE_CLASS_BODY(ZelGripAdditionalGraphicsScheduleDataLocation, ZelGripAdditionalGraphics, xorxMake<Graphics>)

namespace {

constexpr uint32_t kFactoryFlag = 1;
constexpr double kBulge = 0.2;  // of each arc, as a share of half its chord

// Null means either that the object is not a ZelDbEntity or that it has no override; callers treat
// both alike.
const ZelOverrideScheduleDataLocation* overrideOf(const XoDbEntity* object) {
    const auto* const entity = xoCast<ZelDbEntity>(object);
    return entity ? ZelScheduleDataUtils::getDataLocationOverride(*entity) : nullptr;
}

}  // namespace

void addScheduleDataGrips() {
    ZelGripManager::instance().addFactory(new ZelGripFactoryScheduleDataLocation);
}

// --- The factory ---

ZelGripFactoryScheduleDataLocation::ZelGripFactoryScheduleDataLocation()
    : ZelGripFactory(kZelCoreName, ZelDbEntity::desc(), kFactoryFlag) {}

ErrorStatus ZelGripFactoryScheduleDataLocation::createGrips(XoDbEntity* object, double,
                                                            const XoGeVector3d& viewDirection,
                                                            ZelGripPointArray2& grips) {
    const ZelOverrideScheduleDataLocation* const override = overrideOf(object);
    // An entity without an override, or a grip class that is switched off, is a normal case: the
    // result is Ok with no grip added.
    if (!override || !isGripClassEnabled(ZelGripScheduleDataLocation::desc()))
        return ErrorStatus::Ok;
    // The override holds its location relative to the entity, and this frame takes it and the axes
    // to world coordinates, so the grip follows the entity's position and rotation.
    const XoGeMatrix3d frame = object->getEcs();
    const ZelRefPtr<ZelGrip> grip(new ZelGripScheduleDataLocation(this, object));
    grip->setDisplay(ZelRefPtr<ZelGripDisplay>(new ZelGripDisplay(grip.get(), ZelGripGlyph::Tag)));
    grip->setPoint(frame * override->location());
    grip->setXDirection(frame * XoGeVector3d::kXAxis);
    grip->setYDirection(frame * XoGeVector3d::kYAxis);
    grip->setGlyphDirection(frame * XoGeVector3d::kXAxis);
    // The grip needs its point and directions before this test, and it reaches the caller's list
    // only if it accepts the view direction.
    if (grip->accept(viewDirection))
        grips.push_back(grip);
    return ErrorStatus::Ok;
}

void ZelGripFactoryScheduleDataLocation::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelGripScheduleDataLocation::desc());
}

// --- The grip ---

ErrorStatus ZelGripScheduleDataLocation::moveObject(XoDbEntity* object, const XoGeVector3d& offset) {
    if (offset.isZeroLength())
        return ErrorStatus::Ok;
    // The graphics get the offset before the test below, so the line follows the cursor even while
    // nothing is written.
    if (auto* const graphics = xoCast<Graphics>(additionalGraphics()))
        graphics->setOffset(offset);
    if (!m_writesThrough)
        return ErrorStatus::Ok;
    const ZelOverrideScheduleDataLocation* const override = overrideOf(object);
    if (!override)
        return ErrorStatus::InvalidInput;
    auto* const entity = xoCast<ZelDbAnchorableEntity>(object);
    // Writing needs an anchorable entity. For any other the drag moves the graphics alone and
    // still returns Ok.
    if (!entity)
        return ErrorStatus::Ok;
    // The offset arrives in world coordinates and the location is local, so the offset is
    // converted before it is added. For an entity turned 90 degrees counterclockwise about Z, a
    // world offset of (0, 5, 0) adds (5, 0, 0) to the location.
    return ZelOverrideScheduleDataLocation::setLocation(*entity,
                                                        override->location() + entity->worldToLocal() * offset);
}

void ZelGripScheduleDataLocation::setGripStatus(XoDbEntity* object, ZelGripStatus status) {
    ZelGrip::setGripStatus(object, status);
    // The flag is combined and not assigned, so it stays set once the grip has been hovered,
    // whatever status follows.
    m_writesThrough |= status == ZelGripStatus::Hovered;
}

const ZelGripData& ZelGripScheduleDataLocation::appearance() {
    constexpr int32_t kShape = 0, kStyle = 2, kVariant = 99;
    constexpr uint16_t kFlags = 66;
    // One static object serves all grips of this class. The test below keeps its class list from
    // growing with each call.
    static ZelGripData marker(kShape, kStyle, kVariant, kFlags);
    if (marker.classes.empty())
        marker.classes.push_back(ZelDbDispRep::desc());
    return marker;
}

XoRxClass* ZelGripScheduleDataLocation::additionalGraphicsClass() {
    return Graphics::desc();
}

// --- The drag graphics ---

ErrorStatus Graphics::update(XoDbEntity* object) {
    const ZelOverrideScheduleDataLocation* const override = overrideOf(object);
    if (!override)
        return ErrorStatus::InvalidInput;
    // Both points are kept in world coordinates, because draw has no access to the entity and
    // works from these members.
    m_origin = object->getEcs() * XoGePoint3d::kOrigin;
    m_location = object->getEcs() * override->location();
    return ZelGripAdditionalGraphics::update(object);
}

void Graphics::setOffset(const XoGeVector3d& offset) {
    m_offset = offset;
    // Clearing this one bit marks the graphics as outdated and leaves the other flags alone. The
    // cast is needed because the complement is computed as an int.
    m_flags &= static_cast<uint16_t>(~kUpToDate);
}

void Graphics::draw(XoDbObjectId, ZelStreamVolo* stream) {
    const XoGePoint3d end = m_location + m_offset;
    const XoGeVector3d quarter = (end - m_origin) / 4;
    // A line of no length has nothing to draw. For one parallel to Z, the rotation about Z below
    // would give no sideways direction, so the three points of each arc would lie on one straight
    // line.
    if (quarter.isZeroLength() || quarter.isParallelTo(XoGeVector3d::kZAxis))
        return;
    // With the origin at (0, 0, 0) and the end at (40, 0, 0), quarter is (10, 0, 0) and aside (0,
    // 2, 0). The first arc runs through (10, 2, 0) to the middle at (20, 0, 0).
    const XoGeVector3d aside = XoGeMatrix3d::rotation(ZelGe::quarterTurn, XoGeVector3d::kZAxis) * quarter * kBulge;
    const XoGePoint3d middle = m_origin + quarter * 2;
    beginDraw(stream, false);
    stream->drawCircularArc(m_origin, m_origin + quarter + aside, middle);
    // Subtracting aside bends the second arc the other way, which makes the S shape: in the
    // example it passes through (30, -2, 0).
    stream->drawCircularArc(middle, middle + quarter - aside, end);
    endDraw(stream);
}
