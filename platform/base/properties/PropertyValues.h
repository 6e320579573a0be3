// The types of property values, and the conversions between values and texts.
#pragma once

#include <optional>

#include "base/data/Variant.h"
#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;

enum class ZelPropertyType : int32_t {
    Integer = 0,
    Real = 1,
    Text = 2,
    TrueFalse = 3,
    AutoIncrement = 4,   // an integer; each new set gets the next one
    AlphaIncrement = 5,  // a text; each new set gets the next of A, B, ... Z, AA
    List = 6,            // a text; one item of a list definition
};

namespace Zel {

constexpr bool isIncrement(ZelPropertyType type) {
    return type == ZelPropertyType::AutoIncrement || type == ZelPropertyType::AlphaIncrement;
}

constexpr bool isPropertyType(int32_t number) {
    return number >= 0 && number <= static_cast<int32_t>(ZelPropertyType::List);
}

// "Integer", "TrueFalse" and so on. Names are compared without case.
const wchar_t* propertyTypeName(ZelPropertyType type);
std::optional<ZelPropertyType> propertyTypeNamed(const ZelRmCString& name);

// 1 is "A", 26 is "Z", 27 is "AA". Numbers below 1 give an empty text, and texts that are no such letters give 0.
ZelRmCString lettersOfNumber(int64_t number);
int64_t numberOfLetters(const ZelRmCString& letters);
int64_t numberOfIncrement(const ZelVariant& value, ZelPropertyType type);  // 1 if the value has none

// Returns the value as a property of that type stores it, or nothing if it does not fit. An empty value fits every
// type, and an integer also fits reals and alpha increments.
std::optional<ZelVariant> valueOfType(const ZelVariant& value, ZelPropertyType type);
// Returns the value in the words of another type, such as 90 for the text "90", or nothing if that type cannot hold it.
// A text is only taken for a number if it is written with digits alone, and an empty text becomes an empty value.
std::optional<ZelVariant> convertedValue(const ZelVariant& value, ZelPropertyType type);
// Returns nothing for a text that is no value of that type.
std::optional<ZelVariant> parsePropertyValue(const ZelRmCString& text, ZelPropertyType type);
ZelRmCString propertyValueText(const ZelVariant& value);  // without a format; empty for an empty value

Volo::ErrorStatus writePropertyValue(XoDbDwgFiler& filer, const ZelVariant& value);
Volo::ErrorStatus readPropertyValue(XoDbDwgFiler& filer, ZelVariant& value);

}  // namespace Zel
