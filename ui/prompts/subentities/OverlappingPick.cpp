// Finds the component that the user picked where several components of an object overlap.
//
// The picking engine returns the marker of one of them. The object is then drawn again into a stream that looks along
// the same line of sight. The stream returns the name of the component that was hit, and how many components of that
// name had been drawn by then. Components are drawn in the order of their markers, so counting along them finds the
// right one.
#include "base/display/DisplayItems.h"
#include "base/display/DisplayManager.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "host/db/objects/Layout.h"
#include "host/gs/ViewState.h"
#include "ui/prompts/subentities/OverlappingGraphics.h"
#include "ui/prompts/subentities/PrSubentity.h"
#include "util/view/Coordinates.h"

using Volo::ErrorStatus;

bool ZelUiPrSubentity::isPerspectiveView() {
    return XoGsViewState::current().isPerspective;
}

bool ZelUiPrSubentity::directionToCamera(const XoGePoint3d& point, XoGeVector3d& direction) {
    const XoGsViewState view = XoGsViewState::current();
    if (view.isPerspective)
        direction = (view.target + view.direction - point).normal();
    return view.isPerspective;
}

void ZelUiPrSubentity::sortComponentsByMarker(const std::vector<ZelDispItem*>& components,
                                              std::vector<ZelDispItem*>& sorted) {
    sorted.assign(components.rbegin(), components.rend());
    std::stable_sort(sorted.begin(), sorted.end(),
                     [](const ZelDispItem* a, const ZelDispItem* b) { return a->marker() < b->marker(); });
}

bool ZelUiPrSubentity::hasSkipClassComponent(const ZelMarkerContext& context, const XoArray<int64_t>& markers) {
    return std::any_of(markers.begin(), markers.end(), [&context](int64_t marker) {
        const ZelDispItem* const item = context.itemAt(marker);
        return item && item->isA()->isDerivedFrom(ZelDispItemSkip::desc());
    });
}

bool ZelUiPrSubentity::needsNoOverlapResolution(const ZelMarkerContext& context, const XoArray<int64_t>& markers) {
    constexpr int32_t kFirstPlainKind = 4, kLastPlainKind = 6;
    for (const int64_t marker : markers) {
        const ZelDispItem* const item = context.itemAt(marker);
        if (!item)
            return false;
        if (item->isA() == ZelDispItemTyped::desc()) {
            const int32_t kind = static_cast<const ZelDispItemTyped*>(item)->kind();
            if (kind >= kFirstPlainKind && kind <= kLastPlainKind)
                return true;
            continue;
        }
        const XoDbOpened<ZelDbEntity> owner(item->owner());
        if (!owner)
            continue;
        const ZelMarkerContext own(*owner);
        const std::vector<ZelDispItem*> parts = own.items();
        if (std::none_of(parts.begin(), parts.end(),
                         [item](const ZelDispItem* part) { return part->name() == item->name(); }))
            return true;
    }
    return false;
}

namespace {

// Finds a point on the line from the pick point to the viewer, so far away that the whole entity is in front of it.
// Returns false if the entity has no extents.
bool findEye(const XoDbEntity& entity, const XoGePoint3d& point, XoGePoint3d& eye) {
    constexpr double kFarAway = 100;  // sizes of the entity
    XoDbExtents extents;
    if (entity.getGeomExtents(extents) != ErrorStatus::Ok)
        return false;
    const double distance = kFarAway * extents.minPoint().distanceTo(extents.maxPoint());
    XoGeVector3d direction = Zelu::viewDirection();
    ZelUiPrSubentity::directionToCamera(point, direction);
    eye = point + direction * distance;
    return distance > XoGeContext::gTol.equalPoint;
}

}  // namespace

void ZelUiPrSubentity::resolveOverlappingPick(XoDbObjectId id, const XoGePoint3d& pickPoint,
                                              const ZelMarkerContext& context, XoArray<int64_t>& markers) {
    if (needsNoOverlapResolution(context, markers) || hasSkipClassComponent(context, markers))
        return;
    const XoDbOpened<XoDbEntity> entity(id);
    XoGePoint3d eye;
    if (!entity || !findEye(*entity, pickPoint, eye))
        return;
    ZelDisplayManager* const manager = zelBaseDisplayManager(zelBaseSession(), entity->database());
    const XoDbOpened<ZelDbDispRepConfig> configuration(manager ? manager->currentConfiguration() : XoDbObjectId());
    if (!configuration)
        return;

    ZelStreamDisplayResolveOverlappingGraphics stream(entity->database());
    stream.setPickRay(eye, pickPoint - eye);
    stream.pushContext(configuration.get());
    stream.streamEntity(entity.get());
    stream.popContext();
    if (stream.candidateCount() < 2 || stream.hitDrawCount() < 0)
        return;

    std::vector<ZelDispItem*> components;
    sortComponentsByMarker(context.items(xoedGetCurViewportObjectId()), components);
    int32_t count = 0;
    for (const ZelDispItem* const component : components)
        if (component->owner() == stream.hitOwner() && xoEqualNoCase(component->name(), stream.hitComponentName()) &&
            ++count == stream.hitDrawCount()) {
            markers = {component->marker()};
            return;
        }
}
