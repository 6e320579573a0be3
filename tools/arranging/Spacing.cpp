/*
 * Shifts objects along the axis of a ZelStreamAxisExtent: each shift is the difference between a
 * target parameter and one measured by drawing objects into the extent.
 */
#include "tools/arranging/Spacing.h"

#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"

void ZelSpacing::move(XoDbObjectId id, const XoGeVector3d& offset) {
    if (const XoDbOpened<XoDbEntity> entity(id, XoDb::OpenMode::ForWrite); entity)
        entity->transformBy(XoGeMatrix3d::translation(offset));
}

void ZelSpacing::center(const XoDbObjectIdArray& ids, ZelStreamAxisExtent& extent, double from, double to) {
    // The extent is not cleared here, so it must arrive empty. One shift serves all objects: a
    // span from 0 to 10 and a joint extent from 1 to 5 give 5 - 3 = 2.
    for (const XoDbObjectId id : ids)
        extent.measure(id);
    if (extent.isEmpty())
        return;
    for (const XoDbObjectId id : ids)
        move(id, extent.axis.direction() * ((from + to) / 2 - extent.middle()));
}

void ZelSpacing::spaceEvenly(const XoDbObjectIdArray& ids, ZelStreamAxisExtent& extent, double from, double to) {
    struct Measured {
        XoDbObjectId id;
        double centre;
    };
    std::vector<Measured> objects;
    for (const XoDbObjectId id : ids) {
        // Without this the extents of the earlier objects would be included.
        extent.clear();
        extent.measure(id);
        if (!extent.isEmpty())
            objects.push_back({id, extent.middle()});
    }
    std::ranges::stable_sort(objects, {}, &Measured::centre);
    // The span may run either way: two objects between 9 and 0 get a gap of 9 / 3 = 3 and the
    // places 3 and 6.
    const double gap = std::abs(to - from) / static_cast<double>(objects.size() + 1);
    for (size_t i = 0; i < objects.size(); ++i) {
        const double place = std::min(from, to) + gap * static_cast<double>(i + 1);
        move(objects[i].id, extent.axis.direction() * (place - objects[i].centre));
    }
}
