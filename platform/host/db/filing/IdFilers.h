// Filers that only look at the ids that an object refers to.
#pragma once

#include <functional>

#include "host/db/filing/ObjectImage.h"

// Collects the ids by kind, without null ids.
class XoDbIdCollector : public XoDbDwgFiler {
public:
    Volo::ErrorStatus writeHardOwnerId(XoDbObjectId id) override { return add(hardOwned, id); }
    Volo::ErrorStatus writeSoftOwnerId(XoDbObjectId id) override { return add(softOwned, id); }
    Volo::ErrorStatus writeHardPointerId(XoDbObjectId id) override { return add(hardPointers, id); }
    Volo::ErrorStatus writeSoftPointerId(XoDbObjectId id) override { return add(softPointers, id); }

    XoDbObjectIdArray hardOwned, softOwned, hardPointers, softPointers;

private:
    static Volo::ErrorStatus add(XoDbObjectIdArray& list, XoDbObjectId id) {
        if (!id.isNull())
            list.append(id);
        return Volo::ErrorStatus::Ok;
    }
};

using XoDbIdTranslation = std::function<XoDbObjectId(XoDbObjectId, XoDbReferenceKind)>;

// Replaces every id of an image by the result of `translate`. Null ids stay null.
void xodbTranslateIds(XoDbObjectImage& image, const XoDbIdTranslation& translate);
