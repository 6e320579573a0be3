/*
 * Shows one keyword prompt and translates the answer into an index in the keyword array. The
 * `askChoice` overloads narrow down to the first one, which offers a default, while `askKeyword`
 * offers none. Both finish in `answerTo`.
 */
#include "ui/prompts/KeywordChoice.h"

#include "ui/prompts/PrValues.h"

namespace {

// `prompt` must have been built from the same `keywords`, because the typed global name is looked
// up there. A name that isn't found gives the same empty result as a cancelled prompt.
std::optional<int> answerTo(ZelUiPrKeyWord& prompt, const ZelKeywordArray& keywords) {
    int index = 0;
    if (prompt.go() != PromptResult::Value || !keywords.findGlobal(prompt.keyWordPicked(), index))
        return std::nullopt;
    return index;
}

}  // namespace

std::optional<int> Zelu::askChoice(const std::function<std::wstring(const ZelRmCString& list)>& message,
                                   ZelKeywordArray keywords, int byDefault, ListedKeywords listed) {
    // Changes only this function's own copy of the array. It has to come before `displayList`
    // below, so that the list reflects the default.
    if (listed == ListedKeywords::OthersThanDefault)
        keywords.setDefault(byDefault);
    // `byDefault` must be a valid index, since the entry is used without a test.
    const ZelKeywordInfo& standard = *keywords.at(byDefault);
    ZelUiPrKeyWordDef prompt(message(keywords.displayList()), keywords.initGetString(), standard.globalName(),
                             standard.displayText());
    return answerTo(prompt, keywords);
}

std::optional<int> Zelu::askChoice(int32_t message, ZelKeywordArray keywords, int byDefault, ListedKeywords listed) {
    return askChoice([message](const ZelRmCString& list) { return xoFormat(zelText(message), list); },
                     std::move(keywords), byDefault, listed);
}

// Rows become keywords in their order, so indexes are row numbers: 1 as `byDefault` means the
// second row.
std::optional<int> Zelu::askChoice(int32_t message, std::span<const KeywordRow> rows, int byDefault,
                                   ListedKeywords listed) {
    return askChoice(message, keywordsOf(rows), byDefault, listed);
}

std::optional<int> Zelu::askKeyword(const ZelRmCString& message, const ZelKeywordArray& keywords) {
    ZelUiPrKeyWord prompt(xoFormat(message, keywords.displayList()), keywords.initGetString());
    prompt.setNullAllowed(true);
    return answerTo(prompt, keywords);
}
