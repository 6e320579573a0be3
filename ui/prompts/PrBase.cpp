/*
 * Holds the message and keywords of a prompt and prepares the question that derived prompts run.
 * The texts live in the ZelUiPromptImp, while the typed keyword is in `inputText`.
 */
#include "ui/prompts/PrBase.h"

using Volo::ErrorStatus;

ZelUiPrBase::ZelUiPrBase(const ZelRmCString& message, const ZelRmCString& keywords)
    : m_imp(std::make_unique<ZelUiPromptImp>()) {
    // Goes to `m_imp` directly, because a virtual call in a constructor wouldn't reach an override
    // in a derived class.
    m_imp->setMessage(message.c_str());
    m_imp->setKeywords(keywords.c_str());
}

ZelUiPrBase::~ZelUiPrBase() = default;

ZelRmCString ZelUiPrBase::keywords() {
    return m_imp->initGetString();
}

ErrorStatus ZelUiPrBase::setKeywords(const wchar_t* keywords) {
    m_imp->setKeywords(keywords);
    return ErrorStatus::Ok;
}

ZelRmCString ZelUiPrBase::message() {
    return m_imp->shownMessage();
}

ErrorStatus ZelUiPrBase::setMessage(const wchar_t* message) {
    m_imp->setMessage(message);
    return ErrorStatus::Ok;
}

bool ZelUiPrBase::isKeyWordPicked(const wchar_t* keyword) const {
    return inputText == ZelUiPromptImp::keywordToken(keyword);
}

void ZelUiPrBase::appendBlankToMessage() {
    const ZelRmCString text = message();
    if (!text.ends_with(L' '))
        setMessage((text + L" ").c_str());
}

ZelUiQuestion ZelUiPrBase::question() {
    using Interruption = ZelUiQuestion::Interruption;
    ZelUiQuestion question(message(), inputText, returnOnModeless ? Interruption::IsReported : Interruption::AsksAgain);
    // Calls the virtual `keywords` when the question needs them, so overrides count. The question
    // refers to this prompt and mustn't outlive it.
    question.keywords = [this] { return keywords(); };
    return question;
}
