/*
 * Turns property values into display text by a named rule and files that rule with the drawing.
 * The rule itself is a plain struct that can format and file itself; the style class adds the base
 * data and a version around it. Reading and writing walk the same tables of member pointers, which
 * keeps both in step.
 */
#include "base/properties/ScheduleDataFormat.h"

#include "base/properties/PropertyValues.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbScheduleDataFormat, ZelDbStyle, xorxMake<ZelDbScheduleDataFormat>, L"ZEL_SCHEDULE_DATA_FORMAT")
ZEL_CLASS_BODY(ZelDbScheduleDataFormatDictionary, ZelDbDefDictionary, xorxMake<ZelDbScheduleDataFormatDictionary>)

namespace {

constexpr int16_t kFormatVersion = 1;
constexpr int32_t kMostDecimals = 12;

// The values in the order in which they are filed.
using Values = ZelScheduleDataFormatValues;
// These three tables are the file layout: texts, then numbers, then flags, without names or
// counts. Moving or inserting an entry shifts everything after it in existing drawings, and a
// member missing here would be neither saved nor loaded.
constexpr ZelRmCString Values::*kTexts[] = {&Values::prefix, &Values::suffix, &Values::trueText, &Values::falseText,
                                            &Values::undefinedText};
constexpr int32_t Values::*kNumbers[] = {&Values::precision, &Values::unitFormat, &Values::anglePrecision,
                                         &Values::angleFormat, &Values::fractionFormat};
constexpr bool Values::*kFlags[] = {&Values::suppressLeadingZeros, &Values::suppressTrailingZeros,
                                    &Values::suppressZeroFeet, &Values::suppressZeroInches};

}  // namespace

ZelRmCString ZelScheduleDataFormatValues::format(const ZelVariant& value) const {
    if (value.isEmpty())
        return undefinedText;
    if (bool flag = false; value.getBool(flag))
        return prefix + (flag ? trueText : falseText) + suffix;
    // The inner call builds the format for the outer one: precision 2 gives "%.2f", and 2.5
    // becomes "2.50". The precision may come from a drawing unchecked, so it is clamped; -1 counts
    // as 0 and 20 as 12.
    if (double number = 0; value.getDouble(number))
        return prefix + xoFormat(xoFormat(L"%%.%df", std::clamp(precision, 0, kMostDecimals)), number) + suffix;
    return prefix + Zel::propertyValueText(value) + suffix;
}

ErrorStatus ZelScheduleDataFormatValues::fileOut(XoDbDwgFiler& filer) const {
    for (const auto text : kTexts)
        filer.writeString(this->*text);
    for (const auto number : kNumbers)
        filer.writeInt32(this->*number);
    for (const auto flag : kFlags)
        filer.writeBool(this->*flag);
    return filer.status();
}

ErrorStatus ZelScheduleDataFormatValues::fileIn(XoDbDwgFiler& filer) {
    for (const auto text : kTexts)
        filer.readString(this->*text);
    for (const auto number : kNumbers)
        filer.readInt32(this->*number);
    for (const auto flag : kFlags)
        filer.readBool(this->*flag);
    return filer.status();
}

ZelDbScheduleDataFormatDictionary::ZelDbScheduleDataFormatDictionary(XoDbDatabase* db)
    : ZelDbDefDictionary(ZelDbScheduleDataFormat::kDictionary, ZelDbScheduleDataFormat::desc(), db) {}

ErrorStatus ZelDbScheduleDataFormat::fileOut(XoDbDwgFiler* filer) const {
    ZelDbStyle::fileOut(filer);
    // The version sits between the data of the base class and the values, and fileIn must read the
    // three in this order.
    ZelClassVersion::write(filer, kFormatVersion);
    return m_values.fileOut(*filer);
}

ErrorStatus ZelDbScheduleDataFormat::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ZelDbStyle::fileIn(filer);
    const ErrorStatus status = ZelClassVersion::read(filer, version, kFormatVersion);
    // If the version is not accepted, the values are not read and keep their present contents.
    return status == ErrorStatus::Ok ? m_values.fileIn(*filer) : status;
}
