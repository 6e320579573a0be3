// Supplies the answers to everything that would wait for the user: task dialogs, message boxes, pop-up menus, file
// dialogs and the dialogs of other modules. Scripts queue answers in advance. Without a queued answer, the user at the
// terminal is asked, or the question gets its default answer. The transcript lists all questions that no user answered.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "system/text/Text.h"

struct XoUiButton {
    int32_t id = 0;
    std::wstring text;
};

// Something that the user fills in.
struct XoUiField {
    std::wstring name;
    std::wstring defaultValue{};
    std::wstring hint{};  // Explains the field to a user at a terminal.
};

struct XoUiQuestion {
    std::wstring kind;                // one of XoUiScript's constants, or the name of a host dialog
    std::vector<std::wstring> texts;  // in the order shown
    std::vector<XoUiButton> buttons;  // if empty, any button can be pressed
    int32_t defaultButton = 0;        // pressed if no answer is queued; 0 dismisses the question
    int32_t icon = 0;
    std::vector<XoUiField> fields{};
    std::wstring otherFields{};  // The form of any others that it takes, such as "NAME=VALUE"; empty if it takes none.
};

// The values that the user filled in, in that order. Names are compared without case.
class XoUiValues {
public:
    using Value = std::pair<std::wstring, std::wstring>;  // the name of the field and its text

    XoUiValues() = default;
    XoUiValues(std::initializer_list<Value> values) { insert(values); }

    std::wstring& operator[](std::wstring_view name);  // adds an empty value at the end if there is none
    void insert(std::initializer_list<Value> values);  // those whose names are missing
    const std::wstring* find(std::wstring_view name) const;
    bool contains(std::wstring_view name) const { return find(name) != nullptr; }
    void clear() { m_values.clear(); }
    auto begin() const { return m_values.begin(); }
    auto end() const { return m_values.end(); }

private:
    std::vector<Value> m_values;
};

struct XoUiAnswer {
    int32_t button = 0;
    XoUiValues fields;  // "name", "path", "checked"..., as the dialog names them
    bool isScripted = false;
    bool isTyped = false;  // The user at the terminal has given it, and can be asked again.

    std::wstring field(std::wstring_view name) const;  // empty if there is no such field
};

class XoUiScript {
public:
    static constexpr const wchar_t* kTaskDialog = L"task";
    static constexpr const wchar_t* kMenu = L"menu";
    static constexpr const wchar_t* kFileDialog = L"file";

    static XoUiScript& instance();

    // Queues an answer for the next question of this kind (ignoring case) that contains `part` in one of its texts or
    // buttons. An empty `part` matches every question of the kind.
    void expect(const std::wstring& kind, const std::wstring& part, XoUiAnswer answer);
    bool expects(const std::wstring& kind) const;  // returns whether an answer is queued
    // Returns the first queued answer that fits and whose button the question has. Without one it asks the user, if
    // there is one, and otherwise returns the question's default.
    XoUiAnswer ask(const XoUiQuestion& question);
    // Adds a line to the transcript for something that needs no answer, such as opening a web page.
    void note(const std::wstring& line);

    const std::vector<std::wstring>& transcript() const { return m_transcript; }
    std::vector<std::wstring> unusedAnswers() const;  // one line for each question that was expected but not asked
    void clear();                                     // removes the transcript and the queued answers
    void setListener(std::function<void(const std::wstring& line)> listener) { m_listener = std::move(listener); }

    // Sets the function that puts a question to the person at the terminal; an empty function removes it.
    using User = std::function<XoUiAnswer(const XoUiQuestion&)>;
    void setUser(User user) { m_user = std::move(user); }

private:
    struct Expected {
        std::wstring kind, part;
        XoUiAnswer answer;
    };
    static bool fits(const Expected& expected, const XoUiQuestion& question);

    std::vector<Expected> m_expected;
    std::vector<std::wstring> m_transcript;
    std::function<void(const std::wstring&)> m_listener;
    User m_user;
};
