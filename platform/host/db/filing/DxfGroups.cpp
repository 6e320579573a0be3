/*
 * Turns the text of a file into groups of code and value, and converts single strings in both
 * directions. XoDbDxfGroups::parse() cuts the text into views without copying it, so the text must
 * outlive the groups, and then settles the encoding on which decode() depends. Numbers are
 * converted only when a caller asks for them. What fails then is noted in one XoDbDxfBadNumbers
 * that all groups share, where the caller finds it later. xodbEncodeDxfText() is the counterpart
 * of decode().
 */
#include "host/db/filing/DxfGroups.h"

#include <charconv>

#include "host/db/filing/DxfCodes.h"
#include "host/ge/Matrix3d.h"
#include "system/text/Escapes.h"
#include "system/text/Format.h"

namespace Code = XoDbDxfCode;

namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF", kBlanks = " \t\x1A";  // old files end with Ctrl-Z
constexpr wchar_t kControlOffset = L'@', kLastAscii = 127;
constexpr uint8_t kFirstOfThreeBytes = 0xE0;              // of the first bytes of a character in UTF-8
constexpr std::string_view kFirstVersionInUtf8 = "1021";  // two letters come before it

// Also takes the line break, either "\n" or "\r\n", off the text. A last line without a break is
// returned as it is and leaves the text empty.
std::string_view takeLine(std::string_view& text) {
    const size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    return line;
}

std::string_view trimmed(std::string_view text) {
    // For a text of blanks only, the search returns npos. The limit turns that into an empty view,
    // and npos + 1 in the next line is 0.
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

// The whole text must be a number: "1,5" stops at the comma and gives nothing. std::from_chars
// accepts no plus sign, so one is taken off first.
std::optional<double> finiteNumber(std::string_view text) {
    text = trimmed(text);
    if (text.starts_with('+'))
        text.remove_prefix(1);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // std::from_chars does not say whether a number is too large or too small. With strtod,
    // "1e-400" becomes 0 and is accepted, while "1e400" becomes infinite and is refused below.
    if (error == std::errc::result_out_of_range)
        value = std::strtod(std::string(text).c_str(), nullptr);  // Zero if the number is too small, else infinite.
    const bool isGood = error != std::errc::invalid_argument && end == text.data() + text.size();
    return isGood && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

// The header names a code page as "ANSI_1252" or "DOS850".
std::string codePageName(std::string_view headerValue) {
    // Takes the digits at the end: "ANSI_1252" gives "CP1252". An empty value or one without
    // digits at its end gives "CP1252" as well.
    const size_t digits = headerValue.find_last_not_of("0123456789") + 1;
    return "CP" + std::string(digits < headerValue.size() ? headerValue.substr(digits) : "1252");
}

std::wstring withoutCarets(const std::wstring& line) {
    std::wstring text;
    for (size_t i = 0; i < line.size(); ++i) {
        const wchar_t next = line[i + 1];  // the terminator after the last character
        // "^I" is a tab, since 73 - 64 = 9, and "^ " is the caret itself. "^@" stays as it is, so
        // no null character gets into the text.
        const bool isEscape = line[i] == L'^' && (next == L' ' || (next > kControlOffset && next <= L'_'));
        text += isEscape && next != L' ' ? static_cast<wchar_t>(next - kControlOffset) : line[i];
        i += isEscape;
    }
    return text;
}

// Joins surrogate pairs: characters above U+FFFF are written as two codes.
std::wstring withPairsJoined(const std::wstring& text) {
    // In UTF-16 the two halves stand side by side, so D83D and DE00 come back as the one character
    // U+1F600.
    std::u16string units;
    for (const wchar_t& character : text)
        units += character <= 0xFFFF ? std::u16string(1, static_cast<char16_t>(character)) : xoToUtf16({&character, 1});
    return xoFromUtf16(units);
}

}  // namespace

// A missing code gives a view whose data() is null, while an empty value has data. has() and
// number() depend on that difference. The code is compared before the loop stops, so
// EmbeddedObject itself can be found.
std::string_view XoDbDxfGroup::raw(int code) const {
    for (const auto& [own, value] : pairs) {
        if (own == code)
            return value;
        if (own == Code::EmbeddedObject)
            break;
    }
    return {};
}

// Goes through a double, so "3.0" is 3 and fractions are cut off. The limits keep the cast within
// the range of an int.
int XoDbDxfGroup::integer(int code, int otherwise) const {
    return static_cast<int>(std::clamp(real(code, otherwise), -1e9, 1e9));
}

double XoDbDxfGroup::required(int code) const {
    // A missing value adds nothing to the list of bad numbers, since there is no text to show, so
    // the mark must be set here.
    if (badNumbers && !has(code))
        badNumbers->hasCoordinate = true;
    return coordinate(raw(code));
}

XoGePoint3d XoDbDxfGroup::point(int code) const {
    return {required(code), required(code + 10), coordinate(raw(code + 20))};
}

XoGeVector3d XoDbDxfGroup::normal() const {
    // A group without these codes gives (0, 0, 1), since only z has 1 as its substitute. A vector
    // of no length cannot be normalised and is replaced by the z axis.
    const XoGeVector3d normal(coordinate(raw(Code::Normal)), coordinate(raw(Code::Normal + 10)),
                              coordinate(raw(Code::Normal + 20), 1));
    return normal.isZeroLength() ? XoGeVector3d::kZAxis : normal.normal();
}

XoGePoint3d XoDbDxfGroup::flatPoint(int code) const {
    return XoGeMatrix3d::planeToWorld(normal()) * point(code);
}

double XoDbDxfGroup::number(std::string_view value, double otherwise) const {
    if (!value.data())
        return otherwise;
    const std::optional<double> found = finiteNumber(value);
    if (!found && badNumbers)
        badNumbers->values.push_back(value);
    return found.value_or(otherwise);
}

double XoDbDxfGroup::coordinate(std::string_view value, double otherwise) const {
    // number() does not tell its caller that it failed, so a longer list is the sign of a bad
    // value.
    const size_t before = badNumbers ? badNumbers->values.size() : 0;
    const double found = number(value, otherwise);
    if (badNumbers && badNumbers->values.size() > before)
        badNumbers->hasCoordinate = true;
    return found;
}

// Each pair takes two lines, the code and then the value. Pairs before the first group are
// dropped. A text that ends without "EOF", or has it before any other group, is refused.
bool XoDbDxfGroups::parse(std::string_view text) {
    if (text.starts_with(kByteOrderMark))
        text.remove_prefix(kByteOrderMark.size());
    std::string_view comment;
    while (!text.empty()) {
        const std::string_view codeText = trimmed(takeLine(text));
        int code = 0;
        if (std::from_chars(codeText.data(), codeText.data() + codeText.size(), code).ec != std::errc())
            return false;
        const std::string_view value = takeLine(text);
        if (code == Code::Start && trimmed(value) == "EOF") {
            if (m_groups.empty())
                return false;
            // The code page must be known first, since looksLikeUtf8() reads it.
            m_codePage = codePageName(headerValue("$DWGCODEPAGE"));
            m_isUtf8 = isWrittenInUtf8();
            return true;
        }
        // The group takes the comment and clears it, so it does not reach later groups. It also
        // keeps the address of m_badNumbers, which a copied XoDbDxfGroups would still share with
        // the first one.
        if (code == Code::Start)
            m_groups.push_back(
                {.name = trimmed(value), .comment = std::exchange(comment, {}), .badNumbers = &m_badNumbers});
        else if (code == Code::Comment)
            comment = value;
        else if (!m_groups.empty())
            m_groups.back().pairs.emplace_back(code, value);
    }
    return false;
}

std::string_view XoDbDxfGroups::headerValue(std::string_view variable, size_t index) const {
    for (const XoDbDxfGroup& group : m_groups) {
        if (group.name != "SECTION" || group.raw(Code::Name) != "HEADER")
            continue;
        const auto& pairs = group.pairs;
        const auto isName = [](const auto& pair) { return pair.first == Code::HeaderVariable; };
        const auto name = std::ranges::find_if(
            pairs, [&](const auto& pair) { return isName(pair) && trimmed(pair.second).ends_with(variable); });
        if (name == pairs.end())
            continue;
        // The values of a variable reach up to the next variable name. For "$INSBASE", index 2 is
        // z, and an index past the last value finds nothing.
        const auto values = name + 1, end = std::find_if(values, pairs.end(), isName);
        if (index < static_cast<size_t>(end - values))
            return trimmed(values[static_cast<ptrdiff_t>(index)].second);
    }
    return {};
}

// Newer programs write UTF-8 whatever code page they name, and so do many scripts. DxfWriter.cpp writes what it names.
bool XoDbDxfGroups::isWrittenInUtf8() const {
    if (m_groups.front().comment.starts_with("VERSION ") && !headerValue("$DWGCODEPAGE").empty())
        return false;
    const std::string_view version = headerValue("VER");
    // The versions are compared as text without their two letters: "1021" passes, while for "1015"
    // or a missing version the bytes decide. The limit keeps substr() from throwing on a shorter
    // value.
    return version.substr(std::min<size_t>(2, version.size())) >= kFirstVersionInUtf8 || looksLikeUtf8();
}

bool XoDbDxfGroups::looksLikeUtf8() const {
    // A character of an Asian code page can look like one of two bytes in UTF-8, but hardly ever like a longer one.
    bool isCertain = !m_codePage.starts_with("CP9");
    for (const XoDbDxfGroup& group : m_groups)
        for (const auto& [code, value] : group.pairs) {
            const auto has = [&value](uint8_t least) {
                return std::ranges::any_of(value, [&](char byte) { return static_cast<uint8_t>(byte) >= least; });
            };
            // Bytes that are not UTF-8 do not survive the conversion there and back. One such
            // value is enough to decide against UTF-8.
            if (has(kLastAscii + 1) && xoToUtf8(xoFromUtf8(value)) != value)
                return false;
            isCertain |= has(kFirstOfThreeBytes);
        }
    return isCertain;
}

std::wstring XoDbDxfGroups::decode(std::string_view value) const {
    std::wstring line = xoFromUtf8(value);
    // Decided for each value, so one with bytes from the code page does not spoil the rest of a
    // file in UTF-8.
    if (!m_isUtf8 || xoToUtf8(line) != value)
        line = xoFromCodePage(value, m_codePage);
    // Carets come first, so one that only arises from a backslash code is not taken for an escape.
    line = withoutCarets(line);
    return line.find(L'\\') == std::wstring::npos ? line : withPairsJoined(convertFromMIFCIF(line));
}

std::string xodbEncodeDxfText(std::wstring_view text, const std::string& codePage) {
    std::wstring line;
    for (size_t i = 0; i < text.size(); ++i) {
        const wchar_t character = text[i];
        // A text that happens to contain such a code must not be decoded later. Its backslash is
        // written as a code itself, so "\U+0041" becomes "\U+005CU+0041".
        if (text.substr(i).starts_with(L"\\U+") || text.substr(i).starts_with(L"\\M+"))
            line += L"\\U+005C";
        else if (character < L' ')
            line += {L'^', static_cast<wchar_t>(character + kControlOffset)};
        else
            line += character == L'^' ? L"^ " : std::wstring(1, character);
    }
    std::string bytes;
    for (const wchar_t& character : line) {
        // Each character is converted alone, so only those that the page lacks become codes. One
        // above U+FFFF then gives two codes, which withPairsJoined() puts together again.
        std::string own = character <= kLastAscii ? std::string(1, static_cast<char>(character))
                                                  : xoToCodePage({&character, 1}, codePage);
        if (own.empty())
            for (const char16_t unit : xoToUtf16({&character, 1}))
                own += xoToUtf8(xoFormat(L"\\U+%04X", static_cast<uint32_t>(unit)));
        bytes += own;
    }
    return bytes;
}
