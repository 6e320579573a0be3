#pragma once

#include <cstdint>

// The numbers of a keyword's two texts.
struct ZelKeywordTexts {
    int32_t localName;    // What the user types.
    int32_t displayText;  // What the list of options shows.
};

namespace Zelu {
// A row of a table of keywords. Rows with more columns contain one.
struct KeywordRow {
    const wchar_t* globalName;
    ZelKeywordTexts texts;
};
}  // namespace Zelu
