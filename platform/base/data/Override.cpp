#include "base/data/Override.h"

#include "base/app/Decorators.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelOverride, XoRxObject, nullptr)

ErrorStatus ZelOverride::fileOut(XoDbDwgFiler* filer) const {
    return filer->writeInt32(m_number);
}
ErrorStatus ZelOverride::fileIn(XoDbDwgFiler* filer) {
    return filer->readInt32(m_number);
}
void ZelOverride::relations(ZelRelations&) const {}
void ZelOverride::transformWithSizes(const XoGeMatrix3d&) {}
