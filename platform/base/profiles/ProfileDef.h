// A named shape with an insertion point, from which masks, openings and the like are made.
#pragma once

#include "base/data/Dictionaries.h"
#include "base/geometry/Profile.h"

class ZelDbProfileDef : public ZelDbStyle {
    XO_CLASS(ZelDbProfileDef)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_PROFILE_DEFS";

    // Not inline: code in the module that makes a definition would still be needed after the module is unloaded.
    ZelDbProfileDef();

    std::shared_ptr<const ZelGeProfile> profile() const { return m_profile; }  // has no rings in a new definition
    const XoGePoint2d& insertionPoint() const { return m_profile->insertionPoint(); }
    // Keeps a copy. Returns InvalidInput for an invalid profile.
    Volo::ErrorStatus setProfile(const ZelGeProfile& profile, const XoGePoint2d& insertionPoint);

    int32_t ringValue() const { return m_ringValue; }  // the value of rings that are added to the shape
    Volo::ErrorStatus setRingValue(int32_t value) { return assign(m_ringValue, value); }

    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::shared_ptr<const ZelGeProfile> m_profile = std::make_shared<ZelGeProfile>();
    int32_t m_ringValue = 0;
};

class ZelDbProfileDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbProfileDefDictionary)

public:
    explicit ZelDbProfileDefDictionary(XoDbDatabase* db = nullptr);
};
