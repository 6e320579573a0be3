/*
 * Finds the face for a dynamic UCS by turning an entity into a solid body and shooting the host's
 * pick ray at it. hitTest compares each hit with the one in the database's ZelDynamicUcs record
 * and keeps the nearer. selectSubentities then hands the recorded face to the host and empties the
 * record. As the entities of a database share that one record, a face can only be fetched after a
 * successful hitTest, and only for the entity that was recorded last.
 */
#include "tools/ucs/DynamicUcsFilter.h"

#include <optional>

#include "app/documents/CoreDocumentData.h"
#include "app/subsystems/Tools.h"
#include "base/display/CollectingStreams.h"
#include "base/entity/DbEntity.h"
#include "base/session/Session.h"
#include "host/gs/PickEngine.h"
#include "host/gs/ViewState.h"
#include "siblings/modeler/SolidModeler.h"

namespace {

ZelDynamicUcs* recordOf(const XoDbEntity& entity) {
    // The record belongs to the entity's own database, not to the filter's document. It is null if
    // there is no data for that database.
    ZelDatabaseDataZelBase* const data = zelBaseDatabaseData(zelBaseSession(), entity.database());
    return data ? &data->dynamicUcs : nullptr;
}

// Returns the first face of the entity that the ray hits. The ray has no end.
std::optional<ZelSolidBody::RayHit> firstFace(XoDbEntity& entity, const XoGePoint3d& from,
                                              const XoGeVector3d& direction) {
    // The entity draws itself into this stream, which collects the result as a body. An entity
    // that yields no solid has no faces to offer.
    ZelStreamBody stream(entity.database());
    stream.streamEntity(&entity);
    const ZelSolidBody body(stream.takeBody());
    if (body.isEmpty())
        return std::nullopt;
    const XoDbExtents box = body.facetBody().interval();
    ZelSolidBody::RayHit hit;
    // The ray test needs a length, so one is chosen that passes the whole body. No point of the
    // box is farther from its centre than half the diagonal. With a start 100 from the centre and
    // a box of 30 x 40 x 0, the diagonal is 50: the ray is 150 long, and the farthest point is at
    // most 125 away.
    const double length = from.distanceTo(box.centre()) + box.size().length();
    return body.rayTest(from, direction, length, hit) ? std::optional(hit) : std::nullopt;
}

}  // namespace

std::shared_ptr<XoEdSubSelectFilter> newDynamicUcsFilter(XoApDocument* document) {
    return std::make_shared<ZelEdDynamicUCSSubSelectFilter>(document);
}

bool ZelEdDynamicUCSSubSelectFilter::servesClass(const XoRxClass* entityClass) const {
    return entityClass && entityClass->isDerivedFrom(ZelDbEntity::desc());
}

// Without a document or its data this returns false, so hitTest then goes on as it does during a
// command.
bool ZelEdDynamicUCSSubSelectFilter::isIdle() const {
    const ZelDocumentDataZelCore* const data = m_document ? ZelDocumentDataZelCore::of(m_document) : nullptr;
    return data && data->commandDepth == 0;
}

bool ZelEdDynamicUCSSubSelectFilter::hitTest(XoDbEntity* entity, uint32_t flags, const XoGePoint3d& from,
                                             const XoGeVector3d& direction) {
    if (!entity || !entity->isVisible())
        return false;
    // Hatch tests end here and leave the record alone, so they cannot replace a face that was
    // found before.
    if (!(flags & kFaceSearch) || (zelBaseSession() && zelBaseSession()->edgePicking))
        return xodbHatchHitTest(entity->id(), from, direction);
    const auto* const product = xoCast<ZelDbEntity>(entity);
    ZelDynamicUcs* const record = recordOf(*entity);
    // These tests come before firstFace because that builds a complete solid body for the entity.
    if (isIdle() || !product || !product->offersFaces() || !record)
        return false;

    const auto hit = firstFace(*entity, from, direction);
    // A ray is recognised by its starting point. If the record holds a hit at parameter 40, a new
    // hit at 55 from the same point is rejected, while one at 25 or at exactly 40 replaces it. A
    // hit from another point starts a new search and replaces the record whatever its parameter.
    const bool isSameRay = !record->entity.isNull() && record->point.isEqualTo(from);
    if (!hit || (isSameRay && hit->parameter > record->rayParameter))
        return false;
    // The view is stored together with the face. The face number is stored one higher than the ray
    // test counts it, so face 0 becomes 1, and selectSubentities passes it on unchanged.
    const XoGsViewState view = XoGsViewState::current(entity->database());
    *record = {.entity = entity->id(),
               .face = hit->face + 1,
               .viewportWindow = view.viewportNumber,
               .viewport = view.viewportId,
               .point = from,
               .rayParameter = hit->parameter};
    return true;
}

Volo::ErrorStatus ZelEdDynamicUCSSubSelectFilter::selectSubentities(XoDbEntity* entity, const XoGePoint3d&,
                                                                    const XoGeVector3d&,
                                                                    XoArray<XoDbFullSubentPath>& paths) {
    ZelDynamicUcs* const record = entity ? recordOf(*entity) : nullptr;
    // An emptied record holds a null id, so a second request for the same entity ends here too.
    if (!record || record->entity != entity->id())
        return Volo::ErrorStatus::KeyNotFound;
    paths.append({{entity->id()}, {XoDbSubentId::kFace, record->face}});
    *record = {};  // The next search may use the same ray after the drawing has changed.
    return Volo::ErrorStatus::Ok;
}
