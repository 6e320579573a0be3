/*
 * Runs a stored pattern over a text to test it, to replace in it or to keep its matches. Each
 * search goes through start(), which empties the match list and compiles the pattern again, so a
 * changed pattern or option takes effect with the next search. execute then fills m_matches, and
 * the getters read it by index through found(). A match handed out as an automation object holds
 * its own copy of the characters, so it outlives the list.
 */
#include "util/text/RegularExpression.h"

namespace {

class FoundMatch final : public XoAutomationObject<FoundMatch, IRegularExpressionMatch> {
public:
    FoundMatch(int firstIndex, std::wstring value) : m_firstIndex(firstIndex), m_value(std::move(value)) {}

    static std::span<const XoAutomationProperty<FoundMatch>> properties() {
        // Static, so the returned span stays valid after the call.
        static constexpr XoAutomationProperty<FoundMatch> kProperties[] = {
            {L"Value", 0, [](const FoundMatch& match, XoVariant& value) { return give(match.m_value, value); }},
            {L"FirstIndex", 1,
             [](const FoundMatch& match, XoVariant& value) { return give(match.m_firstIndex, value); }},
            {L"Length", 2,
             [](const FoundMatch& match, XoVariant& value) {
                 return give(static_cast<int32_t>(match.m_value.size()), value);
             }},
        };
        return kProperties;
    }

private:
    static HRESULT give(const XoVariant& from, XoVariant& to) {
        to = from;
        return S_OK;
    }

    int32_t m_firstIndex;
    std::wstring m_value;
};

// A view can't be built from a null pointer, so null counts as an empty text. A null replacement
// therefore deletes the matches.
std::wstring_view asView(const wchar_t* text) {
    return text ? std::wstring_view(text) : std::wstring_view();
}

// Reads the group number at `at`, after a dollar sign, and moves `at` past it. Uses two digits only if that group
// exists. Returns 0 if there is no group number.
size_t takeGroup(std::wstring_view replacement, size_t& at, size_t groups) {
    size_t group = 0, length = 0;
    // `length` grows only when the digits so far name an existing group. With 3 groups, $12 gives
    // group 1 and leaves the 2 as text, $03 gives group 3, and $0 or $7 gives 0 and leaves `at`
    // where it was.
    for (size_t i = 0, value = 0; i < 2 && at + i < replacement.size(); ++i) {
        const wchar_t c = replacement[at + i];
        if (c < L'0' || c > L'9')
            break;
        value = value * 10 + static_cast<size_t>(c - L'0');
        if (value > 0 && value <= groups) {
            group = value;
            length = i + 1;
        }
    }
    at += length;
    return group;
}

void appendReplacement(std::wstring& result, std::wstring_view replacement, std::wstring_view text,
                       const ZelPattern::Match& match) {
    for (size_t i = 0; i < replacement.size();) {
        const wchar_t c = replacement[i++];
        // A dollar sign at the very end has no kind and is copied as it is. So is one before a
        // character without a meaning here; the next round then copies that character.
        const wchar_t kind = c == L'$' && i < replacement.size() ? replacement[i] : L'\0';
        if (kind == L'$' || kind == L'&' || kind == L'`' || kind == L'\'') {
            ++i;
            result += kind == L'$'   ? L"$"
                      : kind == L'&' ? match[0].of(text)
                      : kind == L'`' ? text.substr(0, match[0].start)
                                     : text.substr(match[0].end);
        } else if (const size_t group = kind ? takeGroup(replacement, i, match.size() - 1) : 0) {
            result += match[group].of(text);
        } else {
            result += c;
        }
    }
}

}  // namespace

void ZelRegularExpression::setPattern(const wchar_t* pattern) {
    if (pattern)
        m_pattern = pattern;
}

std::optional<ZelPattern> ZelRegularExpression::start() {
    m_matches.clear();
    return ZelPattern::read(m_pattern, m_ignoresCase);
}

bool ZelRegularExpression::test(const wchar_t* text) {
    const auto pattern = start();
    return pattern && !pattern->find(asView(text), true).empty();
}

const wchar_t* ZelRegularExpression::replace(const wchar_t* text, const wchar_t* replacement, ZelRmCString& result) {
    const auto pattern = start();
    const std::wstring_view source = asView(text);
    std::wstring replaced;  // `result` can be the same object as the text
    if (pattern) {
        size_t taken = 0;
        // Matches come in order and don't overlap, so `taken` never passes the next start. With
        // the pattern \d, the text a1b2 and the replacement <$&>, the two rounds append a<1> and
        // b<2>.
        for (const ZelPattern::Match& match : pattern->find(source, !m_isGlobal)) {
            replaced += source.substr(taken, match[0].start - taken);
            appendReplacement(replaced, asView(replacement), source, match);
            taken = match[0].end;
        }
        // The rest after the last match, or the whole text if there was no match.
        replaced += source.substr(taken);
    }
    result = std::move(replaced);
    return result.c_str();
}

bool ZelRegularExpression::execute(const wchar_t* text) {
    const auto pattern = start();
    if (!pattern)
        return false;
    // Stores a copy of the matched characters, since the caller's text may be gone when the
    // getters run. The groups are not kept.
    for (const ZelPattern::Match& match : pattern->find(asView(text), !m_isGlobal))
        m_matches.push_back({static_cast<int>(match[0].start), ZelRmCString(match[0].of(asView(text)))});
    // Also true if nothing was found; matchCount() is then 0.
    return true;
}

const ZelRegularExpression::Found* ZelRegularExpression::found(int index) const {
    // Points into m_matches, so it is valid only until the next test, replace or execute.
    return index >= 0 && index < matchCount() ? &m_matches[static_cast<size_t>(index)] : nullptr;
}

bool ZelRegularExpression::getMatch(int index, XoComPtr<IDispatch>& match) const {
    const Found* const found = this->found(index);
    match = found ? XoComPtr<IDispatch>(new FoundMatch(found->firstIndex, found->value)) : nullptr;
    return found;
}
int ZelRegularExpression::getMatchFirstIndex(int index) const {
    const Found* const found = this->found(index);
    return found ? found->firstIndex : -1;
}
int ZelRegularExpression::getMatchLength(int index) const {
    const Found* const found = this->found(index);
    // A match can be empty, so 0 is a real length and only -1 means that there is no such match.
    return found ? static_cast<int>(found->value.size()) : -1;
}
const wchar_t* ZelRegularExpression::getMatchValue(int index, ZelRmCString& value) const {
    const Found* const found = this->found(index);
    value = found ? found->value : ZelRmCString();
    return value.c_str();
}
