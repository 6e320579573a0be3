/*
 * Compares, builds and files lists of classification ids. `share` drops null ids and turns an
 * empty result into a null pointer. `fileIn` goes through it too, so a list read from a drawing
 * has the same form as one built from a caller's ids.
 */
#include "base/data/ClassificationArray.h"

#include "host/db/filing/DwgFiler.h"

using Volo::ErrorStatus;

bool ZelClassificationArray::differs(const ZelClassificationArray* first, const ZelClassificationArray* second) {
    static const ZelClassificationArray kNone;
    return !std::ranges::is_permutation(first ? *first : kNone, second ? *second : kNone);
}

ZelClassificationArray::Shared ZelClassificationArray::share(const XoDbObjectIdArray& ids) {
    ZelClassificationArray list(ids);
    std::erase(list, XoDbObjectId());
    return list.isEmpty() ? nullptr : std::make_shared<const ZelClassificationArray>(std::move(list));
}

ErrorStatus ZelClassificationArray::fileOut(XoDbDwgFiler& filer, const Shared& list) {
    return filer.writeIds(XoDbReferenceKind::HardPointer, list ? *list : ZelClassificationArray());
}

ErrorStatus ZelClassificationArray::fileIn(XoDbDwgFiler& filer, Shared& list) {
    XoDbObjectIdArray ids;
    const ErrorStatus status = filer.readIds(XoDbReferenceKind::HardPointer, ids);
    // The list is replaced even after a failed read.
    list = share(ids);
    return status;
}
