#include "base/blocks/BlockRef.h"

#include <cmath>

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbBlockRef, ZelDbAnchorableEntity, nullptr, nullptr)

namespace {

bool isUsable(const XoGeScale3d& scale) {
    return std::isnormal(scale.sx) && std::isnormal(scale.sy) && std::isnormal(scale.sz);
}

}  // namespace

ErrorStatus ZelDbBlockRef::blockRefSetScale(const XoGeScale3d& scale) {
    return isUsable(scale) ? assign(m_scale, scale) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelDbBlockRef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeVector3d({m_scale.sx, m_scale.sy, m_scale.sz});
}

ErrorStatus ZelDbBlockRef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    XoGeVector3d factors{1, 1, 1};
    ErrorStatus status = ZelDbAnchorableEntity::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    if (status == ErrorStatus::Ok)
        status = filer->readVector3d(factors);
    const XoGeScale3d scale(factors.x, factors.y, factors.z);
    if (!isUsable(scale))
        return ErrorStatus::DamagedDrawing;
    m_scale = scale;
    return status;
}
