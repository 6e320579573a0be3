#include "layers/standards/ComponentField.h"

#include "layers/LayerTexts.h"
#include "layers/storage/Archives.h"
#include "system/text/Wildcard.h"

XO_SERIAL_BODY(XoZelUkLayerComponentField, CObject, 4)

namespace {

constexpr wchar_t kBackquote = L'`';
constexpr int kSchemaWithDefault = 3, kSchemaWithMustMatch = 4;

bool isWildcard(wchar_t character) {
    return std::wstring_view(L"#@.*?~,`").find(character) != std::wstring_view::npos;
}

bool separatesAlternatives(std::wstring_view pattern, size_t at) {
    return pattern[at] == L',' && !xoIsEscaped(pattern, at);
}

bool isEscapedDelimiterAt(std::wstring_view pattern, size_t at, wchar_t delimiter) {
    return at + 1 < pattern.size() && pattern[at] == kBackquote && pattern[at + 1] == delimiter &&
           !xoIsEscaped(pattern, at);
}

ZelRmCString withoutLeadingEscape(const ZelRmCString& text, wchar_t delimiter) {
    return delimiter && isEscapedDelimiterAt(text, 0, delimiter) ? ZelRmCString(text.substr(1)) : text;
}

}  // namespace

XoZelUkLayerComponentField::XoZelUkLayerComponentField() : m_name(zelText(ZelLayerText::kNewFieldName)) {}

XoZelUkLayerComponentField& XoZelUkLayerComponentField::operator=(const XoZelUkLayerComponentField& other) {
    m_rule = other.m_rule;
    if (m_name.isEmpty())
        m_name = zelText(ZelLayerText::kNewFieldName);
    return *this;
}

void XoZelUkLayerComponentField::setName(const wchar_t* name) {
    if (name)
        m_name = name;
}

uint32_t XoZelUkLayerComponentField::getMaxWidth() const {
    return m_rule.delimiter && m_rule.width > 0 ? m_rule.width - 1 : m_rule.width;
}

void XoZelUkLayerComponentField::setMaxWidth(uint32_t width) {
    m_rule.width = m_rule.delimiter && width < std::numeric_limits<uint32_t>::max() ? width + 1 : width;
}

void XoZelUkLayerComponentField::dropDelimiter() {
    removeOwnDelimiter(m_rule.pattern);
    removeOwnDelimiter(m_rule.defaultValue);
    m_rule.width = getMaxWidth();
    m_rule.delimiter = 0;
}

bool XoZelUkLayerComponentField::setDelimiter(wchar_t delimiter) {
    if (static_cast<uint32_t>(delimiter) > std::numeric_limits<uint8_t>::max())
        return false;
    dropDelimiter();
    m_rule.delimiter = delimiter;
    addOwnDelimiter(m_rule.pattern);
    addOwnDelimiter(m_rule.defaultValue);
    setMaxWidth(m_rule.width);
    return true;
}

void XoZelUkLayerComponentField::replaceTrailingDelimiter(wchar_t leadingDelimiter) {
    if (!leadingDelimiter)
        return dropDelimiter();
    const uint32_t width = getMaxWidth();
    m_rule.delimiter = leadingDelimiter;
    normalizeOwnDelimiter(m_rule.pattern);
    normalizeOwnDelimiter(m_rule.defaultValue);
    setMaxWidth(width);
}

ZelRmCString XoZelUkLayerComponentField::getWcmatch() const {
    ZelRmCString pattern = m_rule.pattern;
    removeOwnDelimiter(pattern);
    return pattern;
}

void XoZelUkLayerComponentField::setWcmatch(const wchar_t* pattern) {
    if (!pattern)
        return;
    m_rule.pattern = pattern;
    addOwnDelimiter(m_rule.pattern);
}

ZelRmCString XoZelUkLayerComponentField::getDefaultValue() const {
    ZelRmCString value = m_rule.defaultValue;
    removeOwnDelimiter(value);
    return value;
}

void XoZelUkLayerComponentField::setDefaultValue(const wchar_t* value) {
    if (!value)
        return;
    m_rule.defaultValue = value;
    addOwnDelimiter(m_rule.defaultValue);
}

ZelRmCString XoZelUkLayerComponentField::getDefaultText() const {
    return withoutLeadingEscape(m_rule.defaultValue, m_rule.delimiter);
}

bool XoZelUkLayerComponentField::matches(const ZelRmCString& text) const {
    if (m_rule.isFixed ? text.size() != m_rule.width : text.size() > m_rule.width)
        return false;
    return m_rule.pattern.isEmpty() || xoWildcardMatch(text, m_rule.pattern, true) == kXoWildcardMatches;
}

void XoZelUkLayerComponentField::addDelimiter(ZelRmCString& pattern, wchar_t delimiter) {
    if (!delimiter)
        return;
    std::wstring result;
    if (isWildcard(delimiter) && !pattern.isEmpty())
        result += kBackquote;
    result += delimiter;
    for (size_t at = 0; at < pattern.size(); ++at) {
        result += pattern[at];
        if (separatesAlternatives(pattern, at))
            result += delimiter;  // Stored patterns escape only the first delimiter.
    }
    pattern = result;
}

void XoZelUkLayerComponentField::removeDelimiter(ZelRmCString& pattern, wchar_t delimiter) {
    if (!delimiter)
        return;
    std::wstring result;
    bool startsAlternative = true;
    for (size_t at = 0; at < pattern.size(); ++at) {
        const bool isLeading = std::exchange(startsAlternative, false);
        const bool isEscapedDelimiter = isEscapedDelimiterAt(pattern, at, delimiter);
        if (isLeading && (isEscapedDelimiter || pattern[at] == delimiter)) {
            at += isEscapedDelimiter ? 1 : 0;
        } else if (!isEscapedDelimiter || isWildcard(delimiter)) {
            result += pattern[at];
            startsAlternative = separatesAlternatives(pattern, at);
        }
    }
    pattern = result;
}

void XoZelUkLayerComponentField::normalizeOwnDelimiter(ZelRmCString& pattern) const {
    removeOwnDelimiter(pattern);
    if (!pattern.isEmpty())
        addOwnDelimiter(pattern);
}

ZelRmCString XoZelUkLayerComponentField::normalizedText(const ZelRmCString& text) const {
    ZelRmCString normalized = text;
    normalizeOwnDelimiter(normalized);
    return withoutLeadingEscape(normalized, m_rule.delimiter);
}

void XoZelUkLayerComponentField::Serialize(CArchive& archive) {
    if (archive.isStoring()) {
        archive << m_name << m_rule.width << m_rule.pattern;
        Zel::writeFlag(archive, m_rule.isOptional);
        Zel::writeFlag(archive, m_rule.isFixed);
        archive << static_cast<uint8_t>(m_rule.delimiter) << m_rule.defaultValue;
        Zel::writeFlag(archive, m_rule.mustMatch);
        return;
    }
    const int schema = Zel::schemaToRead(archive, classRecord);
    archive >> m_name >> m_rule.width >> m_rule.pattern;
    m_rule.isOptional = Zel::readFlag(archive);
    m_rule.isFixed = Zel::readFlag(archive);
    uint8_t delimiter = 0;
    archive >> delimiter;
    m_rule.delimiter = delimiter;
    m_rule.defaultValue.clear();
    if (schema >= kSchemaWithDefault)
        archive >> m_rule.defaultValue;
    m_rule.mustMatch = schema >= kSchemaWithMustMatch && Zel::readFlag(archive);
}
