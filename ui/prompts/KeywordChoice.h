// Asks for one of a few keywords.
#pragma once

#include <functional>
#include <optional>
#include <ranges>
#include <span>

#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordTexts.h"
#include "util/text/CoreTexts.h"

namespace Zelu {

// For rows with more columns, `keyword` is their member with the KeywordRow.
template <std::ranges::input_range Rows, class Member = std::identity>
ZelKeywordArray keywordsOf(const Rows& rows, Member keyword = {}) {
    ZelKeywordArray keywords(kZelCoreName);
    for (const auto& row : rows)
        keywords.addKeyword(std::invoke(keyword, row));
    return keywords;
}

enum class ListedKeywords { All, OthersThanDefault };

// These return the index of the chosen keyword, or nothing if the user cancels. The list of keywords is inserted into
// the message.
std::optional<int> askChoice(const std::function<std::wstring(const ZelRmCString& list)>& message,
                             ZelKeywordArray keywords, int byDefault,
                             ListedKeywords listed = ListedKeywords::OthersThanDefault);
std::optional<int> askChoice(int32_t message, ZelKeywordArray keywords, int byDefault,
                             ListedKeywords listed = ListedKeywords::OthersThanDefault);
std::optional<int> askChoice(int32_t message, std::span<const KeywordRow> rows, int byDefault,
                             ListedKeywords listed = ListedKeywords::OthersThanDefault);
// Has no default, so it also returns nothing if the user presses Enter.
std::optional<int> askKeyword(const ZelRmCString& message, const ZelKeywordArray& keywords);

}  // namespace Zelu
