/*
 * Converts property values between variants, texts and the drawing file. Most conversions branch
 * on the variant type that variantTypeOf gives, so several property types share one path. Texts
 * become values in two ways: convertedValue accepts plain digits only, while parsePropertyValue
 * hands them to the host's input functions. convertedValue asks valueOfType first and converts
 * only what does not fit already. writePropertyValue and readPropertyValue must agree on one
 * layout, a type number followed by the data.
 */
#include "base/properties/PropertyValues.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "host/db/filing/DwgFiler.h"
#include "host/ed/input/InputText.h"
#include "host/ed/input/UnitText.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

namespace {

constexpr int kLetters = 26;
constexpr size_t kMostLetters = 12;  // more would not fit into 64 bits
constexpr const wchar_t *kTrue = L"True", *kFalse = L"False";

// Indexed by the number of the ZelPropertyType, so the order must match the enum. propertyTypeName
// does not check the index; a number from outside has to pass isPropertyType first.
constexpr const wchar_t* kTypeNames[] = {L"Integer",       L"Real",           L"Text", L"TrueFalse",
                                         L"AutoIncrement", L"AlphaIncrement", L"List"};

ZelVariant::Type variantTypeOf(ZelPropertyType type) {
    switch (type) {
        case ZelPropertyType::Integer:
        case ZelPropertyType::AutoIncrement:
            return ZelVariant::kInt32;
        case ZelPropertyType::Real:
            return ZelVariant::kReal;
        case ZelPropertyType::TrueFalse:
            return ZelVariant::kBool;
        default:
            return ZelVariant::kText;
    }
}

// Returns the shortest text from which the same number can be read, without an exponent unless it is very long.
ZelRmCString exactText(double number) {
    constexpr double kMostPlain = 1e15, kLeastPlain = 1e-6;
    const double size = std::abs(number);
    // Zero needs its own test because it lies below kLeastPlain. Outside the plain range to_chars
    // picks the shorter notation, so 1e300 becomes 1e+300 instead of 301 digits that would overrun
    // the buffer.
    const bool isPlain = size == 0 || (size >= kLeastPlain && size < kMostPlain);
    char text[64];
    const auto end = isPlain ? std::to_chars(text, std::end(text), number, std::chars_format::fixed)
                             : std::to_chars(text, std::end(text), number);
    return xoFromUtf8({text, end.ptr});
}

std::optional<double> numberIn(const ZelRmCString& text) {
    std::string digits;
    for (const wchar_t character : xoTrimmed(text)) {
        // Besides exponents, plus signs and commas, this keeps out "inf" and "nan", which
        // from_chars would accept.
        if (!((character >= L'0' && character <= L'9') || character == L'.' || character == L'-'))
            return std::nullopt;
        digits.push_back(static_cast<char>(character));
    }
    double number = 0;
    const char* const end = digits.data() + digits.size();
    const auto read = std::from_chars(digits.data(), end, number, std::chars_format::fixed);
    // from_chars stops after the 1 in "1-2" without an error, so the end has to be compared too.
    // An empty text or a number too large for a double fails through ec.
    return read.ec == std::errc() && read.ptr == end ? std::optional(number) : std::nullopt;
}

std::optional<ZelVariant> wholeNumber(double number) {
    using Limits = std::numeric_limits<int32_t>;
    // The range must be tested before the cast, which is undefined for a double outside int32. 2.0
    // gives 2 and 2.5 gives nothing; NaN fails the first comparison, infinity the range.
    const bool isWhole = number == std::trunc(number) && number >= Limits::min() && number <= Limits::max();
    return isWhole ? std::optional(ZelVariant(static_cast<int32_t>(number))) : std::nullopt;
}

std::optional<ZelVariant> convertedText(const ZelRmCString& text, ZelVariant::Type type) {
    if (xoTrimmed(text).empty())
        return ZelVariant();
    if (type == ZelVariant::kBool)
        return text.equalsNoCase(kTrue)    ? std::optional(ZelVariant(true))
               : text.equalsNoCase(kFalse) ? std::optional(ZelVariant(false))
                                           : std::nullopt;
    const std::optional<double> number = numberIn(text);
    if (!number)
        return std::nullopt;
    return type == ZelVariant::kInt32 ? wholeNumber(*number) : ZelVariant(*number);
}

template <class Stored, class Value = Stored>
ErrorStatus readAs(XoDbDwgFiler& filer, ErrorStatus (XoDbDwgFiler::*read)(Stored&), ZelVariant& value) {
    // Initialised so that a read that stores nothing yields zero, false or an empty text. The
    // value is overwritten even if the read fails, so callers must look at the status.
    Stored stored{};
    const ErrorStatus status = (filer.*read)(stored);
    value = Value(stored);
    return status;
}

}  // namespace

const wchar_t* Zel::propertyTypeName(ZelPropertyType type) {
    return kTypeNames[static_cast<size_t>(type)];
}

std::optional<ZelPropertyType> Zel::propertyTypeNamed(const ZelRmCString& name) {
    for (size_t type = 0; type < std::size(kTypeNames); ++type)
        if (name.equalsNoCase(kTypeNames[type]))
            return static_cast<ZelPropertyType>(type);
    return std::nullopt;
}

ZelRmCString Zel::lettersOfNumber(int64_t number) {
    ZelRmCString letters;
    // No letter stands for zero, hence the - 1 before both remainder and division. For 28, 27 % 26
    // = 1 gives B and 27 / 26 = 1 leaves an A to put in front: "AB".
    for (; number > 0; number = (number - 1) / kLetters)
        letters.insert(letters.begin(), static_cast<wchar_t>(L'A' + (number - 1) % kLetters));
    return letters;
}

// Reverses lettersOfNumber in either case: "AB" is 1 * 26 + 2 = 28. Twelve letters stay below
// 1e17, so the sum cannot overflow.
int64_t Zel::numberOfLetters(const ZelRmCString& letters) {
    if (letters.size() > kMostLetters)
        return 0;
    int64_t number = 0;
    for (const wchar_t letter : xoUpper(letters)) {
        if (letter < L'A' || letter > L'Z')
            return 0;
        number = number * kLetters + (letter - L'A' + 1);
    }
    return number;
}

int64_t Zel::numberOfIncrement(const ZelVariant& value, ZelPropertyType type) {
    int32_t number = 1;
    // Texts that are no letters count as 0 and are raised to 1 here. An integer below 1 is
    // returned as it is.
    if (type == ZelPropertyType::AlphaIncrement)
        return std::max<int64_t>(numberOfLetters(propertyValueText(value)), 1);
    value.getInt32(number);
    return number;
}

std::optional<ZelVariant> Zel::valueOfType(const ZelVariant& value, ZelPropertyType type) {
    // Only the variant type is compared. A text therefore passes as a List without a look at the
    // list's items, and as an AlphaIncrement whatever characters it has.
    if (value.isEmpty() || value.type() == variantTypeOf(type))
        return value;
    int32_t number = 0;
    if (!value.getInt32(number))
        return std::nullopt;
    if (type == ZelPropertyType::Real)
        return ZelVariant(static_cast<double>(number));
    if (type == ZelPropertyType::AlphaIncrement && number > 0)
        return ZelVariant(lettersOfNumber(number));
    return std::nullopt;
}

std::optional<ZelVariant> Zel::convertedValue(const ZelVariant& value, ZelPropertyType type) {
    if (const std::optional<ZelVariant> same = valueOfType(value, type))
        return same;
    const ZelVariant::Type wanted = variantTypeOf(type);
    double number = 0;
    const bool isReal = value.getDouble(number);
    // propertyValueText rounds reals to 12 significant digits and would turn 0.1234567890123 into
    // 0.123456789012; exactText keeps them all.
    if (wanted == ZelVariant::kText)
        return ZelVariant(isReal ? exactText(number) : propertyValueText(value));
    if (ZelRmCString text; value.getText(text))
        return convertedText(text, wanted);
    return isReal && wanted == ZelVariant::kInt32 ? wholeNumber(number) : std::nullopt;
}

std::optional<ZelVariant> Zel::parsePropertyValue(const ZelRmCString& text, ZelPropertyType type) {
    int32_t integer = 0;
    double number = 0;
    switch (variantTypeOf(type)) {
        case ZelVariant::kInt32:
            return xodbIntToF(text, integer) ? std::optional(ZelVariant(integer)) : std::nullopt;
        case ZelVariant::kReal:
            return xodbDisToF(text, -1, number) ? std::optional(ZelVariant(number)) : std::nullopt;
        case ZelVariant::kBool: {
            const int choice = XoEdKeywords(L"True False").match(text);  // as in the prompt for such a value
            return choice > 0 ? std::optional(ZelVariant(choice == 1)) : std::nullopt;
        }
        default:
            return ZelVariant(text);
    }
}

ZelRmCString Zel::propertyValueText(const ZelVariant& value) {
    if (int32_t number = 0; value.getInt32(number))
        return std::to_wstring(number);
    if (double number = 0; value.getDouble(number))
        return xoFormat(L"%.12g", number);
    if (bool flag = false; value.getBool(flag))
        return flag ? kTrue : kFalse;
    ZelRmCString text;
    value.getText(text);
    return text;
}

ErrorStatus Zel::writePropertyValue(XoDbDwgFiler& filer, const ZelVariant& value) {
    // The number of the variant type is stored in drawings, so renumbering ZelVariant::Type would
    // make existing values unreadable. An empty value consists of this number alone.
    filer.writeInt16(static_cast<int16_t>(value.type()));
    if (int32_t number = 0; value.getInt32(number))
        return filer.writeInt32(number);
    if (double number = 0; value.getDouble(number))
        return filer.writeDouble(number);
    if (bool flag = false; value.getBool(flag))
        return filer.writeBool(flag);
    if (ZelRmCString text; value.getText(text))
        return filer.writeString(text);
    return filer.status();
}

ErrorStatus Zel::readPropertyValue(XoDbDwgFiler& filer, ZelVariant& value) {
    int16_t type = ZelVariant::kEmpty;
    filer.readInt16(type);
    switch (type) {
        case ZelVariant::kEmpty:
            value.clear();
            return filer.status();
        case ZelVariant::kInt32:
            return readAs(filer, &XoDbDwgFiler::readInt32, value);
        case ZelVariant::kReal:
            return readAs(filer, &XoDbDwgFiler::readDouble, value);
        case ZelVariant::kBool:
            return readAs(filer, &XoDbDwgFiler::readBool, value);
        case ZelVariant::kText:
            return readAs<std::wstring, ZelRmCString>(filer, &XoDbDwgFiler::readString, value);
        default:
            // The size of the data after an unknown type is unknown too, so nothing more can be
            // read. The filer is marked as well as the result, and the value stays as it was.
            filer.setStatus(ErrorStatus::DamagedDrawing);
            return ErrorStatus::DamagedDrawing;
    }
}
