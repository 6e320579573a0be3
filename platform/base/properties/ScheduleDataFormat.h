// A named rule for showing property values as text, in tags for instance.
#pragma once

#include "base/data/Dictionaries.h"
#include "base/data/Variant.h"

struct ZelScheduleDataFormatValues {
    ZelRmCString prefix = {}, suffix = {};
    int32_t precision = 2;  // decimals of reals

    // How schedule tables show lengths and angles. Tags do not use these.
    int32_t unitFormat = 2, anglePrecision = 2, angleFormat = 0, fractionFormat = 0;
    bool suppressLeadingZeros = false, suppressTrailingZeros = false;
    bool suppressZeroFeet = false, suppressZeroInches = false;

    ZelRmCString trueText = L"True", falseText = L"False";
    ZelRmCString undefinedText = L"?";  // shown for an empty value, without prefix and suffix

    ZelRmCString format(const ZelVariant& value) const;
    Volo::ErrorStatus fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);
    bool operator==(const ZelScheduleDataFormatValues&) const = default;
};

class ZelDbScheduleDataFormat : public ZelDbStyle {
    XO_CLASS(ZelDbScheduleDataFormat)

public:
    static constexpr const wchar_t* kDictionary = L"ZEL_SCHEDULE_FORMATS";

    const ZelScheduleDataFormatValues& values() const { return m_values; }
    Volo::ErrorStatus setValues(const ZelScheduleDataFormatValues& values) { return assign(m_values, values); }

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    ZelScheduleDataFormatValues m_values;
};

class ZelDbScheduleDataFormatDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbScheduleDataFormatDictionary)

public:
    explicit ZelDbScheduleDataFormatDictionary(XoDbDatabase* db = nullptr);
};
