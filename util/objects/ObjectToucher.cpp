#include "util/objects/ObjectToucher.h"

#include "base/entity/Holder.h"
#include "host/db/Opened.h"

void ZelObjectToucher::touch(const XoDbObjectIdArray& ids) {
    for (const XoDbObjectId id : ids) {
        if (m_touched.contains(id))
            continue;
        XoDbOpened<XoDbObject> object(id, XoDb::OpenMode::ForWrite);
        if (!object || object->assertWritable() != Volo::ErrorStatus::Ok)
            continue;
        m_touched.insert(id);
        const bool isContainer = object->isA() == ZelDbHolder::desc();
        object.close();
        if (isContainer)
            touchContainer(id);
    }
}

void ZelObjectToucher::touchContainer(XoDbObjectId id) {
    XoDbObjectIdArray held;
    if (const XoDbOpened<ZelDbHolder> container(id); container)
        container->heldIds(held);
    touch(held);
}
