// Base of the Prompt family, which includes the jig-driven prompts and the sheets. Its prompts have public options and
// answers. If a change from outside interrupts them, they return Cancelled.
//
//   ZelUiPromptPoint corner(text, {}, base);
//   corner.nullAllowed = true;
//   if (corner.go() == PromptResult::Value) use(corner.point);
#pragma once

#include "host/rx/ErrorStatus.h"
#include "ui/prompts/Question.h"

class ZelUiPrompt {
public:
    explicit ZelUiPrompt(const ZelRmCString& message, const ZelRmCString& keywords = {});
    ZelUiPrompt(const ZelUiPrompt&) = delete;
    ZelUiPrompt& operator=(const ZelUiPrompt&) = delete;

    // Returns a PromptResult, which is always Keyword for a typed keyword.
    virtual int run() { return PromptResult::Cancelled; }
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
