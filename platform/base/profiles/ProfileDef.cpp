/*
 * Keeps a shape with its insertion point and the value for new rings, and stores them in drawings.
 * Callers share the profile as const, so setProfile and transformWithSizes build a new profile and
 * hand it to assign instead of changing the present one.
 */
#include "base/profiles/ProfileDef.h"

#include "base/geometry/ProfileFiling.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbProfileDef, ZelDbStyle, xorxMake<ZelDbProfileDef>, L"ZEL_PROFILE_DEF")
ZEL_CLASS_BODY(ZelDbProfileDefDictionary, ZelDbDefDictionary, xorxMake<ZelDbProfileDefDictionary>)

ZelDbProfileDefDictionary::ZelDbProfileDefDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbProfileDef::kDictionary, ZelDbProfileDef::desc(), db) {}

ZelDbProfileDef::ZelDbProfileDef() = default;

ErrorStatus ZelDbProfileDef::setProfile(const ZelGeProfile& profile, const XoGePoint2d& insertionPoint) {
    if (profile.isEmpty() || !profile.isValid())
        return ErrorStatus::InvalidInput;
    auto copy = std::make_shared<ZelGeProfile>(profile);
    copy->setInsertionPoint(insertionPoint);
    return assign(m_profile, copy);
}

// The shape has no place in the drawing, so only its size changes.
ErrorStatus ZelDbProfileDef::transformWithSizes(const XoGeMatrix3d& matrix) {
    const double factor = matrix.scale();
    // This refers into the old profile, which m_profile keeps alive until the assign. With a
    // factor of 2, an insertion point of (3, 1) goes to (6, 2).
    const XoGePoint2d& at = insertionPoint();
    auto scaled = std::make_shared<ZelGeProfile>(*m_profile);
    scaled->transformBy(XoGeMatrix3d::scaling(factor));
    scaled->setInsertionPoint({at.x * factor, at.y * factor});
    return assign(m_profile, scaled);
}

ErrorStatus ZelDbProfileDef::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeInt32(m_ringValue);
    return Zel::writeProfile(*filer, *m_profile);
}

ErrorStatus ZelDbProfileDef::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    // On failure the ring value and the profile stay as they were, so m_profile is still there for
    // insertionPoint, which dereferences it.
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readInt32(m_ringValue);
    return Zel::readProfile(*filer, m_profile);
}
