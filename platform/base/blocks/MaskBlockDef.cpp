/*
 * Holds the outline of a mask block, along with a reference to its graphics, and files both. The
 * profile is replaced as a whole by an altered copy, so a profile passed in or shared with another
 * holder isn't changed.
 */
#include "base/blocks/MaskBlockDef.h"

#include "base/blocks/MaskBlockRef.h"
#include "base/geometry/ProfileFiling.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbMaskBlockDef, ZelDbStyle, xorxMake<ZelDbMaskBlockDef>, L"ZEL_MASKBLOCK_DEF")
ZEL_CLASS_BODY(ZelDbMaskBlockDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbMaskBlockDefDictionary>)

ZelDbMaskBlockDefDictionary::ZelDbMaskBlockDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbMaskBlockDef::kDictionary, ZelDbMaskBlockDef::desc(), db) {}

ZelDbMaskBlockDef::ZelDbMaskBlockDef() = default;

ErrorStatus ZelDbMaskBlockDef::setProfile(const ZelGeProfile& profile) {
    if (profile.isEmpty() || !profile.isValid())
        return ErrorStatus::InvalidInput;
    // The copy is brought into a standard form: a negative area, such as -6, means the opposite
    // direction, so the profile is reversed, and the insertion point is reset.
    auto copy = std::make_shared<ZelGeProfile>(profile);
    if (copy->area() < 0)
        copy->reverse();
    copy->setInsertionPoint({});
    return assign(m_profile, copy);
}

void ZelDbMaskBlockDef::relations(ZelRelations& out) const {
    ZelDbStyle::relations(out);
    out.append({m_graphics, ZelRelationKind::Style});
}

// The graphics are scaled with all other blocks of the drawing.
ErrorStatus ZelDbMaskBlockDef::transformWithSizes(const XoGeMatrix3d& matrix) {
    auto scaled = std::make_shared<ZelGeProfile>(*m_profile);
    // The matrix contributes its scale alone; a move or rotation in it has no effect on the
    // profile.
    scaled->transformBy(XoGeMatrix3d::scaling(matrix.scale()));
    return assign(m_profile, scaled);
}

ErrorStatus ZelDbMaskBlockDef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    // The id of the graphics goes before the profile, and fileIn must read them in the same order.
    filer->writeHardPointerId(m_graphics);
    return Zel::writeProfile(*filer, *m_profile);
}

ErrorStatus ZelDbMaskBlockDef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readHardPointerId(m_graphics);
    return Zel::readProfile(*filer, m_profile);
}
