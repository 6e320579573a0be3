/*
 * Sets up the Prompt family's value prompts and runs those for keywords and texts. Constructors
 * copy their arguments into the prompt's members, which callers can change before running it.
 * Keyword prompts complete the base class's question and leave the answer in `inputText`; text
 * prompts call `zelAskText` with their own members and get the answer in `value`.
 */
#include "ui/prompts/PromptValues.h"

using Volo::ErrorStatus;

// `go` reports a keyword as Value, which becomes Keyword here to keep the base class's promise for
// `run`. Other results pass through.
int ZelUiPromptKeyWord::run() {
    const int result = go();
    return result == PromptResult::Value ? int{PromptResult::Keyword} : result;
}
int ZelUiPromptKeyWord::go() {
    ZelUiQuestion keywordQuestion = question();
    keywordQuestion.onEmpty = [] { return int{PromptResult::Empty}; };
    return zelAskKeyword(std::move(keywordQuestion), nullAllowed);
}

ZelUiPromptKeyWordDef::ZelUiPromptKeyWordDef(const ZelRmCString& message, const ZelRmCString& keywords,
                                             const ZelRmCString& byDefault)
    : ZelUiPromptKeyWord(message, keywords), defaultKeyword(byDefault) {}
int ZelUiPromptKeyWordDef::go() {
    ZelUiQuestion keywordQuestion = question();
    keywordQuestion.defaultText = defaultKeyword;
    keywordQuestion.onEmpty = [this] { return takeDefault(); };
    // True whatever `nullAllowed` says, because Enter has to reach `takeDefault`.
    return zelAskKeyword(std::move(keywordQuestion), true);
}
// Looks for the first keyword that begins with the default and stores it in full: with "Left
// Right" and the default "R", `inputText` becomes "Right". The order of the keywords decides
// between several matches. If none matches, `inputText` stays as it was and the prompt ends as
// Cancelled.
int ZelUiPromptKeyWordDef::takeDefault() {
    std::wistringstream words(keywords());
    for (ZelRmCString word; words >> static_cast<std::wstring&>(word);)
        if (word.starts_with(defaultKeyword)) {
            inputText = word;
            return PromptResult::Value;
        }
    return PromptResult::Cancelled;
}

ZelUiPromptInt::ZelUiPromptInt(const ZelRmCString& message, const ZelRmCString& keywords, int32_t askedMode)
    : ZelUiPrompt(message, keywords) {
    // The parameter has another name than the member, since a parameter called `mode` would hide
    // it here.
    mode = askedMode;
}
void ZelUiPromptInt::setRange(int32_t from, int32_t to) {
    minimum = from;
    maximum = to;
}
ZelUiPromptIntDef::ZelUiPromptIntDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                     int32_t defaultValue)
    : ZelUiPromptInt(message, keywords, mode), m_default(defaultValue) {}
// Checks against the mode and range in force at the time of the call, so set those first. In mode
// InRange with a range of 1 to 10, 11 is refused and the old default stays. In other modes any
// number is taken.
ErrorStatus ZelUiPromptIntDef::setDefault(int32_t defaultValue) {
    if (mode == PromptMode::InRange && (defaultValue < minimum || defaultValue > maximum))
        return ErrorStatus::OutOfRange;
    m_default = defaultValue;
    return ErrorStatus::Ok;
}

ZelUiPromptDouble::ZelUiPromptDouble(const ZelRmCString& message, const ZelRmCString& keywords, int32_t askedMode)
    : ZelUiPrompt(message, keywords) {
    mode = askedMode;
}
ZelUiPromptDoubleDef::ZelUiPromptDoubleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                           double byDefault)
    : ZelUiPromptDouble(message, keywords, mode), defaultValue(byDefault) {}

ZelUiPromptPoint::ZelUiPromptPoint(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& base)
    : ZelUiPrompt(message, keywords) {
    setBasePoint(base);
}
ZelUiPromptCorner::ZelUiPromptCorner(const ZelRmCString& message, const ZelRmCString& keywords, const XoGePoint3d& base)
    : ZelUiPrompt(message, keywords) {
    // Assigns the member directly, whereas the point prompt above goes through `setBasePoint`.
    basePoint = base;
}

ZelUiPromptDist::ZelUiPromptDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t askedMode)
    : ZelUiPrompt(message, keywords) {
    mode = askedMode;
}
ZelUiPromptDist::ZelUiPromptDist(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                 const XoGePoint3d& base)
    : ZelUiPromptDist(message, keywords, mode) {
    setBasePoint(base);
}
ZelUiPromptDistDef::ZelUiPromptDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                       double byDefault)
    : ZelUiPromptDist(message, keywords, mode), defaultValue(byDefault) {}
// The base class's constructor already sets the base point, so only the default is left to store.
ZelUiPromptDistDef::ZelUiPromptDistDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                       const XoGePoint3d& base, double byDefault)
    : ZelUiPromptDist(message, keywords, mode, base), defaultValue(byDefault) {}

ZelUiPromptAngle::ZelUiPromptAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t askedMode)
    : ZelUiPrompt(message, keywords) {
    mode = askedMode;
}
ZelUiPromptAngle::ZelUiPromptAngle(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                   const XoGePoint3d& base)
    : ZelUiPromptAngle(message, keywords, mode) {
    setBasePoint(base);
}
ZelUiPromptAngleDef::ZelUiPromptAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                         double byDefault)
    : ZelUiPromptAngle(message, keywords, mode), defaultValue(byDefault) {}
ZelUiPromptAngleDef::ZelUiPromptAngleDef(const ZelRmCString& message, const ZelRmCString& keywords, int32_t mode,
                                         const XoGePoint3d& base, double byDefault)
    : ZelUiPromptAngle(message, keywords, mode, base), defaultValue(byDefault) {}

int ZelUiPromptString::go() {
    // Null stands for "no default". Here `message` is a member, not the method of `ZelUiPrompt`,
    // so no keyword options are added to the text.
    return zelAskText(message.c_str(), nullptr, allowSpaces, ZelUiQuestion::Interruption::Ends, value);
}
int ZelUiPromptStringDef::go() {
    // The address is never null, so even an empty `defaultText` counts as a default.
    return zelAskText(message.c_str(), &defaultText, allowSpaces, ZelUiQuestion::Interruption::Ends, value);
}
