#pragma once

#include <memory>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;

// The classifications of an object or a style, or those that a property set definition asks for.
class ZelClassificationArray : public XoDbObjectIdArray {
public:
    ZelClassificationArray() = default;
    explicit ZelClassificationArray(const XoDbObjectIdArray& ids) : XoDbObjectIdArray(ids) {}

    // The order does not matter, and a missing list equals an empty one.
    static bool differs(const ZelClassificationArray* first, const ZelClassificationArray* second);

    // Owners keep a list behind a shared pointer that is null while the list is empty.
    using Shared = std::shared_ptr<const ZelClassificationArray>;
    static Shared share(const XoDbObjectIdArray& ids);
    static Volo::ErrorStatus fileOut(XoDbDwgFiler& filer, const Shared& list);
    static Volo::ErrorStatus fileIn(XoDbDwgFiler& filer, Shared& list);
};
