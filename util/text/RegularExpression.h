// Called only by other modules.
#pragma once

#include "system/com/Automation.h"
#include "system/text/Text.h"
#include "util/text/Pattern.h"

// A match of a pattern in a text. Its automation properties are "Value", "FirstIndex" and "Length".
class IRegularExpressionMatch : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid{"{3F4DACA1-160D-11D2-A8E9-00104B365C9F}"};
};

// Finds and replaces the matches of a pattern. Pattern.h describes the syntax. An invalid pattern matches nothing; no
// call reports an error.
class ZelRegularExpression {
public:
    explicit ZelRegularExpression(const wchar_t* pattern = nullptr) : m_pattern(pattern) {}
    virtual ~ZelRegularExpression() = default;

    const wchar_t* getPattern(ZelRmCString& pattern) const { return (pattern = m_pattern).c_str(); }
    void setPattern(const wchar_t* pattern);  // ignores null
    // Both options are on by default. Without `global`, only the first match is used.
    bool getGlobal() const { return m_isGlobal; }
    void setGlobal(bool global) { m_isGlobal = global; }
    bool getIgnoreCase() const { return m_ignoresCase; }
    void setIgnoreCase(bool ignoreCase) { m_ignoresCase = ignoreCase; }

    // Each of these three clears the stored matches; only `execute` stores new ones.
    bool test(const wchar_t* text);
    // In the replacement, $1 to $99 are groups, $& is the match, $` and $' are the text before and after it, and $$ is
    // a dollar sign. The result is empty if the pattern is invalid.
    const wchar_t* replace(const wchar_t* text, const wchar_t* replacement, ZelRmCString& result);
    bool execute(const wchar_t* text);  // false only if the pattern is invalid

    int matchCount() const { return static_cast<int>(m_matches.size()); }
    // For an invalid index, these return false and null, -1, or an empty text.
    bool getMatch(int index, XoComPtr<IDispatch>& match) const;
    int getMatchFirstIndex(int index) const;
    int getMatchLength(int index) const;
    const wchar_t* getMatchValue(int index, ZelRmCString& value) const;

private:
    struct Found {
        int firstIndex;
        ZelRmCString value;
    };
    const Found* found(int index) const;
    std::optional<ZelPattern> start();

    ZelRmCString m_pattern;
    bool m_ignoresCase = true, m_isGlobal = true;
    std::vector<Found> m_matches;
};
