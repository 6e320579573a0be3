#include "base/data/ObjectContainer.h"

#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"

XoGeMatrix3d ZelObjectEntry::toWorld() const {
    return Zel::pathTransform(path);
}

bool ZelObjectEntry::isPresent() const {
    return !id.isErased() && std::ranges::none_of(path, [](XoDbObjectId reference) { return reference.isErased(); });
}

XoGeMatrix3d Zel::pathTransform(const XoDbObjectIdArray& path) {
    XoGeMatrix3d matrix;
    for (XoDbObjectId id : path)
        if (const XoDbOpened<XoDbBlockReference> reference(id); reference)
            matrix.postMultBy(reference->blockTransform());
    return matrix;
}
