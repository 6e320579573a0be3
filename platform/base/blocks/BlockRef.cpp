/*
 * Handles the scale factors of a block reference: setting them, fitting them to a wanted size and
 * filing them. Both blockRefSetScale and fileIn test the factors with isUsable, because a zero
 * factor would flatten the definition.
 */
#include "base/blocks/BlockRef.h"

#include <cmath>

#include "base/geometry/Constants.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbBlockRef, ZelDbAnchorableEntity, nullptr, nullptr)

namespace {

bool isUsable(const XoGeScale3d& scale) {
    // Besides zero, infinity and NaN, this refuses subnormal numbers. The sign isn't tested, so
    // mirroring factors pass.
    return std::isnormal(scale.sx) && std::isnormal(scale.sy) && std::isnormal(scale.sz);
}

}  // namespace

ErrorStatus ZelDbBlockRef::blockRefSetScale(const XoGeScale3d& scale) {
    return isUsable(scale) ? assign(m_scale, scale) : ErrorStatus::InvalidInput;
}

ErrorStatus ZelDbBlockRef::fitToSize(const XoGeVector3d& size) {
    const XoGeVector3d present = anchoredExtents().size(), wanted = sizeOrPresent(size, present);
    // A factor of 2 with a present width of 4 and a wanted width of 6 becomes 2 * 6 / 4 = 3. An
    // axis with almost no extent keeps its factor, which avoids dividing by a length near zero.
    const auto ratio = [](double to, double from) { return from > ZelGe::smallLength ? to / from : 1.0; };
    return blockRefSetScale(XoGeScale3d(m_scale.sx * ratio(wanted.x, present.x),
                                        m_scale.sy * ratio(wanted.y, present.y),
                                        m_scale.sz * ratio(wanted.z, present.z)));
}

void ZelDbBlockRef::scaleWithoutDefinition(double factor) {
    m_scale = m_scale * XoGeScale3d(factor);
}

ErrorStatus ZelDbBlockRef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbAnchorableEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeVector3d({m_scale.sx, m_scale.sy, m_scale.sz});
}

ErrorStatus ZelDbBlockRef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    // Factors of 1 pass the test below, so a failure before they are read is returned with its own
    // status instead of DamagedDrawing.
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

XoDbObjectId Zel::commonDefinition(const XoDbObjectIdArray& references) {
    XoDbObjectId common;
    for (const XoDbObjectId id : references) {
        const XoDbOpened<ZelDbBlockRef> reference(id);
        const XoDbObjectId definition = reference ? reference->blockRefDefinitionId() : XoDbObjectId();
        // One reference that can't be opened, or has another definition, decides the result for
        // the whole array.
        if (definition.isNull() || (!common.isNull() && definition != common))
            return {};
        common = definition;
    }
    return common;
}
