/*
 * Puts a button on an object that is anchored to another object, releases the anchor when the
 * button is clicked, and draws an arc between the two. The factory and the graphics both take
 * their points from ZelGripFactoryObjAnchorTData::init, which keeps the button on the drawn arc.
 * They share no stored result: the graphics get an object id and compute the points afresh at each
 * draw. The factory offers nothing until addObjectAnchorGrips has handed it to the grip manager.
 */
#include "blocks/grips/ObjectAnchorGrip.h"

#include "app/subsystems/Blocks.h"
#include "base/anchors/ObjectAnchor.h"
#include "base/display/StreamVolo.h"
#include "base/entity/AnchorableEntity.h"
#include "base/grip/GripManager.h"
#include "blocks/grips/BlockGripTexts.h"
#include "blocks/grips/GripParts.h"
#include "host/db/Opened.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using namespace ZelBlockGrips;
using Volo::ErrorStatus;

ZEL_CORE_CLASS_BODY(ZelGripObjAnchorDetach, ZelGrip, xorxMake<ZelGripObjAnchorDetach>, ZelClassIcon::DetachAnchor)
ZEL_CORE_CLASS_BODY(ZelGripAdditionalGraphicsObjAnchor, ZelGripAdditionalGraphics,
                    xorxMake<ZelGripAdditionalGraphicsObjAnchor>)

namespace {

// A chord of length 12 gives a bow that stands 12 / 6 = 2 away from the middle of the chord.
constexpr double kBowHeight = 1.0 / 6;  // as a share of its chord
constexpr int32_t kDetachVariant = 4;

}  // namespace

ErrorStatus ZelGripFactoryObjAnchorTData::init(const XoDbEntity* object) {
    const auto* const entity = xoCast<ZelDbAnchorableEntity>(object);
    if (!entity)
        return ErrorStatus::InvalidInput;
    const ZelOpenedAnchor<ZelDbObjectAnchor> anchor(*entity);
    const ZelObjectEntry located = anchor ? anchor->hostObject() : ZelObjectEntry{};
    if (located.id.isNull())
        return ErrorStatus::InvalidInput;

    // Both points start at the object's location, so that a host that is hidden or cannot be
    // opened still leaves a usable midpoint and the result Ok.
    bowMidpoint = objectPoint = entity->location();
    const XoDbOpened<ZelDbAnchorableEntity> host(located.id);
    isHostValid = host && host->isVisible();
    // hostPoint is set only for a valid host. hasBow() therefore tests isHostValid before it
    // compares the points.
    if (isHostValid)
        hostPoint = located.toWorld() * host->location();
    // If both points coincide, the chord has no direction to normalise, so the directions stay
    // unset and the midpoint stays on the object.
    if (hasBow()) {
        const XoGeVector3d chord = hostPoint - objectPoint;
        linkDirection = chord.normal();
        sideDirection = linkDirection.perpVector();
        // For an object at (0,0) and a host at (12,0) this is the middle (6,0), shifted by 2 along
        // sideDirection.
        bowMidpoint = objectPoint + chord / 2 + sideDirection * (chord.length() * kBowHeight);
    }
    return ErrorStatus::Ok;
}

// --- The factory ---

ZelGripFactoryObjAnchor::ZelGripFactoryObjAnchor() : ZelGripFactory(kZelCoreName, ZelDbAnchorableEntity::desc(), 0) {}

ErrorStatus ZelGripFactoryObjAnchor::createGrips(XoDbEntity* object, double, const XoGeVector3d& viewDirection,
                                                 ZelGripPointArray2& grips) {
    if (!xoCast<ZelDbAnchorableEntity>(object))
        return ErrorStatus::NullObject;
    ZelGripFactoryObjAnchorTData bow;
    const ErrorStatus status = bow.init(object);
    // A hidden host or a disabled grip class is no error: the status is then Ok and no grip is
    // added.
    if (status != ErrorStatus::Ok || !bow.isHostValid || !isGripClassEnabled(ZelGripObjAnchorDetach::desc()))
        return status;

    auto grip = std::make_unique<ZelGripObjAnchorDetach>(this, object);
    setGlyph(*grip, ZelGripGlyph::Minus);
    grip->setPoint(bow.bowMidpoint);
    grip->setXDirection(bow.linkDirection);
    grip->setYDirection(bow.sideDirection);
    // Without a bow there is no chord to take a direction from, so the X axis is used.
    if (!bow.hasBow())
        standOff(*grip, XoGeVector3d::kXAxis);
    // The array takes over the grip only if it is accepted for this view direction; otherwise the
    // unique_ptr deletes it.
    if (grip->accept(viewDirection))
        grips.emplace_back(grip.release());
    return ErrorStatus::Ok;
}

void ZelGripFactoryObjAnchor::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelGripObjAnchorDetach::desc());
}

void addObjectAnchorGrips() {
    ZelGripManager::instance().addFactory(new ZelGripFactoryObjAnchor);
}

// --- The grip ---

int32_t ZelGripObjAnchorDetach::onClick() {
    // The entity is open for write only within this statement, so it is closed again before the
    // caller rebuilds the grips.
    if (const XoDbOpened<ZelDbAnchorableEntity> entity(objectId(), XoDb::OpenMode::ForWrite); entity)
        zelBaseReportStatus(entity->releaseAnchor());
    return kRebuild;
}

const wchar_t* ZelGripObjAnchorDetach::toolTip() {
    // Static, because the caller gets a bare pointer into the string.
    static const ZelRmCString tip = zelText(Text::kDetach);
    return tip.c_str();
}

const ZelGripData& ZelGripObjAnchorDetach::appearance() {
    static const ZelGripData shared(kPartShape, kButtonStyle, kDetachVariant, kButtonFlags);
    return shared;
}

XoRxClass* ZelGripObjAnchorDetach::additionalGraphicsClass() {
    return ZelGripAdditionalGraphicsObjAnchor::desc();
}

void ZelGripAdditionalGraphicsObjAnchor::draw(XoDbObjectId object, ZelStreamVolo* stream) {
    const XoDbOpened<ZelDbAnchorableEntity> entity(object);
    ZelGripFactoryObjAnchorTData bow;
    if (bow.init(entity.get()) != ErrorStatus::Ok || !bow.hasBow())
        return;
    beginDraw(stream, false);
    // The arc runs through three points, with the grip's own position as the middle one.
    stream->drawCircularArc(bow.objectPoint, bow.bowMidpoint, bow.hostPoint);
    endDraw(stream);
}
