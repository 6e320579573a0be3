// Parses typed keywords and points. UnitText.h parses numbers and angles.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// The keywords of one prompt. They are written as local names, optionally followed by " _ " and the global names in the
// same order, all separated by blanks. "Width,W" is a name with its abbreviation.
class XoEdKeywords {
public:
    XoEdKeywords() = default;
    explicit XoEdKeywords(const wchar_t* keywordString);  // Null, "", " _" and " _ " mean no keywords.

    int count() const { return static_cast<int>(m_keywords.size()); }
    bool isEmpty() const { return m_keywords.empty(); }
    // Returns the number of the keyword that the text names, counted from 1, or 0 if there is none. "_Name" is compared
    // with the global names. Whole names and abbreviations take precedence over shortened names. A shortened name must
    // include the first capitals: "PO" for "POlygon", "X" or "EX" for "eXit". A name without capitals can't be
    // shortened.
    int match(std::wstring_view typed) const;
    // Both return the name without abbreviations, or an empty text if the number is out of range.
    const std::wstring& globalName(int number) const;
    const std::wstring& localName(int number) const;

private:
    struct Name {
        std::wstring full;
        std::vector<std::wstring> abbreviations;
    };
    struct Keyword {
        Name local, global;
    };
    static Name readName(const std::wstring& word);

    std::vector<Keyword> m_keywords;
};

// Reads "x,y" or "x,y,z". The coordinates can have any form that xodbDisToF accepts. `hasZ` is false if z was missing;
// then it is 0.
bool xoedReadPoint(std::wstring_view text, XoGePoint3d& out, bool& hasZ);

// Reads any form of a point, in UCS coordinates: "x,y", "x,y,z" or "distance<angle", which count from `from` if "@"
// precedes them; "@" alone is `from` itself. An absolute point without z lies at `elevation`.
struct XoEdTypedPoint {
    XoGePoint3d point;
    bool hasZ = false;  // whether the text says how high the point is
};
std::optional<XoEdTypedPoint> xoedReadTypedPoint(std::wstring_view text, const XoGePoint3d& from, double elevation);

// Says why the options XoInit::NoZero and NoNegative forbid a value: "it must not be zero". Returns null if they don't.
const wchar_t* xoedWhyForbidden(double value, int options);

// The reply to text that is no point.
inline constexpr const wchar_t* kXoEdPointForms =
    L"This is not a point. Type x,y or x,y,z, @dx,dy, @distance<angle, or a distance after moving the cursor. "
    L"Esc cancels.";
// The reply to a value that a dimension beside the cursor cannot take.
inline constexpr const wchar_t* kXoEdValueNotPossible = L"\nThis value is not possible here.";
