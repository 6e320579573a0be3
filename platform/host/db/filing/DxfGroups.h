// Splits the text of a ".dxf" file into groups, and encodes and decodes its strings.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// All pairs from one code 0 to the next, such as an entity. The views refer to the text of the file.
struct XoDbDxfGroup {
    std::string_view name;
    std::string_view comment{};  // the comment directly before the group
    std::vector<std::pair<int, std::string_view>> pairs{};

    bool has(int code) const { return raw(code).data() != nullptr; }
    std::string_view raw(int code) const;  // the first value with this code
    double real(int code, double otherwise = 0) const { return number(raw(code), otherwise); }
    int integer(int code, int otherwise = 0) const;
    XoGePoint3d point(int code) const;
    XoGeVector3d normal() const;
    XoGePoint3d flatPoint(int code) const;  // converts a point of a flat entity to world coordinates

    static double number(std::string_view text, double otherwise = 0);
};

class XoDbDxfGroups {
public:
    // Returns false if the text is not made of group codes, or stops before its end mark.
    bool parse(std::string_view text);

    const std::vector<XoDbDxfGroup>& all() const { return m_groups; }
    std::string_view headerValue(std::string_view variable) const;  // empty if the header lacks it
    // Decodes a value. If it is not UTF-8, uses the code page of the file.
    std::wstring decode(std::string_view value) const;

private:
    std::vector<XoDbDxfGroup> m_groups;
    std::string m_codePage;
};

// Returns the text as one line of ASCII: a control character becomes "^" and a letter, anything else "\U+XXXX".
std::string xodbEncodeDxfText(std::wstring_view text);
