#include "host/ed/script/ScriptArguments.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputWait.h"

namespace {

constexpr std::wstring_view kLast = L"last";

constexpr wchar_t kQuote = L'"';

// Returns whether the text has a blank there, or ends.
bool isWordEnd(const std::wstring& text, size_t index) {
    return index >= text.size() || std::iswspace(text[index]);
}

// Returns the index of the quotation mark that ends a quoted part, or npos.
size_t closingQuote(const std::wstring& text, size_t from) {
    size_t at = text.find(kQuote, from);
    while (at != std::wstring::npos && !isWordEnd(text, at + 1))
        at = text.find(kQuote, at + 1);
    return at;
}

// Whether the word is the beginning of a field "NAME=VALUE".
bool beginsField(const std::wstring& word) {
    const size_t sign = word.find(L'=');
    return sign != std::wstring::npos && sign > 0;
}

// Returns an empty list unless the text consists of finite numbers separated by commas.
std::vector<double> finiteNumbers(const std::wstring& text) {
    std::vector<double> numbers;
    wchar_t* end = nullptr;
    for (const wchar_t* at = text.c_str();; at = end + 1) {
        numbers.push_back(std::wcstod(at, &end));
        if (end == at || !std::isfinite(numbers.back()) || (*end && *end != L','))
            return {};
        if (!*end)
            return numbers;
    }
}

// `offset` is empty, or a minus sign and the number of entities to go back.
XoDbObjectId entityFromEnd(const std::wstring& offset) {
    wchar_t* end = nullptr;
    const int64_t steps = std::wcstoll(offset.c_str(), &end, 10);
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(&xoScriptDrawing()));
    const XoDbObjectIdArray ids = space ? space->entityIds() : XoDbObjectIdArray();
    return *end || steps > 0 || steps <= -ids.length() ? XoDbObjectId() : *(ids.end() - 1 + steps);
}

XoDbObjectId objectOfHandle(const std::wstring& handle) {
    wchar_t* end = nullptr;
    const uint64_t value = std::wcstoull(handle.c_str(), &end, 16);
    return handle.empty() || *end ? XoDbObjectId() : xoScriptDrawing().idOfHandle(XoDbHandle(value));
}

}  // namespace

XoScriptArguments::XoScriptArguments(std::wstring text) : m_text(std::move(text)), m_words(split(m_text)) {}

std::vector<XoScriptArguments::Word> XoScriptArguments::split(const std::wstring& text) {
    std::vector<Word> words;
    for (size_t at = 0; at < text.size(); ++at) {
        if (isWordEnd(text, at))
            continue;
        Word word{{}, at};
        for (; !isWordEnd(text, at); ++at) {
            const bool mayOpen =
                at == word.begin || (text[at - 1] == L'=' && word.text.find(L'=') == word.text.size() - 1);
            const size_t close = mayOpen && text[at] == kQuote ? closingQuote(text, at + 1) : std::wstring::npos;
            if (close == std::wstring::npos) {
                word.text += text[at];
            } else {
                word.text += text.substr(at + 1, close - at - 1);
                at = close;
            }
        }
        word.end = at;
        words.push_back(std::move(word));
    }
    return words;
}

std::wstring XoScriptArguments::asWritten(size_t firstIndex, size_t endIndex) const {
    const size_t begin = m_words[firstIndex].begin;
    return m_text.substr(begin, m_words[endIndex - 1].end - begin);
}

XoScriptArguments XoScriptArguments::withoutFirst() const {
    const std::wstring trimmed = xoTrimmed(m_text);
    return XoScriptArguments(xoTrimmed(trimmed.substr(std::min(trimmed.find(L' '), trimmed.size()))));
}

const std::wstring& XoScriptArguments::word(size_t index) const {
    if (index >= m_words.size())
        throw XoScriptError{L"a value is missing; %help lists what belongs there"};
    return m_words[index].text;
}

std::wstring XoScriptArguments::optionalWord(size_t index) const {
    return index < m_words.size() ? m_words[index].text : std::wstring();
}

std::wstring XoScriptArguments::rest(size_t firstIndex) const {
    return firstIndex + 1 < m_words.size() ? asWritten(firstIndex, m_words.size()) : word(firstIndex);
}

std::vector<std::pair<std::wstring, std::wstring>> XoScriptArguments::fields(size_t firstIndex) const {
    std::vector<std::pair<std::wstring, std::wstring>> fields;
    for (size_t first = firstIndex, end = 0; first < m_words.size(); first = end) {
        end = first + 1;
        while (end < m_words.size() && !beginsField(m_words[end].text))
            ++end;
        const std::wstring field = end == first + 1 ? m_words[first].text : asWritten(first, end);
        if (!beginsField(field) || (end > first + 1 && field.front() == kQuote))
            throw XoScriptError{L"expected NAME=VALUE in place of " + field};
        const size_t sign = field.find(L'=');
        const std::wstring value = field.substr(sign + 1);
        fields.emplace_back(field.substr(0, sign), end == first + 1 ? value : xoTrimmed(value));
    }
    return fields;
}

bool XoScriptArguments::isOn(size_t index) const {
    if (word(index) != L"on" && word(index) != L"off")
        throw XoScriptError{L"expected on or off"};
    return word(index) == L"on";
}

int64_t XoScriptArguments::integer(size_t index) const {
    const std::wstring& text = word(index);
    wchar_t* end = nullptr;
    const int64_t value = std::wcstoll(text.c_str(), &end, 0);
    if (text.empty() || *end)
        throw XoScriptError{L"not a number: " + text};
    return value;
}

double XoScriptArguments::real(size_t index) const {
    const std::vector<double> numbers = finiteNumbers(word(index));
    if (numbers.size() != 1)
        throw XoScriptError{L"not a number: " + word(index)};
    return numbers.front();
}

XoGePoint3d XoScriptArguments::point(size_t index) const {
    xoScriptDocument();  // Without a drawing there is no UCS.
    return XoEdCursor::toWorld(cursorPoint(index));
}

XoEdCursorPoint XoScriptArguments::cursorPoint(size_t index) const {
    const std::vector<double> numbers = finiteNumbers(word(index));
    if (numbers.size() == 2)
        return {numbers[0], numbers[1]};
    if (numbers.size() == 3)
        return {numbers[0], numbers[1], numbers[2]};
    throw XoScriptError{L"not a point: " + word(index)};
}

XoGeVector3d XoScriptArguments::direction(size_t index) const {
    const std::vector<double> numbers = finiteNumbers(word(index));
    const XoGeVector3d vector = numbers.size() == 3 ? XoGeVector3d(numbers[0], numbers[1], numbers[2]) : XoGeVector3d();
    if (vector.isZeroLength() || !std::isfinite(vector.lengthSqrd()))
        throw XoScriptError{L"not a direction: " + word(index)};
    return vector;
}

XoDbObjectId XoScriptArguments::object(size_t index) const {
    const std::wstring& text = word(index);
    const XoDbObjectId id = text.starts_with(kLast) ? entityFromEnd(text.substr(kLast.size())) : objectOfHandle(text);
    if (id.isNull())
        throw XoScriptError{L"no object " + text};
    return id;
}

XoDbObjectIdArray XoScriptArguments::objects(size_t firstIndex) const {
    XoDbObjectIdArray ids;
    for (size_t i = firstIndex; i < count(); ++i)
        ids.append(object(i));
    return ids;
}

void xoScriptRequire(Volo::ErrorStatus status) {
    if (status != Volo::ErrorStatus::Ok)
        throw XoScriptError{voloErrorStatusText(status)};
}

XoApDocument& xoScriptDocument() {
    XoApDocument* const document = xoapCurrentDocument();
    if (!document)
        throw XoScriptError{L"no drawing is open"};
    return *document;
}

XoDbDatabase& xoScriptDrawing() {
    return *xoScriptDocument().database();
}

void xoScriptChangeDrawing(const std::function<void(XoDbDatabase&)>& change) {
    XoDbDatabase& drawing = xoScriptDrawing();
    std::optional<XoScriptError> failure;  // The runner would swallow the exception.
    xoScriptRequire(xoedCommandRunner().runAs(L"#DIRECTIVE", L"DIRECTIVE", [&] {
        try {
            change(drawing);
        } catch (const XoScriptError& error) {
            failure = error;
        }
    }));
    if (failure)
        throw *failure;
}

XoDbObjectId xoScriptAppend(std::unique_ptr<XoDbEntity> entity) {
    const XoDbOpened<XoDbBlockTableRecord> space(currentSpaceId(&xoScriptDrawing()), XoDb::OpenMode::ForWrite);
    xoScriptRequire(space.status());
    XoDbObjectId id;
    xoScriptRequire(space->append(entity.get(), id));
    entity.release()->close();
    return id;
}
