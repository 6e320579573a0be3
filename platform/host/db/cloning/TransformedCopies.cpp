/*
 * Copies entities with a transformation, at first all in one go. Only if that fails is each entity
 * tried alone on a temporary clone; those that refuse are dropped, and the rest is copied in a
 * second go.
 */
#include "host/db/cloning/TransformedCopies.h"

#include "host/db/AllOrNothing.h"
#include "host/db/Opened.h"
#include "host/db/cloning/CloneEngine.h"
#include "host/db/entities/Entity.h"

using Volo::ErrorStatus;

namespace {

ErrorStatus copyAll(const XoDbObjectIdArray& ids, XoDbObjectId block, const XoGeMatrix3d& transform,
                    XoDbIdMapping& mapping) {
    XoDbCloneRequest request;
    request.source = request.target = block.database();
    request.ids = ids;
    request.owner = block;
    request.transform = transform;
    // The clone works on its own mapping, so a failed attempt leaves no pairs to copies that were
    // rolled back.
    XoDbIdMapping copies = mapping;
    const ErrorStatus status = xodbAllOrNothing(*request.target, [&] { return xodbClone(request, copies); });
    if (status == ErrorStatus::Ok)
        mapping = std::move(copies);
    return status;
}

ErrorStatus tryTransform(XoDbObjectId id, const XoGeMatrix3d& transform) {
    const XoDbOpened<XoDbEntity> entity(id);
    if (!entity)
        return entity.status();
    // The clone is transformed and thrown away, so the trial doesn't change the entity.
    const std::unique_ptr<XoDbEntity> copy(static_cast<XoDbEntity*>(entity->clone()));
    return copy ? copy->transformBy(transform) : ErrorStatus::NotApplicable;
}

}  // namespace

ErrorStatus xodbCopyTransformed(XoDbObjectIdArray& ids, XoDbObjectId block, const XoGeMatrix3d& transform,
                                XoDbIdMapping& mapping) {
    if (block.isNull())
        return ErrorStatus::NullObjectId;
    if (const ErrorStatus status = copyAll(ids, block, transform, mapping); status == ErrorStatus::Ok)
        return status;

    ErrorStatus firstRefusal = ErrorStatus::Ok;
    std::erase_if(ids, [&](XoDbObjectId id) {
        const ErrorStatus status = tryTransform(id, transform);
        // Keeps the first status that isn't Ok. If B of A, B and C refuses, A and C are copied,
        // `ids` holds these two, and B's status is returned.
        if (firstRefusal == ErrorStatus::Ok)
            firstRefusal = status;
        return status != ErrorStatus::Ok;
    });
    const ErrorStatus status = ids.isEmpty() ? ErrorStatus::Ok : copyAll(ids, block, transform, mapping);
    if (status != ErrorStatus::Ok)
        ids.clear();
    return status == ErrorStatus::Ok ? firstRefusal : status;
}
