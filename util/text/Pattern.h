// Text patterns in the usual script syntax:
//
//   abc  .  [a-z]  [^a-z]  \d \w \s  \D \W \S      characters
//   ^  $  \b  \B  (?=...)  (?!...)                 positions; ^ and $ only match at the ends of the whole text
//   a|b  (...)  (?:...)  \1                        alternatives, groups, back references
//   *  +  ?  {2}  {2,}  {2,5}                      greedy repeats; followed by ?, lazy ones
//   \n \r \t \f \v \0 \cX \x41 \u0041              escaped characters
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class ZelPattern {
public:
    static std::optional<ZelPattern> read(std::wstring_view source,
                                          bool ignoreCase);  // no value for an invalid pattern

    struct Span {
        size_t start = std::wstring_view::npos, end = std::wstring_view::npos;
        bool isSet() const { return end != std::wstring_view::npos; }  // false for a group that matched nothing
        std::wstring_view of(std::wstring_view text) const {
            return isSet() ? text.substr(start, end - start) : std::wstring_view();
        }
    };
    using Match = std::vector<Span>;  // the whole match, then each group
    // Returns the matches from left to right, without overlaps.
    std::vector<Match> find(std::wstring_view text, bool onlyFirst = false) const;

    // ---- The compiled pattern ----
    enum class Op : uint8_t {
        Character,
        Set,
        Begin,
        End,
        WordEdge,
        InsideOrOutside,
        Save,
        SameAsGroup,
        Either,
        Jump,
        Run,
        LoopStart,
        Loop,
        LoopEnd,
        ForgetGroups,
        Ahead,
        NotAhead,
        Done
    };
    struct Instruction {
        Op op;
        int32_t value = 0;            // a character, or the index of a set, group, register or loop
        int32_t length = 0;           // the number of instructions to skip, or of groups to reset
        int32_t least = 0, most = 0;  // the number of repeats
        bool isLazy = false;
    };
    using Code = std::vector<Instruction>;
    struct CharacterSet {
        struct Range {
            wchar_t first, last;
        };
        std::vector<Range> ranges;
        bool isNegated = false;
    };

private:
    friend class PatternReader;
    friend class PatternMatcher;
    Code m_code;
    std::vector<CharacterSet> m_sets;
    int m_groups = 0, m_loops = 0;
    bool m_ignoresCase = false;
};
