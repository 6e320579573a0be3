#include "system/ui/UiScript.h"

std::wstring& XoUiValues::operator[](std::wstring_view name) {
    if (const std::wstring* const text = find(name))
        return const_cast<std::wstring&>(*text);
    return m_values.emplace_back(name, L"").second;
}

void XoUiValues::insert(std::initializer_list<Value> values) {
    for (const Value& value : values)
        if (!contains(value.first))
            m_values.push_back(value);
}

const std::wstring* XoUiValues::find(std::wstring_view name) const {
    for (const auto& [field, text] : m_values)
        if (xoEqualNoCase(field, name))
            return &text;
    return nullptr;
}

std::wstring XoUiAnswer::field(std::wstring_view name) const {
    const std::wstring* const text = fields.find(name);
    return text ? *text : std::wstring();
}

XoUiScript& XoUiScript::instance() {
    static XoUiScript script;
    return script;
}

void XoUiScript::expect(const std::wstring& kind, const std::wstring& part, XoUiAnswer answer) {
    answer.isScripted = true;
    m_expected.push_back({kind, part, std::move(answer)});
}

bool XoUiScript::expects(const std::wstring& kind) const {
    return std::any_of(m_expected.begin(), m_expected.end(),
                       [&](const Expected& expected) { return xoEqualNoCase(expected.kind, kind); });
}

bool XoUiScript::fits(const Expected& expected, const XoUiQuestion& question) {
    if (!xoEqualNoCase(expected.kind, question.kind))
        return false;
    const auto containsPart = [&](const std::wstring& text) { return text.find(expected.part) != std::wstring::npos; };
    const auto& buttons = question.buttons;
    const bool textFits =
        expected.part.empty() || std::any_of(question.texts.begin(), question.texts.end(), containsPart) ||
        std::any_of(buttons.begin(), buttons.end(), [&](const XoUiButton& b) { return containsPart(b.text); });
    return textFits && (buttons.empty() || std::any_of(buttons.begin(), buttons.end(), [&](const XoUiButton& button) {
                            return button.id == expected.answer.button;
                        }));
}

XoUiAnswer XoUiScript::ask(const XoUiQuestion& question) {
    XoUiAnswer answer;
    answer.button = question.defaultButton;
    const auto found = std::find_if(m_expected.begin(), m_expected.end(),
                                    [&](const Expected& expected) { return fits(expected, question); });
    if (found != m_expected.end()) {
        answer = std::move(found->answer);
        m_expected.erase(found);
    } else if (m_user && (!question.texts.empty() || !question.buttons.empty() || !question.fields.empty() ||
                          !question.otherFields.empty())) {
        return m_user(question);
    }

    std::wstring line = question.kind + L":";
    for (const std::wstring& text : question.texts) {
        if (!text.empty())
            line += L" \"" + text + L"\"";
    }
    for (const XoUiButton& button : question.buttons)
        line += L" [" + std::to_wstring(button.id) + (button.text.empty() ? L"" : L" " + button.text) + L"]";
    if (question.icon)
        line += L" icon " + std::to_wstring(question.icon);
    line += L" default " + std::to_wstring(question.defaultButton) + L" -> " + std::to_wstring(answer.button);
    for (const auto& [name, value] : answer.fields)
        line += L" " + name + L"=" + value;
    note(line);
    return answer;
}

void XoUiScript::note(const std::wstring& line) {
    m_transcript.push_back(line);
    if (m_listener)
        m_listener(line);
}

std::vector<std::wstring> XoUiScript::unusedAnswers() const {
    std::vector<std::wstring> lines;
    for (const Expected& expected : m_expected)
        lines.push_back(expected.kind + L" \"" + expected.part + L"\" " + std::to_wstring(expected.answer.button));
    return lines;
}

void XoUiScript::clear() {
    m_expected.clear();
    m_transcript.clear();
}
