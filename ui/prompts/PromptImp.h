// The message and the keywords of a prompt, and the texts that are made from them.
#pragma once

#include "ui/cmd/keywords/KeywordMenu.h"

// The results of running a prompt.
namespace PromptResult {
enum : int {
    Cancelled = 0,  // or ended in any other way
    Empty = 1,      // Enter, where that is allowed; or nothing was selected
    Keyword = 2,    // the prompt's input text holds it
    Value = 3,      // entered, or the default was accepted
    Modeless = 4,   // interrupted by a change from outside; only returned to callers that set returnOnModeless
};
}

class ZelUiPromptImp {
public:
    ZelUiPromptImp() = default;
    virtual ~ZelUiPromptImp() = default;

    void setMessage(const wchar_t* message) { m_message = message; }
    const ZelRmCString& message() const { return m_message; }
    // Takes "local names" or "local names _ global names", separated by single blanks. If one half is shorter, surplus
    // names in the other are ignored. These keywords are not added to the shown message, which should already list
    // them.
    void setKeywords(const wchar_t* keywordString);
    ZelUiMenu& menu() { return m_menu; }
    const ZelUiMenu& menu() const { return m_menu; }

    const ZelRmCString& initGetString();  // that of the menu, updated
    const ZelRmCString& shownMessage();   // with the options that the menu shows in lists
    ZelRmCString globalKeywordAt(int index);
    static ZelRmCString keywordToken(const wchar_t* text) { return ZelRmCString(zelKeywordToken(text ? text : L"")); }

private:
    ZelRmCString m_message, m_keywordString, m_shownMessage;
    ZelUiMenu m_menu;
};
