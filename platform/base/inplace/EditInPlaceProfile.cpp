/*
 * Holds a profile that is edited in place, with an optional invalid shape beside it, and displays
 * and files both. setProfile() accepts only usable shapes and then drops the invalid one, whereas
 * setInvalidProfile() takes any shape and leaves the valid one standing. The setters and
 * scaleSizes() put a new shape in place of the old one instead of altering it, since display items
 * may still share the old one. fileOut() and fileIn() must keep the same order of fields.
 */
#include "base/inplace/EditInPlaceProfile.h"

#include "base/display/StreamVolo.h"
#include "base/geometry/ProfileFiling.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbEditInPlaceProfile, ZelDbInplaceComponent, xorxMake<ZelDbEditInPlaceProfile>,
                  L"ZEL_INPLACE_PROFILE")
ZEL_DB_CLASS_BODY(ZelDbDispRepEditInPlaceProfile, ZelDbDispRep, xorxMake<ZelDbDispRepEditInPlaceProfile>,
                  L"ZEL_DISP_REP_INPLACE_PROFILE")

namespace {

enum Marker : int64_t { kProfile = 1, kInvalidProfile = 2 };
constexpr int kRed = 1;
constexpr uint32_t kNoSets = 0;

const ZelStandardRepresentation kRepresentation(L"EditInPlaceProfile", kNoSets,
                                                []() -> ZelDbDispRep* { return new ZelDbDispRepEditInPlaceProfile; });

// The lambda holds its own shared pointer, so the shape stays alive for drawing even after the
// entity has replaced it.
ZelDispItem::Graphics outlineOf(std::shared_ptr<const ZelGeProfile> shape) {
    return [shape](ZelStreamVolo& stream) { shape->draw(stream); };
}

}  // namespace

ErrorStatus ZelDbEditInPlaceProfile::setProfile(const ZelGeProfile& profile) {
    if (profile.isEmpty() || !profile.isValid())
        return ErrorStatus::InvalidInput;
    auto copy = std::make_shared<ZelGeProfile>(profile);
    // Stored profiles run in the direction that gives a positive area: one with an area of -12 is
    // reversed and kept with 12.
    if (copy->area() < 0)
        copy->reverse();
    const ErrorStatus status = assign(m_profile, copy);
    // The invalid shape goes only once the new profile has been assigned; if that fails, both
    // members are left to the earlier state.
    return status == ErrorStatus::Ok ? assign(m_invalidProfile, nullptr) : status;
}

ErrorStatus ZelDbEditInPlaceProfile::setInvalidProfile(const ZelGeProfile& profile) {
    return assign(m_invalidProfile, std::make_shared<ZelGeProfile>(profile));
}

void ZelDbEditInPlaceProfile::displayItems(const ZelDbDispRep&, ZelDispItems& items) const {
    if (m_profile)
        items.push_back(std::make_unique<ZelDispItem>(id(), L"Profile", kProfile, outlineOf(m_profile)));
    if (m_invalidProfile) {
        items.push_back(
            std::make_unique<ZelDispItem>(id(), L"Invalid Profile", kInvalidProfile, outlineOf(m_invalidProfile)));
        items.back()->look().color = XoCmColor::ofIndex(kRed);
    }
}

void ZelDbEditInPlaceProfile::scaleSizes(double factor) {
    // Without a valid profile nothing is scaled, and an invalid shape stays as it is.
    if (!m_profile)
        return;
    ZelGeProfile scaled = *m_profile;
    scaled.transformBy(XoGeMatrix3d::scaling(factor));
    m_profile = std::make_shared<ZelGeProfile>(std::move(scaled));
    // The invalid shape is not scaled along, so it would no longer match the new size.
    m_invalidProfile.reset();
}

ErrorStatus ZelDbEditInPlaceProfile::fileOut(XoDbDwgFiler* filer) const {
    ZelDbEntity::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    filer->writeInt32(static_cast<int32_t>(m_options.editKind));
    filer->writeInt32(static_cast<int32_t>(m_options.insertionGrip));
    filer->writeBool(m_options.wantsGrips);
    filer->writeHardPointerId(m_options.definition);
    // A missing shape is written as an empty profile, so that two profiles follow in every case.
    // fileIn() turns an empty one back into a null pointer.
    Zel::writeProfile(*filer, m_profile ? *m_profile : ZelGeProfile());
    return Zel::writeProfile(*filer, m_invalidProfile ? *m_invalidProfile : ZelGeProfile());
}

ErrorStatus ZelDbEditInPlaceProfile::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    int32_t editKind = 0, insertionGrip = 0;
    ZelDbEntity::fileIn(filer);
    if (const ErrorStatus status = ZelClassVersion::read(filer, version, 1); status != ErrorStatus::Ok)
        return status;
    filer->readInt32(editKind);
    filer->readInt32(insertionGrip);
    m_options.editKind = static_cast<EditKind>(editKind);
    m_options.insertionGrip = static_cast<InsertionGrip>(insertionGrip);
    filer->readBool(m_options.wantsGrips);
    filer->readHardPointerId(m_options.definition);
    for (auto* const shape : {&m_profile, &m_invalidProfile}) {
        if (const ErrorStatus status = Zel::readProfile(*filer, *shape); status != ErrorStatus::Ok)
            return status;
        if (*shape && (*shape)->isEmpty())
            shape->reset();
    }
    return ErrorStatus::Ok;
}

Volo::ErrorStatus ZelDbEditInPlaceProfile::setProfile(const ZelGeProfile& profile, const XoGePlane& plane) {
    const Volo::ErrorStatus status = setProfile(profile);
    // The coordinate system changes only after the profile is accepted, so a refused profile
    // leaves the entity where it was.
    return status == Volo::ErrorStatus::Ok ? setCoordinateSystem(XoGeMatrix3d::planeToWorld(plane)) : status;
}
