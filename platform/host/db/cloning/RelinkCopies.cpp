#include "host/db/cloning/RelinkCopies.h"

#include <unordered_map>

#include "host/db/ObjectAccess.h"
#include "host/db/Opened.h"
#include "host/db/filing/IdFilers.h"

using Volo::ErrorStatus;

ErrorStatus xodbRelinkCopies(const XoDbObjectIdArray& originals, const XoDbObjectIdArray& copies) {
    std::unordered_map<XoDbObjectId, XoDbObjectId> copyOf;
    for (size_t i = 0; i < originals.size(); ++i)
        copyOf.emplace(originals[i], copies[i]);

    XoDbObjectIdArray waiting = copies;
    for (size_t i = 0; i < waiting.size(); ++i) {  // the loop appends the objects that a copy owns
        const XoDbWriteScope<XoDbObject> copy(waiting[i]);
        if (!copy)
            return copy.status();
        const XoDbImagePtr present = XoDbObjectAccess::stateOf(*copy);
        XoDbObjectImage relinked = *present;
        xodbTranslateIds(relinked, [&](XoDbObjectId target, XoDbReferenceKind kind) {
            if (kind == XoDbReferenceKind::HardOwner && !target.isErased())
                waiting.append(target);
            const auto pair = copyOf.find(target);
            return kind == XoDbReferenceKind::SoftPointer && pair != copyOf.end() ? pair->second : target;
        });
        if (relinked.ids != present->ids && copy->assertWritable() == ErrorStatus::Ok)
            XoDbObjectAccess::restoreState(*copy, relinked);
    }
    return ErrorStatus::Ok;
}
