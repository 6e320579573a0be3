#include "util/prompts/PromptUtilities.h"

#include "app/Entry.h"
#include "base/app/Messages.h"
#include "ui/keywords/KeywordArray.h"
#include "ui/prompts/PrValues.h"
#include "ui/prompts/PromptValues.h"

namespace {

constexpr int32_t kYesName = 11548, kYesText = 11544, kNoName = 11547, kNoText = 11543, kAreYouSure = 11764;

ZelKeywordArray yesNoKeywords() {
    ZelKeywordArray keywords(kZelCoreName);
    keywords.addKeyword(kYesName, L"Yes", kYesText);
    keywords.addKeyword(kNoName, L"No", kNoText);
    return keywords;
}

int takeYesNo(const ZelKeywordArray& keywords, int result, const wchar_t* keyword, bool& answer) {
    int index = 0;
    if (result != PromptResult::Value || !keywords.findGlobal(keyword, index))
        return PromptResult::Cancelled;
    answer = index == 0;
    return PromptResult::Value;
}

std::wstring withoutTrailingBlanks(std::wstring text) {
    while (!text.empty() && std::iswspace(static_cast<wint_t>(text.back())))
        text.pop_back();
    return text;
}

}  // namespace

int Zelu::getYesNo(const wchar_t* message, bool& answer, bool defaultYes) {
    ZelKeywordArray keywords = yesNoKeywords();
    keywords.setDefault(defaultYes ? 0 : 1);
    ZelRmCString defaultName, defaultText;
    const ZelRmCString choices = keywords.displayListWithDefault(defaultName, defaultText, true);
    const std::wstring text = withoutTrailingBlanks(ZelRmCString(message)) + L" " + choices + L" ";
    ZelUiPrKeyWordDef prompt(text.c_str(), keywords.initGetString().c_str(), defaultName.c_str(), defaultText.c_str());
    const int result = prompt.go();
    return takeYesNo(keywords, result, prompt.keyWordPicked(), answer);
}

int Zelu::getYesNo(const wchar_t* message, bool& answer) {
    return getYesNo(message, answer, false);
}

int Zelu::getYesNo(bool& answer) {
    return getYesNo(Zel::loadText(kZelCoreName, kAreYouSure).c_str(), answer);
}

int Zelu::getYesNoPrompt(const wchar_t* message, bool& answer) {
    const ZelKeywordArray keywords = yesNoKeywords();
    const std::wstring text = withoutTrailingBlanks(ZelRmCString(message)) + L" " + keywords.displayList();
    ZelUiPromptKeyWord prompt(text.c_str(), keywords.initGetString().c_str());
    const int result = prompt.go();
    return takeYesNo(keywords, result, prompt.input(), answer);
}
