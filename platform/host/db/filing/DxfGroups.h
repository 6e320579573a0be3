// Splits the text of a ".dxf" file into groups, and encodes and decodes its strings.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// Values that were read as numbers but are none, such as "1,5", "nan" or an empty text.
struct XoDbDxfBadNumbers {
    std::vector<std::string_view> values{};  // A value can be listed several times.
    bool hasCoordinate = false;              // also set if a required coordinate is missing
};

// All pairs from one code 0 to the next, such as an entity. The views refer to the text of the file.
struct XoDbDxfGroup {
    std::string_view name;
    std::string_view comment{};  // the comment directly before the group
    std::vector<std::pair<int, std::string_view>> pairs{};
    XoDbDxfBadNumbers* badNumbers = nullptr;

    bool has(int code) const { return raw(code).data() != nullptr; }
    std::string_view raw(int code) const;  // the first value with this code, but none of an embedded object
    // These return `otherwise` if the value is missing or no number. A bad number is added to `badNumbers`.
    double number(std::string_view value, double otherwise = 0) const;
    double real(int code, double otherwise = 0) const { return number(raw(code), otherwise); }
    double coordinate(std::string_view value, double otherwise = 0) const;
    int integer(int code, int otherwise = 0) const;
    // A coordinate or an angle that every program writes. Returns 0 if it is missing, which counts as a bad coordinate.
    double required(int code) const;
    XoGePoint3d point(int code) const;  // x and y are required, z is 0 if it is missing
    XoGeVector3d normal() const;
    XoGePoint3d flatPoint(int code) const;  // converts a point of a flat entity to world coordinates
};

class XoDbDxfGroups {
public:
    XoDbDxfGroups() = default;
    XoDbDxfGroups(const XoDbDxfGroups&) = delete;
    XoDbDxfGroups& operator=(const XoDbDxfGroups&) = delete;

    // Returns false if the text is not made of group codes, or stops before its end mark.
    bool parse(std::string_view text);

    const std::vector<XoDbDxfGroup>& all() const { return m_groups; }
    // Returns a value of the first header variable whose name ends with `variable`; a point has three. Returns an empty
    // view if the header lacks it.
    std::string_view headerValue(std::string_view variable, size_t index = 0) const;
    // Decodes a value. Where a file in UTF-8 has something else, that is in the code page which the file names.
    std::wstring decode(std::string_view value) const;

private:
    bool isWrittenInUtf8() const;
    bool looksLikeUtf8() const;

    std::vector<XoDbDxfGroup> m_groups;
    XoDbDxfBadNumbers m_badNumbers;  // of all groups
    std::string m_codePage;
    bool m_isUtf8 = false;
};

// Returns the text as one line in a code page such as "CP1252". A control character becomes "^" and a letter, and
// what the page lacks becomes "\U+XXXX".
std::string xodbEncodeDxfText(std::wstring_view text, const std::string& codePage);
