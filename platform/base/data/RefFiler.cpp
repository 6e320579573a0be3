#include "base/data/RefFiler.h"

#include "base/app/Decorators.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelReferenceFiler, XoDbDwgFiler, nullptr)

namespace {

ErrorStatus keep(XoDbObjectIdArray& list, XoDbObjectId id) {
    if (!id.isNull())
        list.append(id);
    return ErrorStatus::Ok;
}

}  // namespace

ErrorStatus ZelReferenceFiler::writeHardOwnerId(XoDbObjectId id) {
    return keep(needed, id);
}
ErrorStatus ZelReferenceFiler::writeSoftOwnerId(XoDbObjectId id) {
    return keep(softOwned, id);
}
ErrorStatus ZelReferenceFiler::writeHardPointerId(XoDbObjectId id) {
    keep(needed, id);
    return keep(hardPointers, id);
}
ErrorStatus ZelReferenceFiler::writeSoftPointerId(XoDbObjectId id) {
    return keep(softPointers, id);
}
