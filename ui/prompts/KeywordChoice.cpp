#include "ui/prompts/KeywordChoice.h"

#include "ui/prompts/PrValues.h"

std::optional<int> Zelu::askChoice(const std::function<std::wstring(const ZelRmCString& list)>& message,
                                   std::span<const KeywordRow> rows, int byDefault, ListedKeywords listed) {
    ZelKeywordArray keywords = keywordsOf(rows);
    if (listed == ListedKeywords::OthersThanDefault)
        keywords.setDefault(byDefault);
    const ZelKeywordInfo& standard = *keywords.at(byDefault);
    ZelUiPrKeyWordDef prompt(message(keywords.displayList()), keywords.initGetString(), standard.globalName(),
                             standard.displayText());
    int index = 0;
    if (prompt.go() != PromptResult::Value || !keywords.findGlobal(prompt.keyWordPicked(), index))
        return std::nullopt;
    return index;
}

std::optional<int> Zelu::askChoice(int32_t message, std::span<const KeywordRow> rows, int byDefault,
                                   ListedKeywords listed) {
    return askChoice([message](const ZelRmCString& list) { return xoFormat(zelText(message), list); }, rows, byDefault,
                     listed);
}
