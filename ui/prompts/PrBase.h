// Base of the Pr family: short-lived objects that ask the user for one thing.
//
//   ZelUiPrDist height(text.c_str(), L"Match", PromptMode::Positive);
//   if (height.go() == PromptResult::Value) use(height.value());
//
// A prompt is built with a message and keywords, gets its options, runs, and is then asked for the answer. Keywords are
// a string "local names _ global names"; the one typed comes back as the global name in `input`.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "ui/prompts/Question.h"

class XoRxObject;

class ZelUiPrBase {
public:
    ZelUiPrBase(const wchar_t* message, const wchar_t* keywords);
    ZelUiPrBase(const ZelUiPrBase&) = delete;
    ZelUiPrBase& operator=(const ZelUiPrBase&) = delete;

    virtual ZelRmCString keywords();
    virtual Volo::ErrorStatus setKeywords(const wchar_t* keywords);
    virtual ZelRmCString message();
    virtual Volo::ErrorStatus setMessage(const wchar_t* message);
    virtual const wchar_t* input() const { return inputText.c_str(); }
    virtual bool isKeyWordPicked(const wchar_t* keyword) const;  // "Left,L" and "Left|..." mean "Left"
    virtual int go() = 0;                                        // a PromptResult
    virtual ~ZelUiPrBase();

    void appendBlankToMessage();  // unless it ends with one: for what is shown behind it

    ZelRmCString inputText;                  // the keyword that was typed
    bool returnOnModeless = false;           // else the question is asked again when something interrupts it
    XoRxObject* selectionPreview = nullptr;  // for prompts that pick one entity

protected:
    ZelUiQuestion question();
    ZelUiPromptImp& imp() { return *m_imp; }

private:
    std::unique_ptr<ZelUiPromptImp> m_imp;
};
