// The shape of a kind of mask: a profile whose origin is the insertion point, and graphics that are drawn with it.
#pragma once

#include "base/data/Dictionaries.h"
#include "base/geometry/Profile.h"

class ZelDbMaskBlockDef : public ZelDbStyle {
    XO_CLASS(ZelDbMaskBlockDef)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_MASKBLOCK_DEFS";

    ZelDbMaskBlockDef();  // not inline, like that of ZelDbProfileDef

    std::shared_ptr<const ZelGeProfile> profile() const { return m_profile; }  // has no rings in a new definition
    // Keeps a copy, reversed if it was mirrored. Returns InvalidInput for an empty or invalid profile.
    Volo::ErrorStatus setProfile(const ZelGeProfile& profile);

    XoDbObjectId additionalGraphicsId() const { return m_graphics; }  // a block, or null
    Volo::ErrorStatus setAdditionalGraphicsId(XoDbObjectId block) { return assign(m_graphics, block); }

    void relations(ZelRelations& out) const override;
    Volo::ErrorStatus transformWithSizes(const XoGeMatrix3d& matrix) override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::shared_ptr<const ZelGeProfile> m_profile = std::make_shared<ZelGeProfile>();
    XoDbObjectId m_graphics;
};

class ZelDbMaskBlockDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbMaskBlockDefDictionary)

public:
    explicit ZelDbMaskBlockDefDictionary(XoDbDatabase* db = nullptr);
};
