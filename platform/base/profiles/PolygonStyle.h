/*
 * Gives each polygon style one flag, which is changed through assign and filed with the style, and
 * declares the dictionary that keeps these styles.
 */
#pragma once

#include "base/data/Dictionaries.h"

class ZelDbPolygonStyle : public ZelDbStyle {
    XO_CLASS(ZelDbPolygonStyle)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_POLYGON_STYLES";

    // Linework under polygons of this style is shown as hidden.
    bool hidesLineworkBelow() const { return m_hidesLineworkBelow; }
    Volo::ErrorStatus setHidesLineworkBelow(bool hides) { return assign(m_hidesLineworkBelow, hides); }
    bool hasStandard() const override { return true; }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    // A new style leaves the linework below as it is until the flag is set.
    bool m_hidesLineworkBelow = false;
};

class ZelDbPolygonStyleDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbPolygonStyleDictionary)

public:
    explicit ZelDbPolygonStyleDictionary(XoDbDatabase* db = nullptr);
};
