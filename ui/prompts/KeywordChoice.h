// Asks for one of a few keywords, with a default.
#pragma once

#include <functional>
#include <optional>
#include <span>

#include "ui/cmd/keywords/KeywordArray.h"
#include "ui/cmd/keywords/KeywordTexts.h"

namespace Zelu {

struct KeywordRow {
    const wchar_t* globalName;
    ZelKeywordTexts texts;
};
ZelKeywordArray keywordsOf(std::span<const KeywordRow> rows);

// Both return the index of the chosen keyword, or nothing if the user cancels. The list of the keywords other than the
// default is inserted into the message.
std::optional<int> askChoice(const std::function<std::wstring(const ZelRmCString& list)>& message,
                             std::span<const KeywordRow> rows, int byDefault);
std::optional<int> askChoice(int32_t message, std::span<const KeywordRow> rows, int byDefault);

}  // namespace Zelu
