// Base of the Prompt family, to which the jig-driven prompts and the sheets belong too. Its prompts have public options
// and answers, and end with Cancelled when a change from outside interrupts them.
//
//   ZelUiPromptPoint corner(text.c_str(), L"", base);
//   corner.nullAllowed = true;
//   if (corner.go() == PromptResult::Value) use(corner.point);
#pragma once

#include "host/rx/ErrorStatus.h"
#include "ui/prompts/Question.h"

class ZelUiPrompt {
public:
    ZelUiPrompt(const wchar_t* message, const wchar_t* keywords);
    ZelUiPrompt(const ZelUiPrompt&) = delete;
    ZelUiPrompt& operator=(const ZelUiPrompt&) = delete;

    virtual int run() { return PromptResult::Cancelled; }  // a PromptResult; a typed keyword is always a Keyword
    virtual ~ZelUiPrompt();

    ZelRmCString keywords();
    void setKeywords(const wchar_t* keywords);
    ZelRmCString message();
    void setMessage(const wchar_t* message);
    const wchar_t* input() const { return inputText.c_str(); }
    bool isKeyWordPicked(const wchar_t* keyword) const;  // "Left,L" and "Left|..." mean "Left"
    ZelUiMenu& keywordMenu();
    const ZelUiMenu& keywordMenu() const;

    ZelRmCString inputText;  // the keyword that was typed
    const std::unique_ptr<ZelUiPromptImp> imp;

protected:
    ZelUiQuestion question();
};
