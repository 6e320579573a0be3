/*
 * Splits a keyword string into menu items and derives the prompt's texts from the menu. Those
 * texts are rebuilt on each request, so later menu changes show up.
 */
#include "ui/prompts/PromptImp.h"

#include "util/text/CoreTexts.h"

namespace {

constexpr int32_t kMessageWithOptions = 11809;

// Cuts the first word off `words`: "Left Right" yields "Left" and leaves "Right". After the last
// word the view is empty.
ZelRmCString takeWord(std::wstring_view& words) {
    const size_t end = std::min(words.find(L' '), words.size());
    const ZelRmCString word(words.substr(0, end));
    words.remove_prefix(std::min(end + 1, words.size()));
    return word;
}

}  // namespace

void ZelUiPromptImp::setKeywords(const wchar_t* keywordString) {
    m_menu.clear();
    m_keywordString.clear();
    const ZelRmCString whole(keywordString);
    std::wstring_view locals = whole, globals = whole;
    constexpr std::wstring_view kParting = L" _ ";
    // "Links Rechts _ Left Right" gives the locals "Links Rechts" and the globals "Left Right".
    // Without the separator both views stay whole, so each name serves as both.
    if (const size_t at = locals.find(kParting); at != std::wstring_view::npos) {
        locals = locals.substr(0, at);
        globals.remove_prefix(at + kParting.size());
    }
    while (!locals.empty() && !globals.empty()) {
        const ZelRmCString global = takeWord(globals);
        m_menu.addItem(takeWord(locals), global, ZelUiMenu::NotListed);
    }
}

const ZelRmCString& ZelUiPromptImp::initGetString() {
    return m_keywordString = m_menu.initGetString();
}

const ZelRmCString& ZelUiPromptImp::shownMessage() {
    const ZelRmCString options = m_menu.displayList();
    m_shownMessage =
        options.isEmpty() ? m_message : ZelRmCString(xoFormat(zelText(kMessageWithOptions), m_message, options));
    return m_shownMessage;
}

ZelRmCString ZelUiPromptImp::globalKeywordAt(int index) {
    std::wstring_view words = initGetString();
    if (index < 0)
        return {};
    if (const size_t at = words.find(L"_ "); at != std::wstring_view::npos)
        words.remove_prefix(at + 2);
    // Index 1 in "Left Right" drops "Left". An index past the end leaves nothing, and the result
    // is empty.
    for (; index > 0; --index)
        takeWord(words);
    words.remove_prefix(std::min(words.find_first_not_of(L" ,"), words.size()));
    return ZelRmCString(words.substr(0, words.find_first_of(L" ,")));
}
