#include "host/ed/input/UnitText.h"

#include <charconv>
#include <numbers>
#include <optional>

#include "host/db/Database.h"
#include "system/text/Format.h"
#include "system/text/Text.h"

namespace {

constexpr double kDegree = std::numbers::pi / 180;
constexpr int kMaxPrecision = 8;
constexpr double kLargestDistance = 1e50;

struct Setting {
    int units, precision;
};
Setting withCurrent(Setting asked, Setting current) {
    return {asked.units < 0 ? current.units : asked.units,
            std::clamp(asked.precision < 0 ? current.precision : asked.precision, 0, kMaxPrecision)};
}
Setting ofDrawing(XoDbSetting units, XoDbSetting precision, Setting withoutDrawing) {
    const XoDbDatabase* const database = xodbWorkingDatabase();
    if (!database)
        return withoutDrawing;
    return {database->header().integer(units), database->header().integer(precision)};
}
Setting currentDistances() {
    return ofDrawing(XoDbSetting::DistanceFormat, XoDbSetting::DistancePrecision, {2, 4});
}
Setting currentAngles() {
    return ofDrawing(XoDbSetting::AngleFormat, XoDbSetting::AnglePrecision, {0, 0});
}

std::wstring fixed(double value, int precision) {
    std::wstring text = xoFormat(xoFormat(L"%%.%df", precision), value);
    const bool isZero = text.find_first_of(L"123456789") == std::wstring::npos;
    return isZero && text.starts_with(L'-') ? text.substr(1) : text;
}

std::wstring decimal(double value, int precision) {
    enum { kLeadingZero = 4, kTrailingZeros = 8 };
    const XoDbDatabase* const database = xodbWorkingDatabase();
    const int suppressed = database ? database->header().integer(XoDbSetting::ZeroSuppression) : 0;
    std::wstring text = fixed(value, precision);
    if (text.find(L'.') == std::wstring::npos)
        return text;
    if (suppressed & kTrailingZeros) {
        text.resize(text.find_last_not_of(L'0') + 1);
        if (text.back() == L'.')
            text.pop_back();
    }
    const size_t firstDigit = text.starts_with(L'-');
    if ((suppressed & kLeadingZero) && text.compare(firstDigit, 2, L"0.") == 0)
        text.erase(firstDigit, 1);
    return text;
}

// Returns a text such as "3", "1/2" or "3 1/2".
std::wstring fraction(int64_t parts, int64_t denominator) {
    const int64_t whole = parts / denominator, rest = parts % denominator, common = std::gcd(rest, denominator);
    const std::wstring quotient = rest ? xoFormat(L"%d/%d", rest / common, denominator / common) : L"";
    if (!rest || whole)
        return std::to_wstring(whole) + (rest ? L" " : L"") + quotient;
    return quotient;
}

std::wstring inFractions(double value, int precision, bool withFeet) {
    const int64_t denominator = int64_t{1} << precision;
    if (std::abs(value) > 1e12)
        return fixed(value, precision);  // The number of parts would overflow.
    const int64_t parts = std::llround(std::abs(value) * static_cast<double>(denominator));
    const int64_t foot = 12 * denominator;
    std::wstring text = value < 0 && parts ? L"-" : L"";
    if (!withFeet)
        return text + fraction(parts, denominator);
    if (parts >= foot)
        text += std::to_wstring(parts / foot) + L"'-";
    return text + fraction(parts % foot, denominator) + L"\"";
}

std::wstring inFeetAndInches(double value, int precision) {
    const double step = std::pow(10.0, -precision), rounded = std::round(std::abs(value) / step) * step;
    const double feet = std::floor(rounded / 12 + step / 100);
    std::wstring text = value < 0 && rounded > 0 ? L"-" : L"";
    if (feet >= 1)
        text += fixed(feet, 0) + L"'-";
    return text + fixed(std::max(0.0, rounded - 12 * feet), precision) + L"\"";
}

// With precision 0, the text has only degrees; with 1 and 2 also minutes, with 3 and 4 also seconds. Above that, the
// seconds have decimals.
std::wstring inMinutesAndSeconds(double degrees, int precision) {
    const int digits = std::max(0, precision - 4);
    const double unit = precision == 0 ? 3600 : precision <= 2 ? 60 : std::pow(10.0, -digits);  // in seconds
    const double seconds = std::round(degrees * 3600 / unit) * unit;
    const double wholeDegrees = std::floor(seconds / 3600 + 1e-12), rest = std::max(0.0, seconds - wholeDegrees * 3600);
    const double minutes = std::floor(rest / 60 + 1e-9);
    std::wstring text = fixed(wholeDegrees, 0) + L"d";
    if (precision >= 1)
        text += fixed(minutes, 0) + L"'";
    if (precision >= 3)
        text += fixed(std::max(0.0, rest - minutes * 60), digits) + L"\"";
    return text;
}

std::wstring inBearing(double degrees, int precision) {
    static constexpr const wchar_t* kMain[] = {L"E", L"N", L"W", L"S"};
    const double quarter = std::round(degrees / 90);
    if (std::abs(degrees - quarter * 90) < 1e-9)
        return kMain[static_cast<int>(quarter) % 4];
    const bool north = degrees < 180, east = degrees < 90 || degrees > 270;
    const double fromMeridian = std::abs(degrees - (north ? 90 : 270));
    return (north ? L"N " : L"S ") + inMinutesAndSeconds(fromMeridian, precision) + (east ? L" E" : L" W");
}

// Parses a text from left to right. A function that does not find what it looks for leaves the position unchanged.
class Reader {
    static constexpr wchar_t kDegreeSign = L'\u00B0';
    static constexpr char kInvalid = '\1';  // It occurs in no notation.

public:
    explicit Reader(std::wstring_view text) {
        for (const wchar_t c : xoTrimmed(text))
            m_text += c == kDegreeSign ? 'd' : c < 128 ? static_cast<char>(c) : kInvalid;
    }

    bool atEnd() const { return m_at == m_text.size(); }
    bool take(char wanted) {
        if (atEnd() || std::tolower(m_text[m_at]) != wanted)
            return false;
        ++m_at;
        return true;
    }
    void skipBlanks() {
        while (take(' ')) {
        }
    }
    // Unsigned: "12", "12.5", ".5", "1e3".
    std::optional<double> number() {
        if (atEnd() || !(std::isdigit(static_cast<unsigned char>(m_text[m_at])) || m_text[m_at] == '.'))
            return {};
        double value = 0;
        const char* const begin = m_text.data() + m_at;
        const auto [end, error] = std::from_chars(begin, m_text.data() + m_text.size(), value);
        if (error != std::errc())
            return {};
        m_at += static_cast<size_t>(end - begin);
        return value;
    }
    // A number, "3/4", "1-3/4" or "1 3/4".
    std::optional<double> mixedNumber() {
        const auto first = number();
        if (!first)
            return {};
        if (take('/'))
            return quotient(*first);
        const size_t before = m_at;
        if (take('-') || take(' ')) {
            skipBlanks();
            if (const auto numerator = number(); numerator && take('/')) {
                const auto rest = quotient(*numerator);
                return rest ? std::optional(*first + *rest) : std::nullopt;
            }
            m_at = before;
        }
        return first;
    }

private:
    std::optional<double> quotient(double numerator) {
        const auto denominator = number();
        return denominator && *denominator != 0 ? std::optional(numerator / *denominator) : std::nullopt;
    }

    std::string m_text;
    size_t m_at = 0;
};

std::optional<double> readDistance(Reader& reader) {
    const bool isNegative = reader.take('-');
    if (!isNegative)
        reader.take('+');
    auto value = reader.mixedNumber();
    if (!value)
        return {};
    if (reader.take('\'')) {
        *value *= 12;
        if (!reader.take('-'))
            reader.skipBlanks();
        if (const auto inches = reader.mixedNumber()) {
            *value += *inches;
            reader.take('"');
        }
    } else {
        reader.take('"');
    }
    return isNegative ? -*value : *value;
}

// Reads degrees, with or without minutes and seconds, or a number with the letter of another unit. Returns degrees.
std::optional<double> readPlainAngle(Reader& reader) {
    const auto value = reader.number();
    if (!value)
        return {};
    if (reader.take('g'))
        return *value * 0.9;
    if (reader.take('r'))
        return *value / kDegree;
    double degrees = *value;
    if (reader.take('d')) {
        if (const auto minutes = reader.number()) {
            if (!reader.take('\''))
                return {};
            degrees += *minutes / 60;
            if (const auto seconds = reader.number()) {
                if (!reader.take('"'))
                    return {};
                degrees += *seconds / 3600;
            }
        }
    }
    return degrees;
}

std::optional<double> readAngle(Reader& reader) {
    const bool north = reader.take('n');
    if (north || reader.take('s')) {
        const double meridian = north ? 90 : 270;
        reader.skipBlanks();
        if (reader.atEnd())
            return meridian;
        const auto offset = readPlainAngle(reader);
        reader.skipBlanks();
        const bool east = reader.take('e');
        if (!offset || !(east || reader.take('w')))
            return {};
        return east == north ? meridian - *offset : meridian + *offset;
    }
    if (reader.take('e'))
        return 0;
    if (reader.take('w'))
        return 180;
    const bool isNegative = reader.take('-');
    if (!isNegative)
        reader.take('+');
    const auto degrees = readPlainAngle(reader);
    return degrees && isNegative ? -*degrees : degrees;
}

}  // namespace

std::wstring xodbRToS(double value, int units, int precision) {
    const Setting setting = withCurrent({units, precision}, currentDistances());
    switch (static_cast<XoDbDistanceUnits>(setting.units)) {
        case XoDbDistanceUnits::Scientific: {
            std::wstring text = xoFormat(xoFormat(L"%%.%de", setting.precision), value);
            return xoUpper(text);
        }
        case XoDbDistanceUnits::Engineering:
            return inFeetAndInches(value, setting.precision);
        case XoDbDistanceUnits::Architectural:
            return inFractions(value, setting.precision, true);
        case XoDbDistanceUnits::Fractional:
            return inFractions(value, setting.precision, false);
        default:
            return decimal(value, setting.precision);
    }
}

std::wstring xodbAngToS(double radians, int units, int precision) {
    const Setting setting = withCurrent({units, precision}, currentAngles());
    double degrees = std::fmod(radians / kDegree, 360);
    if (degrees < 0)
        degrees += 360;
    const auto inTurn = [&](double value, double turn) {  // Without decimals, 359.99 is "0", not "360".
        const std::wstring text = fixed(value, setting.precision);
        return text == fixed(turn, setting.precision) ? fixed(0, setting.precision) : text;
    };
    switch (static_cast<XoDbAngleUnits>(setting.units)) {
        case XoDbAngleUnits::DegreesMinutesSeconds:
            return inMinutesAndSeconds(degrees, setting.precision);
        case XoDbAngleUnits::Grads:
            return inTurn(degrees / 0.9, 400) + L"g";
        case XoDbAngleUnits::Radians:
            return fixed(degrees * kDegree, setting.precision) + L"r";
        case XoDbAngleUnits::Surveyor:
            return inBearing(degrees, setting.precision);
        default:
            return inTurn(degrees, 360);
    }
}

std::wstring xodbSweepToS(double radians, int units, int precision) {
    constexpr double kTurn = 360 * kDegree, kRounding = 1e-9;
    return std::abs(radians - kTurn) < kRounding ? L"360" : xodbAngToS(radians, units, precision);
}

bool xodbDisToF(std::wstring_view text, int /*units*/, double& out) {
    Reader reader(text);
    const auto value = readDistance(reader);
    if (!value || !reader.atEnd() || !(std::abs(*value) <= kLargestDistance))
        return false;
    out = *value;
    return true;
}

bool xodbIntToF(std::wstring_view text, int32_t& out) {
    double value = 0;
    if (!xodbDisToF(text, -1, value) || value != std::round(value) || std::abs(value) > INT32_MAX)
        return false;
    out = static_cast<int32_t>(value);
    return true;
}

bool xodbAngToF(std::wstring_view text, int /*units*/, double& radians) {
    Reader reader(text);
    const auto degrees = readAngle(reader);
    if (!degrees || !reader.atEnd() || !std::isfinite(*degrees))
        return false;
    radians = *degrees * kDegree;
    return true;
}
