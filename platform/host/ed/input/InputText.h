// Typed text to values: keywords and points. Numbers and angles are read by UnitText.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "host/ge/PointsAndVectors.h"

// The keyword list of one question: local names, optionally followed by " _ " and the global names in the same order,
// all separated by blanks. "Width,W" is a name and its abbreviation.
class XoEdKeywords {
public:
    XoEdKeywords() = default;
    explicit XoEdKeywords(const wchar_t* keywordString);  // null, "", " _" and " _ " hold none

    int count() const { return static_cast<int>(m_keywords.size()); }
    bool isEmpty() const { return m_keywords.empty(); }
    // The number, from 1, of the keyword that the text names, 0 for none. "_Name" is looked for among the global names.
    // Whole names and abbreviations win over beginnings; a beginning counts when it reaches the end of the first
    // capitals: "PO" for "POlygon", "X" or "EX" for "eXit". Names without capitals must be typed whole.
    int match(std::wstring_view typed) const;
    // As written in the list, without abbreviations; empty for a number outside.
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

// "x,y" or "x,y,z", each part as xodbDisToF reads it. `hasZ` tells which; z stays 0 without it.
bool xoedReadPoint(std::wstring_view text, XoGePoint3d& out, bool& hasZ);

// Reads any form of a point, in UCS coordinates: "x,y", "x,y,z" or "distance<angle", which count from `from` if "@"
// precedes them; "@" alone is `from` itself. An absolute point without z lies at `elevation`.
std::optional<XoGePoint3d> xoedReadTypedPoint(std::wstring_view text, const XoGePoint3d& from, double elevation);

// The reply to text that is no point.
inline constexpr const wchar_t* kXoEdPointForms =
    L"This is no point. Type x,y or x,y,z, @dx,dy, @distance<angle, or a distance after moving the cursor.";
