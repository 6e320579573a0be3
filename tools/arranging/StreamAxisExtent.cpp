/*
 * Finds the range of axis parameters that an entity covers, by streaming the entity into this
 * object and widening the range with each line segment that arrives.
 */
#include "tools/arranging/StreamAxisExtent.h"

#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "util/ClassAnnouncement.h"

ZEL_CORE_CLASS_BODY(ZelStreamAxisExtent, ZelStreamVolo, xorxMake<ZelStreamAxisExtent>)

void ZelStreamAxisExtent::measure(XoDbObjectId entity) {
    streamEntity(XoDbOpened<XoDbEntity>(entity).get());
}

int ZelStreamAxisExtent::lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) {
    const double first = axis.paramOf(start), second = axis.paramOf(end);
    // A segment may run against the axis, so both ends are compared with both bounds.
    minParam = std::min({minParam, first, second});
    maxParam = std::max({maxParam, first, second});
    return 0;
}
