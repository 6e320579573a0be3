#include "host/ed/script/ScriptArguments.h"

#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/ed/CommandRunner.h"
#include "host/ed/input/InputWait.h"

namespace {

constexpr std::wstring_view kLast = L"last";

std::vector<std::wstring> splitWords(const std::wstring& text) {
    std::vector<std::wstring> words;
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

XoScriptArguments::XoScriptArguments(std::wstring text) : m_text(std::move(text)), m_words(splitWords(m_text)) {}

XoScriptArguments XoScriptArguments::withoutFirst() const {
    const std::wstring trimmed = xoTrimmed(m_text);
    return XoScriptArguments(xoTrimmed(trimmed.substr(std::min(trimmed.find(L' '), trimmed.size()))));
}

const std::wstring& XoScriptArguments::word(size_t index) const {
    if (index >= m_words.size())
        throw XoScriptError{L"a value is missing"};
    return m_words[index];
}

std::wstring XoScriptArguments::optionalWord(size_t index) const {
    return index < m_words.size() ? m_words[index] : std::wstring();
}

std::optional<std::wstring> XoScriptArguments::option(std::wstring_view name) const {
    for (const std::wstring& candidate : m_words) {
        const size_t sign = candidate.find(L'=');
        if (sign != std::wstring::npos && xoEqualNoCase(candidate.substr(0, sign), name))
            return candidate.substr(sign + 1);
    }
    return std::nullopt;
}

std::pair<std::wstring, std::wstring> XoScriptArguments::assignment(size_t index) const {
    const std::wstring& text = word(index);
    const size_t sign = text.find(L'=');
    if (sign == std::wstring::npos)
        throw XoScriptError{L"expected NAME=VALUE"};
    return {text.substr(0, sign), text.substr(sign + 1)};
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
