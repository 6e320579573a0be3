// Directives for what a user does besides typing: the mouse, single keys, the palette and dialogs.
#include <span>

#include "host/ed/input/InputQueue.h"
#include "host/ed/script/ScriptEntries.h"
#include "system/ui/UiScript.h"

namespace {

using Arguments = XoScriptArguments;
using Timing = XoScriptDirective::Timing;
using Token = XoEdInputToken;

// Ties a word that a script may use to the code that is sent for it.
struct NamedCode {
    const wchar_t* name;
    int32_t code;
};
constexpr NamedCode kKeys[] = {{L"shift", 0x10}, {L"ctrl", 0x11},  {L"tab", 0x09},    {L"enter", 0x0D},
                               {L"esc", 0x1B},   {L"space", 0x20}, {L"delete", 0x2E}, {L"alt", 0x12}};
constexpr NamedCode kButtons[] = {{L"ok", 1}, {L"cancel", 2}, {L"retry", 4}, {L"yes", 6}, {L"no", 7}};

// The word is one of the names, or a number.
int32_t codeOf(const Arguments& arguments, size_t index, std::span<const NamedCode> names) {
    // Names are tried first and without regard to case, so for a button both "OK" and "ok" give 1.
    for (const NamedCode& row : names)
        if (xoEqualNoCase(arguments.word(index), row.name))
            return row.code;
    // A number is not checked against the table, so codes without a name can be given too: "key
    // 65" yields 65.
    return static_cast<int32_t>(arguments.integer(index));
}

// Wraps a function that makes one token into a directive that feeds it to the input queue. The
// token is made when the directive runs, not when the table is built, and before feed is called,
// so an argument that throws leaves the queue as it was.
XoScriptDirective input(const wchar_t* usage, const wchar_t* help, Token (*makeToken)(const Arguments&),
                        Timing timing = Timing::Input) {
    return {usage, help, [makeToken](const Arguments& a) { XoEdInputQueue::instance().feed(makeToken(a)); }, timing};
}

// The marker is optional: it is read only when a third word exists, and is 0 otherwise.
Token pick(const Arguments& a) {
    return Token::pick(a.object(0), a.cursorPoint(1), a.count() > 2 ? a.integer(2) : 0);
}

Token grip(const Arguments& a) {
    return Token::grip(a.object(0), a.cursorPoint(1), a.optionalWord(2) == L"add");
}

// Pressing and releasing are separate directives. "key shift" feeds only the press, so a script
// has to add "key shift up" to let go. Any second word other than "up" counts as a press.
Token key(const Arguments& a) {
    const int32_t code = codeOf(a, 0, kKeys);
    return a.optionalWord(1) == L"up" ? Token::keyUp(code) : Token::keyDown(code);
}

Token menuItem(const Arguments& a) {
    // Takes the rest of the line rather than one word, so that the text of an item may contain
    // spaces.
    const std::wstring item = a.rest(0);
    // Only digits make a number: "3" picks by number, while "3 points" and "-1" are looked up as
    // text.
    const bool isNumber = item.find_first_not_of(L"0123456789") == std::wstring::npos;
    return isNumber ? Token::menu(static_cast<int32_t>(a.integer(0))) : Token::menu(item);
}

void changePalette(const Arguments& a) {
    a.word(0);  // At least one field is needed.
    // Each field becomes a token of its own, so "palette A=1 B=2" feeds two.
    for (const auto& [property, value] : a.fields(0))
        XoEdInputQueue::instance().feed(Token::palette(property, value));
}

void queueAnswer(const Arguments& a) {
    const std::wstring& dialog = a.word(0);
    // Without a colon find gives npos, which min turns into the length, so that the whole word is
    // the dialog's name.
    const size_t colon = std::min(dialog.find(L':'), dialog.size());
    XoUiAnswer answer;
    answer.button = codeOf(a, 1, kButtons);
    for (const auto& [field, value] : a.fields(2))
        answer.fields[field] = value;
    // "Box:abc" has its colon at 3 and splits into "Box" and "abc". For "Box" alone, colon + 1
    // would be 4, past the end, where substr throws; min holds it at 3, which gives an empty text.
    XoUiScript::instance().expect(dialog.substr(0, colon), dialog.substr(std::min(colon + 1, dialog.size())), answer);
}

// Rows made by input() have Timing::Input unless they name another, as esc and tab do. The palette
// row is written out because one call can feed several tokens, so it must name its timing itself.
// The answer row feeds no token and leaves the timing to the type's default.
const XoScriptDirective kInputDirectives[] = {
    input(
        L"esc", L"Presses Esc.", [](const Arguments&) { return Token::cancel(); }, Timing::LookAhead),
    input(
        L"tab", L"Presses Tab; after a typed value, in place of its Enter.",
        [](const Arguments&) { return Token::tab(); }, Timing::LookAhead),
    input(L"key KEY [up]", L"Presses or releases a key: shift, ctrl, alt, delete, or a code.", &key),
    input(L"move POINT", L"Moves the cursor.", [](const Arguments& a) { return Token::move(a.cursorPoint(0)); }),
    input(L"rest POINT", L"Rests the cursor there, so that tooltips of other modules appear.",
          [](const Arguments& a) { return Token::rest(a.cursorPoint(0)); }),
    input(L"click POINT", L"Clicks: gives a point, selects an object or takes a grip.",
          [](const Arguments& a) { return Token::click(a.cursorPoint(0)); }),
    input(L"pick H POINT [MARKER]", L"Clicks where exactly this object must be hit.", &pick),
    input(L"window POINT POINT", L"Selects with a window; drawn to the left, it crosses.",
          [](const Arguments& a) { return Token::window(a.cursorPoint(0), a.cursorPoint(1)); }),
    input(L"select H...", L"Replaces the selection.", [](const Arguments& a) { return Token::select(a.objects(0)); }),
    input(L"grip H POINT [add]", L"Takes a grip of a selected object; with add, only makes it hot.", &grip),
    input(L"right POINT", L"Opens the context menu.",
          [](const Arguments& a) { return Token::rightClick(a.cursorPoint(0)); }),
    input(L"menu ITEM", L"Picks from the open menu, by text or number.", &menuItem),
    {L"palette NAME=VALUE...", L"Changes properties of what is being created, or of the selection.", &changePalette,
     Timing::Input},
    {L"answer DIALOG[:TEXT] BUTTON [NAME=VALUE]...", L"Queues the answer to a dialog that is still to come.",
     &queueAnswer},
};

}  // namespace
