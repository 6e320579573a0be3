/*
 * Forwards message and keyword calls to the `ZelUiPromptImp` that each prompt owns, and builds the
 * question that derived prompts complete and run.
 */
#include "ui/prompts/Prompt.h"

ZelUiPrompt::ZelUiPrompt(const ZelRmCString& message, const ZelRmCString& keywords)
    : imp(std::make_unique<ZelUiPromptImp>()) {
    setMessage(message.c_str());
    setKeywords(keywords.c_str());
}

ZelUiPrompt::~ZelUiPrompt() = default;

ZelRmCString ZelUiPrompt::keywords() {
    return imp->initGetString();
}
void ZelUiPrompt::setKeywords(const wchar_t* keywords) {
    imp->setKeywords(keywords);
}
ZelRmCString ZelUiPrompt::message() {
    return imp->shownMessage();
}
void ZelUiPrompt::setMessage(const wchar_t* message) {
    imp->setMessage(message);
}
bool ZelUiPrompt::isKeyWordPicked(const wchar_t* keyword) const {
    return inputText == ZelUiPromptImp::keywordToken(keyword);
}
ZelUiMenu& ZelUiPrompt::keywordMenu() {
    return imp->menu();
}
const ZelUiMenu& ZelUiPrompt::keywordMenu() const {
    return imp->menu();
}

ZelUiQuestion ZelUiPrompt::question() {
    ZelUiQuestion question(message(), inputText, ZelUiQuestion::Interruption::Ends);
    // The message is fixed when the question is built, but keywords are fetched on each call. The
    // lambda holds `this`, so the question must not outlive the prompt.
    question.keywords = [this] { return keywords(); };
    return question;
}
