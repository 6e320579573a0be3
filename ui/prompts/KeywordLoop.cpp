/*
 * Builds one prompt from the public fields and repeats it, passing each picked keyword to the
 * handler at the same index.
 */
#include "ui/prompts/KeywordLoop.h"

#include "ui/prompts/PrValues.h"

void ZelUiKeywordLoop::run() {
    ZelRmCString defaultText, list;
    if (defaultKeyword.isEmpty())
        list = keywords->displayList();
    else
        list = keywords->displayListWithDefault(defaultKeyword, defaultText, true);

    // Text and names are fixed before the loop. If a handler changes `keywords`, later picks are
    // looked up in the changed array, but the prompt still shows the old list.
    const std::wstring text = message + L" " + list;
    const ZelRmCString names = keywords->initGetString();
    std::unique_ptr<ZelUiPrKeyWord> prompt;
    if (defaultKeyword.isEmpty())
        prompt = std::make_unique<ZelUiPrKeyWord>(text, names);
    else
        prompt = std::make_unique<ZelUiPrKeyWordDef>(text, names, defaultKeyword, defaultText);
    prompt->setNullAllowed(isNullAllowed);
    while (prompt->go() == PromptResult::Value && keywords->findGlobal(prompt->keyWordPicked(), pickedIndex))
        if (runPicked() != 0)
            break;
}

int ZelUiKeywordLoop::runPicked() {
    // Not 0, so a keyword without a handler also ends the loop: with 3 keywords and 2 handlers,
    // picking index 2 gives 3.
    constexpr int kNoHandler = 3;
    return pickedIndex >= 0 && pickedIndex < static_cast<int32_t>(handlers.size())
               ? handlers[static_cast<size_t>(pickedIndex)]->run()
               : kNoHandler;
}
