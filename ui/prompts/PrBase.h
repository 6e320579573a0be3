// Base of the Pr family: short-lived objects that ask the user for one thing.
//
//   ZelUiPrDist height(text, L"Match", PromptMode::Positive);
//   if (height.go() == PromptResult::Value) use(height.value());
//
// A prompt is constructed with a message and keywords, gets its options, is run with `go`, and then holds the answer.
// Keywords are given as a string "local names _ global names"; `input` returns the global name of the one that was
// typed.
#pragma once

#include "host/rx/ErrorStatus.h"
#include "ui/prompts/Question.h"

class XoRxObject;

class ZelUiPrBase {
public:
    explicit ZelUiPrBase(const ZelRmCString& message, const ZelRmCString& keywords = {});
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

    void appendBlankToMessage();  // unless it ends with one; separates the default value that follows

    ZelRmCString inputText;                  // the keyword that was typed
    bool returnOnModeless = false;           // if false, an interrupted question is asked again
    XoRxObject* selectionPreview = nullptr;  // only used by prompts that pick one entity

protected:
    ZelUiQuestion question();
    ZelUiPromptImp& imp() { return *m_imp; }

private:
    std::unique_ptr<ZelUiPromptImp> m_imp;
};
