// Asks for one of a few keywords, with a default.
#pragma once

#include <functional>
#include <optional>
#include <ranges>
#include <span>

#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordTexts.h"
#include "util/text/CoreTexts.h"

namespace Zelu {

template <std::ranges::input_range Rows>
ZelKeywordArray keywordsOf(const Rows& rows) {
    ZelKeywordArray keywords(kZelCoreName);
    for (const KeywordRow& row : rows)
        keywords.addKeyword(row.texts.localName, row.globalName, row.texts.displayText);
    return keywords;
}

enum class ListedKeywords { All, OthersThanDefault };
// Both return the index of the chosen keyword, or nothing if the user cancels. The list of keywords is inserted into
// the message.
std::optional<int> askChoice(const std::function<std::wstring(const ZelRmCString& list)>& message,
                             std::span<const KeywordRow> rows, int byDefault,
                             ListedKeywords listed = ListedKeywords::OthersThanDefault);
std::optional<int> askChoice(int32_t message, std::span<const KeywordRow> rows, int byDefault,
                             ListedKeywords listed = ListedKeywords::OthersThanDefault);

}  // namespace Zelu
