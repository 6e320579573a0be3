// What every prompt has: a message and keywords, and the texts made of them.
#pragma once

#include "ui/cmd/keywords/KeywordMenu.h"

// What running a prompt answers.
namespace PromptResult {
enum : int {
    Cancelled = 0,  // or ended in any other way
    Empty = 1,      // Enter, where that is allowed; or nothing was selected
    Keyword = 2,    // it is the prompt's input text
    Value = 3,      // entered, or taken by default
    Modeless = 4,   // a change from outside interrupted; only for callers that asked to be told
};
}

class ZelUiPromptImp {
public:
    ZelUiPromptImp() = default;
    virtual ~ZelUiPromptImp() = default;

    void setMessage(const wchar_t* message) { m_message = message; }
    const ZelRmCString& message() const { return m_message; }
    // "local names" or "local names _ global names", parted by single blanks; pairs stop at the shorter half. The
    // message is expected to list the options, so these don't show in it.
    void setKeywords(const wchar_t* keywordString);
    ZelUiMenu& menu() { return m_menu; }
    const ZelUiMenu& menu() const { return m_menu; }

    const ZelRmCString& initGetString();  // the menu's, built anew
    const ZelRmCString& shownMessage();   // with the options that the menu lists
    ZelRmCString globalKeywordAt(int index);
    static ZelRmCString keywordToken(const wchar_t* text) { return ZelRmCString(zelKeywordToken(text ? text : L"")); }

private:
    ZelRmCString m_message, m_keywordString, m_shownMessage;
    ZelUiMenu m_menu;
};
