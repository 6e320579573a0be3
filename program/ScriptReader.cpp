#include "program/ScriptReader.h"

#include <chrono>

#include "host/ap/ProfileManager.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputQueue.h"
#include "host/rx/DynamicLinker.h"
#include "program/Show.h"
#include "system/files/Path.h"
#include "system/process/Output.h"
#include "system/text/Escapes.h"
#include "system/ui/UiScript.h"

namespace {

using Words = std::vector<std::wstring>;

struct BadLine {
    std::wstring problem;
};

// Parted by blanks; double quotes keep blanks inside a word.
Words wordsOf(const std::wstring& text) {
    Words words;
    bool isInWord = false, isQuoted = false;
    for (const wchar_t character : text) {
        if (!isQuoted && std::iswspace(character)) {
            isInWord = false;
            continue;
        }
        if (!isInWord)
            words.emplace_back();
        isInWord = true;
        if (character == L'"')
            isQuoted = !isQuoted;
        else
            words.back() += character;
    }
    return words;
}

const std::wstring& word(const Words& words, size_t index) {
    if (index >= words.size())
        throw BadLine{L"something is missing"};
    return words[index];
}

std::wstring optionalWord(const Words& words, size_t index) {
    return index < words.size() ? words[index] : L"";
}

int64_t number(const std::wstring& text) {
    wchar_t* end = nullptr;
    const int64_t value = std::wcstoll(text.c_str(), &end, 0);
    if (text.empty() || *end)
        throw BadLine{L"no number: " + text};
    return value;
}

// "x,y" lies in the plane of the current UCS, "x,y,z" in the world.
XoEdCursorPoint point(const std::wstring& text) {
    double values[3] = {};
    int count = 0;
    const wchar_t* at = text.c_str();
    for (wchar_t* end = nullptr; count < 3; at = end + 1) {
        values[count++] = std::wcstod(at, &end);
        if (end == at)
            throw BadLine{L"no point: " + text};
        if (*end != L',') {
            at = end;
            break;
        }
    }
    if (*at || count < 2)
        throw BadLine{L"no point: " + text};
    return count == 2 ? XoEdCursorPoint(values[0], values[1]) : XoEdCursorPoint(values[0], values[1], values[2]);
}

XoDbObjectId object(const std::wstring& handle) {
    const XoDbObjectId id = objectOfHandle(handle);
    if (id.isNull())
        throw BadLine{L"no object " + handle};
    return id;
}

struct NamedCode {
    const wchar_t* name;
    int code;
};
constexpr NamedCode kKeys[] = {{L"shift", 0x10}, {L"ctrl", 0x11},  {L"tab", 0x09},    {L"enter", 0x0D},
                               {L"esc", 0x1B},   {L"space", 0x20}, {L"delete", 0x2E}, {L"alt", 0x12}};
constexpr NamedCode kButtons[] = {{L"ok", 1}, {L"cancel", 2}, {L"retry", 4}, {L"yes", 6}, {L"no", 7}};

template <class Names>
int codeOf(const std::wstring& text, const Names& names) {
    for (const auto& row : names)
        if (xoEqualNoCase(text, row.name))
            return row.code;
    return static_cast<int>(number(text));
}

bool isOn(const std::wstring& text) {
    if (text != L"on" && text != L"off")
        throw BadLine{L"on or off?"};
    return text == L"on";
}

XoApDocument* documentNamed(const std::wstring& name) {
    for (XoApDocument* document : xoapDocManager()->documents())
        if (xoEqualNoCase(XoPath::name(document->fileName()), XoPath::name(name)))
            return document;
    throw BadLine{L"no document " + name};
}

void require(Volo::ErrorStatus status) {
    if (status != Volo::ErrorStatus::Ok)
        throw BadLine{voloErrorStatusText(status)};
}

}  // namespace

// `act` runs when the input before the line is used up; `feed` makes the next input from the line.
struct ScriptReader::Directive {
    const wchar_t* name;
    XoEdInputToken (*feed)(const Words&);
    void (*act)(ScriptReader&, const Words&, const std::wstring& rest);
};

const ScriptReader::Directive ScriptReader::kDirectives[] = {
    {L"esc", [](const Words&) { return XoEdInputToken::cancel(); }, nullptr},
    {L"move", [](const Words& w) { return XoEdInputToken::move(point(word(w, 0))); }, nullptr},
    {L"rest", [](const Words& w) { return XoEdInputToken::rest(point(word(w, 0))); }, nullptr},
    {L"click", [](const Words& w) { return XoEdInputToken::click(point(word(w, 0))); }, nullptr},
    {L"pick",
     [](const Words& w) {
         return XoEdInputToken::pick(object(word(w, 0)), point(word(w, 1)), w.size() > 2 ? number(w[2]) : 0);
     },
     nullptr},
    {L"window", [](const Words& w) { return XoEdInputToken::window(point(word(w, 0)), point(word(w, 1))); }, nullptr},
    {L"grip",
     [](const Words& w) {
         return XoEdInputToken::grip(object(word(w, 0)), point(word(w, 1)), optionalWord(w, 2) == L"add");
     },
     nullptr},
    {L"key",
     [](const Words& w) {
         const int key = codeOf(word(w, 0), kKeys);
         return optionalWord(w, 1) == L"up" ? XoEdInputToken::keyUp(key) : XoEdInputToken::keyDown(key);
     },
     nullptr},
    {L"tab", [](const Words&) { return XoEdInputToken::tab(); }, nullptr},
    {L"right", [](const Words& w) { return XoEdInputToken::rightClick(point(word(w, 0))); }, nullptr},
    {L"menu",
     [](const Words& w) {
         const std::wstring& what = word(w, 0);
         const bool isNumber = what.find_first_not_of(L"0123456789") == std::wstring::npos;
         return isNumber ? XoEdInputToken::menu(static_cast<int32_t>(number(what))) : XoEdInputToken::menu(what);
     },
     nullptr},
    {L"select",
     [](const Words& w) {
         XoDbObjectIdArray ids;
         for (const std::wstring& handle : w)
             ids.append(object(handle));
         return XoEdInputToken::select(ids);
     },
     nullptr},
    {L"palette",
     [](const Words& w) {
         const std::wstring& change = word(w, 0);
         const size_t sign = change.find(L'=');
         if (sign == std::wstring::npos)
             throw BadLine{L"NAME=VALUE is wanted"};
         return XoEdInputToken::palette(change.substr(0, sign), change.substr(sign + 1));
     },
     nullptr},

    {L"answer", nullptr, [](ScriptReader& r, const Words& w, const std::wstring&) { r.answer(w); }},
    {L"new", nullptr,
     [](ScriptReader& r, const Words& w, const std::wstring&) {
         r.m_session.newDocument(optionalWord(w, 0) == L"metric");
     }},
    {L"open", nullptr,
     [](ScriptReader& r, const Words& w, const std::wstring&) {
         if (!r.m_session.openDocument(word(w, 0).c_str(), optionalWord(w, 1) == L"readonly"))
             throw BadLine{L"not opened"};
     }},
    {L"activate", nullptr,
     [](ScriptReader&, const Words& w, const std::wstring&) {
         require(xoapDocManager()->activateDocument(documentNamed(word(w, 0))));
     }},
    {L"close", nullptr,
     [](ScriptReader& r, const Words& w, const std::wstring&) {
         XoApDocument* const document = xoapCurrentDocument();
         require(document ? r.m_session.closeDocument(document, optionalWord(w, 0) == L"save")
                          : Volo::ErrorStatus::NoCurrentDocument);
     }},
    {L"time", nullptr,
     [](ScriptReader& r, const Words& w, const std::wstring&) {
         r.m_session.advance(static_cast<int>(number(word(w, 0))));
     }},
    {L"script", nullptr,
     [](ScriptReader&, const Words& w, const std::wstring&) { xoedCommandRunner().setScriptRuns(isOn(word(w, 0))); }},
    {L"profile", nullptr,
     [](ScriptReader&, const Words& w, const std::wstring&) { xoapProfileManager()->setCurrent(word(w, 0).c_str()); }},
    {L"switch", nullptr,
     [](ScriptReader&, const Words& w, const std::wstring&) {
         using SetSwitch = bool (*)(const wchar_t*, bool);
         void* const found = xorxDynamicLinker()->symbol(L"ZelBase.vrk", "zelSetDebugSwitch");
         if (!found || !reinterpret_cast<SetSwitch>(found)(word(w, 0).c_str(), isOn(word(w, 1))))
             throw BadLine{L"no debug switch " + w[0]};
     }},
    {L"load", nullptr,
     [](ScriptReader& r, const Words& w, const std::wstring&) { require(r.m_session.load(word(w, 0).c_str())); }},
    {L"unload", nullptr,
     [](ScriptReader& r, const Words& w, const std::wstring&) { require(r.m_session.unload(word(w, 0).c_str())); }},
    {L"declare", nullptr,
     [](ScriptReader&, const Words& w, const std::wstring&) {
         xorxDynamicLinker()->declareModule(word(w, 0).c_str());
     }},
    {L"show", nullptr, [](ScriptReader& r, const Words& w, const std::wstring&) { r.show(w); }},
    {L"expect", nullptr, [](ScriptReader& r, const Words&, const std::wstring& text) { r.expectText(text, true); }},
    {L"reject", nullptr, [](ScriptReader& r, const Words&, const std::wstring& text) { r.expectText(text, false); }},
};

void ScriptReader::run(std::istream& lines, const std::wstring& name, bool isTerminal) {
    XoEdInputQueue& queue = XoEdInputQueue::instance();
    m_name = name;
    m_line = 0;
    queue.setEcho(!isTerminal);
    queue.setSupplier(
        [&, isTerminal](bool mayWait) { return (mayWait || !isTerminal) && readLine(lines, isTerminal); });
    m_session.run();
    queue.setSupplier({});
    m_hasFailed |= !queue.misuses().empty();
    for (const std::wstring& question : XoUiScript::instance().unusedAnswers())
        fail(L"never asked: " + question);
    XoUiScript::instance().clear();
}

void ScriptReader::leaveRest(std::istream& lines) {
    for (std::string line; std::getline(lines, line);) {
        ++m_line;
        if (line.starts_with("%expect "))
            fail(L"the session ended before: " + xoFromUtf8(line));
    }
}

bool ScriptReader::readLine(std::istream& lines, bool isTerminal) {
    if (isTerminal && xoedCommandRunner().isIdle())
        xoutPrint(L"\nCommand: ");
    const auto start = std::chrono::steady_clock::now();
    std::string bytes;
    if (!std::getline(lines, bytes))
        return false;
    if (isTerminal) {
        const auto waited = std::chrono::steady_clock::now() - start;
        m_session.advance(static_cast<int>(std::chrono::duration_cast<std::chrono::milliseconds>(waited).count()));
    }
    ++m_line;
    std::wstring line = xoFromUtf8(bytes);
    if (line.ends_with(L'\r'))
        line.pop_back();
    if (!line.starts_with(L'%') || line.starts_with(L"%%")) {
        m_session.type(line.substr(line.starts_with(L'%') ? 1 : 0) + L"\n");
        m_output += m_session.output();
        if (std::exchange(m_wasChecked, false))
            m_output.clear();
    } else if (line.size() > 1 && line[1] != L' ') {
        obey(line.substr(1));
    }
    return true;
}

void ScriptReader::obey(const std::wstring& text) {
    const size_t end = std::min(text.find(L' '), text.size());
    const std::wstring name = text.substr(0, end);
    const std::wstring rest = text.substr(std::min(end + 1, text.size()));
    for (const Directive& directive : kDirectives) {
        if (name != directive.name)
            continue;
        const auto guarded = [this, line = m_line](const std::function<void()>& work) {
            try {
                work();
            } catch (const BadLine& bad) {
                m_line = line;
                fail(bad.problem);
            }
        };
        if (directive.feed)
            guarded([&] { m_session.feed(directive.feed(wordsOf(rest))); });
        else
            whenReached(
                [this, &directive, guarded, rest] { guarded([&] { directive.act(*this, wordsOf(rest), rest); }); });
        return;
    }
    fail(L"no directive %" + name);
}

// Documents and modules may go: not while the queue or a command of theirs is at work.
void ScriptReader::whenReached(std::function<void()> action) {
    m_session.check([action = std::move(action)] {
        if (xoedCommandRunner().isIdle())
            xoapDocManager()->postToApplicationContext(action);
        else
            action();
    });
}

void ScriptReader::fail(const std::wstring& problem) {
    m_hasFailed = true;
    xoutPrintf(L"\n%s:%d: %s\n", m_name, m_line, problem);
}

// KIND or KIND:PART OF ITS TEXT, then the button, then what its fields get.
void ScriptReader::answer(const Words& words) {
    const std::wstring& what = word(words, 0);
    const size_t colon = std::min(what.find(L':'), what.size());
    XoUiAnswer answer;
    answer.button = codeOf(word(words, 1), kButtons);
    for (size_t i = 2; i < words.size(); ++i) {
        const size_t sign = words[i].find(L'=');
        if (sign == std::wstring::npos)
            throw BadLine{L"NAME=VALUE is wanted"};
        answer.fields[words[i].substr(0, sign)] = words[i].substr(sign + 1);
    }
    XoUiScript::instance().expect(what.substr(0, colon), what.substr(std::min(colon + 1, what.size())), answer);
}

// Expectations that follow one another look at the same output.
void ScriptReader::expectText(const std::wstring& text, bool isWanted) {
    m_output += m_session.output();
    m_wasChecked = true;
    const bool isThere = m_output.find(xoUnescaped(text)) != std::wstring::npos;
    if (isThere != isWanted)
        fail((isWanted ? L"expected: " : L"not expected: ") + text);
}

void ScriptReader::show(const Words& words) {
    const auto lines = describe(word(words, 0), optionalWord(words, 1));
    if (!lines)
        throw BadLine{L"nothing to show"};
    for (const std::wstring& line : *lines)
        xoutPrint(L"\n" + line);
}
