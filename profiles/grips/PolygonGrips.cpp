/*
 * Connects the profile grips to polygons: it registers a factory that reads a polygon's profile,
 * sets a changed one and makes the grips for its vertices and edges. A drag of some of the points
 * goes to the general profile factory, while a drag of all of them moves the polygon as a whole.
 */
#include "profiles/grips/PolygonGrips.h"

#include "app/subsystems/Profiles.h"
#include "base/grip/EditState.h"
#include "base/grip/GripManager.h"
#include "util/ClassAnnouncement.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

// These classes pass a maker function, where the base classes in GripProfile.cpp pass null.
ZEL_CORE_CLASS_BODY(ZelGripProfilePolygonVertex, ZelGripProfileVertex, xorxMake<ZelGripProfilePolygonVertex>,
                    ZelClassIcon::PolygonVertex)
ZEL_CORE_CLASS_BODY(ZelGripProfilePolygonEdge, ZelGripProfileEdge, xorxMake<ZelGripProfilePolygonEdge>,
                    ZelClassIcon::PolygonEdge)

void addPolygonGrips() {
    auto* const factory = new ZelGripFactoryPolygon(kZelCoreName, ZelDbPolygon::desc(), 0, false);
    // The edit state is set before the factory is registered, so that the manager receives it
    // complete.
    factory->setEditState(new ZelEditStateGripPick);
    ZelGripManager::instance().addFactory(factory);
}

ErrorStatus ZelGripFactoryPolygon::moveGripPoints(XoDbEntity* object, const ZelGripPointArray2& all,
                                                  const XoArray<int32_t>& picked, const XoGeVector3d& offset) {
    // Only the counts are compared, so `picked` must not name a point twice. A rectangle has 8
    // points, 4 vertices and 4 edges: picking 7 reshapes it, picking 8 moves it.
    if (picked.size() != all.size())
        return ZelGripFactoryProfile::moveGripPoints(object, all, picked, offset);
    return moveWhole(object, offset);
}

ErrorStatus ZelGripFactoryPolygon::moveWhole(XoDbEntity* object, const XoGeVector3d& offset) {
    return xoCast<ZelDbPolygon>(object) ? object->transformBy(XoGeMatrix3d::translation(offset))
                                        : ErrorStatus::NullObject;
}

void ZelGripFactoryPolygon::gripClasses(XoArray<XoRxClass*>& classes) {
    classes.append(ZelGripProfilePolygonVertex::desc());
    classes.append(ZelGripProfilePolygonEdge::desc());
}

std::shared_ptr<const ZelGeProfile> ZelGripFactoryPolygon::profile(XoDbEntity* object) {
    const auto* const polygon = xoCast<ZelDbPolygon>(object);
    return polygon ? polygon->profile() : nullptr;
}
ErrorStatus ZelGripFactoryPolygon::setProfile(XoDbEntity* object, const ZelGeProfile& profile) {
    auto* const polygon = xoCast<ZelDbPolygon>(object);
    // The polygon gets a copy of its own, because the caller still needs `profile`: applyProfile
    // can pass it on to the additional graphics afterwards.
    return polygon ? polygon->setProfile(std::make_unique<ZelGeProfile>(profile)) : ErrorStatus::NullObject;
}

ZelGripProfileVertex* ZelGripFactoryPolygon::makeVertexGrip(XoDbEntity* object, int32_t pointIndex) {
    return new ZelGripProfilePolygonVertex(this, object, pointIndex);
}
ZelGripProfileEdge* ZelGripFactoryPolygon::makeEdgeGrip(XoDbEntity* object, int32_t pointIndex) {
    return new ZelGripProfilePolygonEdge(this, object, pointIndex);
}
