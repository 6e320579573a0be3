// The temporary entity that represents a profile while it is edited in place.
#pragma once

#include "base/display/DisplayObjects.h"
#include "base/geometry/Profile.h"
#include "base/inplace/InplaceComponent.h"

class ZelDbEditInPlaceProfile : public ZelDbInplaceComponent {
    XO_CLASS(ZelDbEditInPlaceProfile)

public:
    enum class EditKind : int32_t { Full = 0, EdgesOnly = 1 };  // the second has no ring commands and is not stretched
    // Whether the profile's insertion point has a grip, and what it means to the parent.
    enum class InsertionGrip : int32_t { None = 0, InsertionPoint = 1, BasePoint = 2 };
    struct Options {
        EditKind editKind = EditKind::Full;
        InsertionGrip insertionGrip = InsertionGrip::None;
        bool wantsGrips = true;
        XoDbObjectId definition{};  // a ZelDbProfileDef whose ring value new rings get; may be null
    };

    // In own coordinates; null until it has one.
    std::shared_ptr<const ZelGeProfile> profile() const override { return m_profile; }
    bool supportsLinework() const override { return true; }
    Volo::ErrorStatus setProfile(const ZelGeProfile& profile, const XoGePlane& plane) override;
    // Keeps a copy, reversed if it was mirrored, and drops the invalid profile. Returns InvalidInput unless it is
    // valid.
    Volo::ErrorStatus setProfile(const ZelGeProfile& profile);
    // A shape that was refused. It is drawn in red beside the profile.
    std::shared_ptr<const ZelGeProfile> invalidProfile() const { return m_invalidProfile; }
    Volo::ErrorStatus setInvalidProfile(const ZelGeProfile& profile);

    const Options& options() const { return m_options; }
    Volo::ErrorStatus setOptions(const Options& options) { return assign(m_options, options); }

    void displayItems(const ZelDbDispRep& representation, ZelDispItems& items) const override;

protected:
    void scaleSizes(double factor) override;
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::shared_ptr<const ZelGeProfile> m_profile, m_invalidProfile;
    Options m_options;
};

// It is in no display set until the first edit of a drawing adds it to all of them.
class ZelDbDispRepEditInPlaceProfile : public ZelDbDispRep {
    XO_CLASS(ZelDbDispRepEditInPlaceProfile)

public:
    ZelDbDispRepEditInPlaceProfile() : ZelDbDispRep(L"ZelDbEditInPlaceProfile", View::Plan) {}
};
