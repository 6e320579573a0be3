// A named list of texts from which a list property takes its value.
#pragma once

#include "base/data/Dictionaries.h"

class ZelDbListDef : public ZelDbStyle {
    XO_CLASS(ZelDbListDef)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_LIST_DEFS";

    const ZelRmCStringArray& items() const { return m_items; }
    Volo::ErrorStatus setItems(const ZelRmCStringArray& items) { return assign(m_items, items); }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelRmCStringArray m_items;
};

class ZelDbListDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbListDefDictionary)

public:
    explicit ZelDbListDefDictionary(XoDbDatabase* db = nullptr);
};

namespace Zel {
Volo::ErrorStatus writeTexts(XoDbDwgFiler& filer, const ZelRmCStringArray& texts);  // with their number
Volo::ErrorStatus readTexts(XoDbDwgFiler& filer, ZelRmCStringArray& texts);
}  // namespace Zel
