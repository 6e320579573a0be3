// A pattern is compiled to a small program, which the matcher runs from each position of the text in turn. Where there
// are several ways to go on, it takes the preferred one and pushes the others on a stack, to which it backtracks when
// something doesn't match. Registers (the groups' matches and the loops' counts) are changed in place, so the stack
// also holds their old values. The stack is on the heap: long texts need memory, but can't overflow the call stack.
//
//   a|b      Either  a  Jump  b              Either: continues, and jumps when backtracking
//   x*       Run     x                       for single characters, with one stack entry for the whole run
//   (ab)*    LoopStart  Loop  ForgetGroups  Save ab Save  LoopEnd
#include "util/text/Pattern.h"

#include "system/text/Text.h"

using Op = ZelPattern::Op;
using Instruction = ZelPattern::Instruction;
using Code = ZelPattern::Code;
using CharacterSet = ZelPattern::CharacterSet;
using Range = CharacterSet::Range;

namespace {

// Means "no upper limit" in `most`. number() also stops counting here, so `a{2,99999999999}` reads
// as `a{2,}`.
constexpr int32_t kEndless = std::numeric_limits<int32_t>::max();
// Groups are read by recursion, from group() through alternatives(), sequence() and element(), so
// this bounds the call stack that a pattern can use up.
constexpr int kDeepestNesting = 200;
constexpr wchar_t kLastCharacter = 0x10FFFF;

// These tables must stay in ascending order, because allBut() walks them once from start to end.
const std::vector<Range> kDigits = {{L'0', L'9'}};
const std::vector<Range> kWord = {{L'0', L'9'}, {L'A', L'Z'}, {L'_', L'_'}, {L'a', L'z'}};
const std::vector<Range> kSpace = {{9, 13},          {L' ', L' '},     {0xA0, 0xA0},     {0x1680, 0x1680},
                                   {0x2000, 0x200A}, {0x2028, 0x2029}, {0x202F, 0x202F}, {0x205F, 0x205F},
                                   {0x3000, 0x3000}, {0xFEFF, 0xFEFF}};

// Collects the gaps between the ranges. For kDigits they are 0 to '/' and ':' to kLastCharacter.
std::vector<Range> allBut(const std::vector<Range>& ranges) {  // the ranges must be in ascending order
    std::vector<Range> rest;
    wchar_t next = 0;
    for (const Range& range : ranges) {
        if (next < range.first)
            rest.push_back({next, range.first - 1});
        next = range.last + 1;
    }
    rest.push_back({next, kLastCharacter});
    return rest;
}

bool holds(const std::vector<Range>& ranges, wchar_t c) {
    return std::any_of(ranges.begin(), ranges.end(), [c](const Range& r) { return c >= r.first && c <= r.last; });
}

// Returns -1 for what is no digit in `base`. The 99 is above the bases used here, 8, 10 and 16, so
// other characters fail the same comparison as a digit that is too large, like 8 in octal.
int digitValue(wchar_t c, int base) {
    const int value = c >= L'0' && c <= L'9'   ? c - L'0'
                      : c >= L'a' && c <= L'f' ? c - L'a' + 10
                      : c >= L'A' && c <= L'F' ? c - L'A' + 10
                                               : 99;
    return value < base ? value : -1;
}

void append(Code& code, const Code& more) {
    code.insert(code.end(), more.begin(), more.end());
}

}  // namespace

// Reads the source by recursive descent and returns it as pieces of code. Their jumps are
// relative, so a piece can be put into a larger one without being adjusted. Sets and the number of
// loops go straight into the pattern, which is therefore not usable if read() returns false.
class PatternReader {
public:
    PatternReader(std::wstring_view source, ZelPattern& pattern) : m_source(source), m_pattern(pattern) {
        countGroups();
    }
    bool read() {
        m_pattern.m_code = alternatives();
        m_pattern.m_code.push_back({Op::Done});
        m_pattern.m_groups = m_groups;
        return m_isValid && isAtEnd();  // otherwise there is a ")" too many
    }

private:
    bool isAtEnd() const { return m_at >= m_source.size(); }
    // Gives '\0' past the end, so that callers can look ahead without a check of their own.
    wchar_t peek(size_t ahead = 0) const { return m_at + ahead < m_source.size() ? m_source[m_at + ahead] : L'\0'; }
    bool take(std::wstring_view text) {
        const bool isThere = m_source.substr(std::min(m_at, m_source.size())).starts_with(text);
        if (isThere)
            m_at += text.size();
        return isThere;
    }
    // Moving to the end of the source makes sequence() and alternatives() stop by themselves, so
    // callers needn't pass the failure on. What they still return doesn't matter, since read()
    // then returns false.
    Code fail() {
        m_isValid = false;
        m_at = m_source.size();
        return {};
    }

    // Groups are counted before reading, because a back reference is only valid if its group exists, even later on.
    void countGroups() {
        // A bracket in a set is an ordinary character, so `[(]` opens no group. "(?" isn't counted
        // either. If no "=", "!" or ":" follows, group() does number it, but then its "?" has
        // nothing to repeat and the pattern is refused.
        bool isInSet = false;
        for (size_t i = 0; i < m_source.size(); ++i) {
            const wchar_t c = m_source[i];
            if (c == L'\\')
                ++i;
            else if (c == L'[' || c == L']')
                isInSet = c == L'[';
            else if (c == L'(' && !isInSet && !m_source.substr(i + 1).starts_with(L'?'))
                ++m_groupsInAll;
        }
    }

    Code alternatives() {
        std::vector<Code> parts = {sequence()};
        while (take(L"|"))
            parts.push_back(sequence());
        // The total size is needed first, because each Jump leads to the end of the whole. Each
        // alternative but the last has an Either before it and a Jump behind it. For `a|b` that
        // makes 4 instructions: Either with length 2, a, Jump with length 1, b.
        size_t size = 0;
        for (const Code& part : parts)
            size += part.size() + 2;
        size -= 2;
        Code code;
        code.reserve(size);
        for (const Code& part : parts) {
            const bool isLast = &part == &parts.back();
            if (!isLast)
                code.push_back({.op = Op::Either, .length = static_cast<int32_t>(part.size() + 1)});
            append(code, part);
            if (!isLast)
                code.push_back({.op = Op::Jump, .length = static_cast<int32_t>(size - code.size() - 1)});
        }
        return code;
    }

    Code sequence() {
        Code code;
        while (!isAtEnd() && peek() != L'|' && peek() != L')') {
            // Groups with a higher number than this were opened inside the element, and repeated()
            // has them forgotten at the start of each round.
            const int groupsBefore = m_groups;
            const Code one = element();
            append(code, repeated(one, groupsBefore));
        }
        return code;
    }

    // Must not be called at the end of the source, which sequence() checks. A "{", "}" or "]" that
    // arrives here is an ordinary character.
    Code element() {
        const wchar_t c = m_source[m_at++];
        switch (c) {
            case L'(':
                return group();
            case L'[':
                return set();
            case L'\\':
                return escape();
            case L'.':
                // The dot is a negated set with only the line feed in it, so it does match a
                // carriage return.
                return setOf({{L'\n', L'\n'}}, true);
            case L'^':
                return {{Op::Begin}};
            case L'$':
                return {{Op::End}};
            case L'*':
            case L'+':
            case L'?':
                return fail();  // nothing to repeat
            default:
                return character(c);
        }
    }

    Code character(wchar_t c) const {
        return {{.op = Op::Character, .value = m_pattern.m_ignoresCase ? xoUpper({&c, 1})[0] : c}};
    }
    // Ranges stay as they were written even if case is ignored, unlike single characters, because
    // fits() tries both cases. The instruction holds only the index of the set.
    Code setOf(std::vector<Range> ranges, bool isNegated = false) {
        m_pattern.m_sets.push_back({std::move(ranges), isNegated});
        return {{.op = Op::Set, .value = static_cast<int32_t>(m_pattern.m_sets.size() - 1)}};
    }

    Code group() {
        if (++m_depth > kDeepestNesting)
            return fail();
        const bool isAhead = take(L"?="), isNotAhead = !isAhead && take(L"?!");
        const bool isPlain = !isAhead && !isNotAhead && take(L"?:");
        const bool isCounted = !isAhead && !isNotAhead && !isPlain;
        // Numbered before its inside is read, so groups count by their opening bracket: in
        // `((a)b)` the outer group is 1 and the inner one 2.
        const int number = isCounted ? ++m_groups : 0;
        Code inside = alternatives();
        --m_depth;
        if (!take(L")"))
            return fail();
        // Adds no instruction of its own, so `(?:a)*` still becomes a simple Run.
        if (isPlain)
            return inside;
        Code code;
        if (isCounted) {
            code.push_back({.op = Op::Save, .value = 2 * number});
            append(code, inside);
            code.push_back({.op = Op::Save, .value = 2 * number + 1});
        } else {
            // lookAhead() runs the inside as a program of its own, which therefore needs its own
            // Done. The length covers both, so that step() can skip them.
            code.push_back(
                {.op = isAhead ? Op::Ahead : Op::NotAhead, .length = static_cast<int32_t>(inside.size() + 1)});
            append(code, inside);
            code.push_back({Op::Done});
        }
        return code;
    }

    // Returns the characters of a class such as \d, given its letter.
    static std::optional<std::vector<Range>> kindOf(wchar_t letter) {
        switch (letter) {
            case L'd':
                return kDigits;
            case L'D':
                // Written out as ranges instead of using isNegated, because in a set such as
                // `[\Da]` the class is only one of several members.
                return allBut(kDigits);
            case L'w':
                return kWord;
            case L'W':
                return allBut(kWord);
            case L's':
                return kSpace;
            case L'S':
                return allBut(kSpace);
            default:
                return std::nullopt;
        }
    }

    Code escape() {
        if (isAtEnd())
            return fail();
        if (const auto kind = kindOf(peek())) {
            ++m_at;
            return setOf(*kind);
        }
        if (take(L"b"))
            return {{Op::WordEdge}};
        if (take(L"B"))
            return {{Op::InsideOrOutside}};
        // A number is a back reference only if that many groups exist. Otherwise it is read again
        // from its first digit: without any groups, `\12` is octal for character 10, and `\8` is
        // just an 8.
        if (peek() >= L'1' && peek() <= L'9') {
            const size_t start = m_at;
            const int number = this->number();
            if (number <= m_groupsInAll)
                return {{.op = Op::SameAsGroup, .value = number}};
            m_at = start;
        }
        return character(escapedCharacter());
    }

    wchar_t escapedCharacter() {
        const wchar_t c = m_source[m_at++];
        switch (c) {
            case L'n':
                return L'\n';
            case L'r':
                return L'\r';
            case L't':
                return L'\t';
            case L'f':
                return L'\f';
            case L'v':
                return L'\v';
            case L'c':
                // `\cJ` gives 74 % 32 = 10, the line feed. If no letter follows, the result is a
                // plain c.
                return std::iswalpha(static_cast<wint_t>(peek())) ? m_source[m_at++] % 32 : c;
            case L'x':
                return coded(16, 2, 2, c);
            case L'u':
                return coded(16, 4, 4, c);
            default:
                if (digitValue(c, 8) < 0)
                    return c;
                // The digit already taken is the first of the octal number, so it is given back
                // for coded(). `\101` becomes 65, an A.
                --m_at;
                return coded(8, 1, 3, c);
        }
    }
    // Takes up to `mostDigits` digits, but moves on only if there are at least `fewestDigits`.
    // `\x41` gives 65, while `\x4z` gives the x and leaves "4z" to be read as ordinary text.
    wchar_t coded(int base, int fewestDigits, int mostDigits, wchar_t otherwise) {
        int digits = 0, value = 0;
        while (digits < mostDigits && digitValue(peek(static_cast<size_t>(digits)), base) >= 0)
            value = value * base + digitValue(peek(static_cast<size_t>(digits++)), base);
        if (digits < fewestDigits)
            return otherwise;
        m_at += static_cast<size_t>(digits);
        return value;
    }

    Code set() {
        std::vector<Range> ranges;
        const bool isNegated = take(L"^");
        // A "]" right at the start already closes the set, so `[]` matches no character and `[^]`
        // matches any.
        while (!take(L"]")) {
            const auto first = setMember(ranges);
            if (!m_isValid)
                return {};
            // A "-" makes a range only between two members, and only if the first is a single
            // character. In `[\d-z]` and `[a-]` it is left for the next round, which adds it as an
            // ordinary member.
            if (!first || peek() != L'-' || peek(1) == L']' || peek(1) == L'\0')
                continue;
            ++m_at;
            // setMember() adds the end by itself too, so `[a-z]` holds a, z and a to z. Such
            // overlaps don't matter to holds(). If a class follows, as in `[a-\d]`, the "-" stands
            // for itself.
            const auto last = setMember(ranges);
            if (!last)
                ranges.push_back({L'-', L'-'});
            else if (*last < *first)
                return fail();
            else
                ranges.push_back({*first, *last});
        }
        return setOf(std::move(ranges), isNegated);
    }
    // Adds the next member of the set. Returns it if it is a single character, which can begin or end a range.
    std::optional<wchar_t> setMember(std::vector<Range>& ranges) {
        if (isAtEnd()) {
            fail();
            return std::nullopt;
        }
        wchar_t c = m_source[m_at++];
        if (c == L'\\' && !isAtEnd()) {
            if (const auto kind = kindOf(peek())) {
                ++m_at;
                ranges.insert(ranges.end(), kind->begin(), kind->end());
                return std::nullopt;
            }
            // In a set `\b` is a backspace. Outside, escape() has already taken it as a word edge.
            c = take(L"b") ? L'\b' : escapedCharacter();
        }
        ranges.push_back({c, c});
        return c;
    }

    int32_t number() {
        int64_t value = 0;
        // The value is 64 bits wide, so the next digit can't overflow it before it is cut to
        // kEndless.
        while (peek() >= L'0' && peek() <= L'9')
            value = std::min<int64_t>(value * 10 + (m_source[m_at++] - L'0'), kEndless);
        return static_cast<int32_t>(value);
    }

    struct Repeat {
        int32_t least, most;
    };
    std::optional<Repeat> repeat() {
        if (take(L"*"))
            return Repeat{0, kEndless};
        if (take(L"+"))
            return Repeat{1, kEndless};
        if (take(L"?"))
            return Repeat{0, 1};
        const size_t start = m_at;
        // A count needs a digit right after the "{" and a "}" at its end. `x{,3}` lacks the first
        // and `x{2` the second, so both are read as text.
        if (take(L"{") && digitValue(peek(), 10) >= 0) {
            Repeat repeat = {number(), 0};
            // Without a comma both limits are the same: `{3}` means exactly 3, and `{3,}` means 3
            // or more.
            repeat.most = repeat.least;
            if (take(L","))
                repeat.most = digitValue(peek(), 10) >= 0 ? number() : kEndless;
            if (take(L"}"))
                return repeat;
        }
        m_at = start;  // an ordinary character
        return std::nullopt;
    }

    Code repeated(const Code& body, int groupsBefore) {
        const auto repeat = this->repeat();
        if (!repeat)
            return body;
        if (repeat->most < repeat->least)
            return fail();
        // This also takes the "?" that makes the repeat lazy, before the two forms part, so it
        // works for both.
        Instruction head = {.op = Op::Run, .least = repeat->least, .most = repeat->most, .isLazy = take(L"?")};
        // For a single character or set, takeRun() and goBack() expect that instruction directly
        // behind the Run.
        if (body.size() == 1 && (body[0].op == Op::Character || body[0].op == Op::Set))
            return {head, body[0]};

        head.op = Op::Loop;
        head.value = m_pattern.m_loops++;
        // The length covers ForgetGroups, the body and LoopEnd. In `(ab)*` the body has 4
        // instructions, so it is 6: Loop at 1 leaves to 2 + 6 = 8, and LoopEnd at 7 returns to 7 -
        // 6 = 1.
        head.length = static_cast<int32_t>(body.size() + 2);
        Code code = {{.op = Op::LoopStart, .value = head.value}, head};
        // In `(a)(b(c))*` there was 1 group before the repeated element and there are 3 after it,
        // so 2 groups from number 2 on are forgotten.
        code.push_back({.op = Op::ForgetGroups, .value = groupsBefore + 1, .length = m_groups - groupsBefore});
        append(code, body);
        code.push_back({.op = Op::LoopEnd, .value = head.value, .length = head.length, .least = head.least});
        return code;
    }

    std::wstring_view m_source;
    ZelPattern& m_pattern;
    size_t m_at = 0;
    // m_groups counts the groups opened so far and so gives the next number. m_groupsInAll is
    // complete before reading starts.
    int m_groups = 0, m_groupsInAll = 0, m_depth = 0;
    bool m_isValid = true;
};

// Runs the code of one pattern on one text. The same object serves many start positions, as
// matchAt() resets the registers and the stack. It refers to the pattern and the text without
// copying them, so both must outlive it.
class PatternMatcher {
public:
    // If the pattern ignores case, its characters are in upper case, and the text must be too.
    PatternMatcher(const ZelPattern& pattern, std::wstring_view text) : m_pattern(pattern), m_text(text) {}

    // Returns whether the pattern matches at `start`.
    bool matchAt(size_t start, ZelPattern::Match& match) {
        // With one group and one loop there are 6 registers: 0 and 1 stay unused, 2 and 3 are the
        // group's start and end, 4 is the loop's count and 5 the start of its current round.
        m_registers.assign(static_cast<size_t>(2 * (m_pattern.m_groups + 1 + m_pattern.m_loops)), kUnset);
        m_stack.clear();
        if (!run(0, start))
            return false;
        match.assign(static_cast<size_t>(m_pattern.m_groups + 1), {});
        match[0] = {start, m_end};
        for (size_t i = 1; i < match.size(); ++i) {
            // A group that took no part in the match keeps the empty default.
            if (m_registers[2 * i] != kUnset && m_registers[2 * i + 1] != kUnset)
                match[i] = {m_registers[2 * i], m_registers[2 * i + 1]};
        }
        return true;
    }

private:
    static constexpr size_t kUnset = std::wstring_view::npos;
    enum class Note : int32_t {
        Place,     // try again from instruction `index` at `position`
        Register,  // register `index` held `position`
        TakeLess,  // a run that ends at `position` can end earlier, down to `limit`
        TakeMore,  // a run that ends at `position` can take `limit` characters more
    };
    struct Entry {
        Note note;
        int32_t index;
        size_t position, limit;
    };

    size_t countRegister(int32_t loop) const { return static_cast<size_t>(2 * (m_pattern.m_groups + 1 + loop)); }
    // While the code runs, a register may only be changed through here. Otherwise backtracking
    // couldn't restore its old value.
    void set(size_t index, size_t value) {
        m_stack.push_back({Note::Register, static_cast<int32_t>(index), m_registers[index], 0});
        m_registers[index] = value;
    }

    bool fits(const Instruction& one, size_t position) const {
        if (position >= m_text.size())
            return false;
        const wchar_t c = m_text[position];
        if (one.op == Op::Character)
            return c == one.value;
        const CharacterSet& set = m_pattern.m_sets[static_cast<size_t>(one.value)];
        // If case is ignored, the text is in upper case, so a set like `[a-z]` only fits through
        // the lower-case form. Negation comes last, so that `[^a]` refuses both a and A.
        const bool isIn = holds(set.ranges, c) || (m_pattern.m_ignoresCase && holds(set.ranges, xoLower({&c, 1})[0]));
        return isIn != set.isNegated;
    }
    bool isWordAt(size_t position) const { return position < m_text.size() && holds(kWord, m_text[position]); }
    // What lies outside the text counts as no word character, so "ab" has its edges at 0 and 2.
    bool isWordEdge(size_t position) const { return (position > 0 && isWordAt(position - 1)) != isWordAt(position); }

    // Runs until Done and sets m_end to the position reached. On failure, the stack has its previous size.
    bool run(int32_t index, size_t position) {
        // lookAhead() calls this while an outer run is going on. The base keeps the inner run from
        // using up the outer one's choices.
        const size_t base = m_stack.size();
        while (true) {
            const Instruction& now = m_pattern.m_code[static_cast<size_t>(index)];
            if (now.op == Op::Done) {
                m_end = position;
                return true;
            }
            // A failed step may have moved `index` and `position` already. That does no harm,
            // because goBack() replaces both.
            if (!step(now, index, position) && !goBack(base, index, position))
                return false;
        }
    }

    // Executes one instruction and advances. Returns false if it doesn't match.
    bool step(const Instruction& now, int32_t& index, size_t& position) {
        // Lengths count from the following instruction, which `index` now is. Only LoopEnd counts
        // back from its own place, `here`.
        const int32_t here = index++;
        switch (now.op) {
            case Op::Character:
            case Op::Set:
                return fits(now, position++);
            case Op::Begin:
                return position == 0;
            case Op::End:
                return position == m_text.size();
            case Op::WordEdge:
                return isWordEdge(position);
            case Op::InsideOrOutside:
                return !isWordEdge(position);
            case Op::Save:
                set(static_cast<size_t>(now.value), position);
                return true;
            case Op::SameAsGroup:
                return takeSame(static_cast<size_t>(now.value), position);
            case Op::Either:
                // The first alternative comes next, and the entry leads to the one behind its
                // Jump.
                m_stack.push_back({Note::Place, index + now.length, position, 0});
                return true;
            case Op::Jump:
                index += now.length;
                return true;
            case Op::Run:
                return takeRun(now, here, index, position);
            case Op::LoopStart:
                set(countRegister(now.value), 0);
                return true;
            case Op::Loop:
                return enterLoop(now, index, position);
            case Op::LoopEnd:
                return endRound(now, here, index, position);
            case Op::ForgetGroups:
                // Clears start and end of each group in the body. When `(?:(a)|b)*` matches "ab",
                // the second round takes the b, so group 1 ends up without a match.
                for (int32_t i = 2 * now.value; i < 2 * (now.value + now.length); ++i)
                    set(static_cast<size_t>(i), kUnset);
                return true;
            case Op::Ahead:
            case Op::NotAhead:
                // Goes on behind the inside and its Done. The position is passed by value, so a
                // lookahead takes no text.
                index += now.length;
                return lookAhead(now.op == Op::Ahead, here + 1, position);
            case Op::Done:
                break;
        }
        return false;
    }

    bool takeSame(size_t group, size_t& position) const {
        // The end is also unset while the group is still open, as for `(a\1)`, where the reference
        // counts as empty.
        const size_t start = m_registers[2 * group], end = m_registers[2 * group + 1];
        if (start == kUnset || end == kUnset)
            return true;  // a group that matched nothing counts as empty text
        const std::wstring_view same = m_text.substr(start, end - start);
        const bool isThere = m_text.substr(position).starts_with(same);
        position += isThere ? same.size() : 0;
        return isThere;
    }

    bool takeRun(const Instruction& run, int32_t here, int32_t& index, size_t& position) {
        const Instruction& one = m_pattern.m_code[static_cast<size_t>(index++)];
        const size_t start = position;
        const auto least = static_cast<size_t>(run.least), most = static_cast<size_t>(run.most);
        // A greedy run takes all it can and may give some back; a lazy one takes the least and may
        // add more. For `a{1,3}` on "aaa" at 0, the greedy run stops at 3 with limit 1, and the
        // lazy one stops at 1 with 2 more allowed.
        const size_t wanted = run.isLazy ? least : most;
        while (position - start < wanted && fits(one, position))
            ++position;
        if (position - start < least)
            return false;
        if (run.isLazy && most > least)
            m_stack.push_back({Note::TakeMore, here, position, most - least});
        else if (position - start > least)
            m_stack.push_back({Note::TakeLess, here, position, start + least});
        return true;
    }

    bool enterLoop(const Instruction& loop, int32_t& index, size_t position) {
        const size_t count = m_registers[countRegister(loop.value)];
        const int32_t body = index, behind = index + loop.length;
        const bool mustGoOn = count < static_cast<size_t>(loop.least), mayGoOn = count < static_cast<size_t>(loop.most);
        set(countRegister(loop.value) + 1, position);
        // The start of the round is stored before this entry is pushed, so it still holds when a
        // lazy loop comes back to enter its body. If another round is required, there is no choice
        // to remember.
        if (!mustGoOn && mayGoOn)
            m_stack.push_back({Note::Place, loop.isLazy ? body : behind, position, 0});
        index = mustGoOn || (mayGoOn && !loop.isLazy) ? body : behind;
        return true;
    }

    // An empty iteration would repeat for ever. It is only accepted to reach the required number of iterations.
    bool endRound(const Instruction& end, int32_t here, int32_t& index, size_t position) {
        const size_t count = m_registers[countRegister(end.value)];
        // An empty round below the minimum sets the count to `least` at once, as the remaining
        // rounds could be empty too. With `(a?){5}` on "aa", two rounds take an a, the third is
        // empty, and the count goes from 2 to 5.
        const bool isEmpty = m_registers[countRegister(end.value) + 1] == position;
        const auto least = static_cast<size_t>(end.least);
        if (isEmpty && count >= least)
            return false;
        set(countRegister(end.value), isEmpty ? least : count + 1);
        // Returns to Loop, not to the body, because Loop decides whether there is another round.
        index = here - end.length;
        return true;
    }

    bool lookAhead(bool wanted, int32_t inside, size_t position) {
        const size_t base = m_stack.size();
        if (!run(inside, position))
            return !wanted;
        if (!wanted) {
            // run() restores the registers only when it fails. Here it succeeded, so what it
            // changed and the choices it left must be removed.
            undoTo(base);
            return false;
        }
        // A successful lookahead is never tried again, so only the old values of registers are kept.
        const auto start = m_stack.begin() + static_cast<ptrdiff_t>(base);
        // The entries that stay let later backtracking past the lookahead reset the groups that
        // were matched in it.
        m_stack.erase(std::remove_if(start, m_stack.end(), [](const Entry& e) { return e.note != Note::Register; }),
                      m_stack.end());
        return true;
    }

    void undoTo(size_t base) {
        for (; m_stack.size() > base; m_stack.pop_back()) {
            const Entry& entry = m_stack.back();
            if (entry.note == Note::Register)
                m_registers[static_cast<size_t>(entry.index)] = entry.position;
        }
    }

    // Backtracks to the latest choice above `base`. Returns false if none is left.
    bool goBack(size_t base, int32_t& index, size_t& position) {
        while (m_stack.size() > base) {
            // Copied, because the entry is removed before its values are used.
            const Entry entry = m_stack.back();
            m_stack.pop_back();
            if (entry.note == Note::Register) {
                m_registers[static_cast<size_t>(entry.index)] = entry.position;
                continue;
            }
            index = entry.index;
            position = entry.position;
            if (entry.note == Note::Place)
                return true;
            index += 2;  // after the run and its character
            if (entry.note == Note::TakeLess) {
                // Gives back one character and keeps the entry while more can follow. For a run
                // from 0 to 3 with limit 1, the first return goes to 2 and pushes again, and the
                // second goes to 1 and doesn't.
                if (--position > entry.limit)
                    m_stack.push_back({Note::TakeLess, entry.index, position, entry.limit});
                return true;
            }
            // Takes one more character. If it doesn't fit, the run can't grow any further, and the
            // search goes on with older entries.
            if (fits(m_pattern.m_code[static_cast<size_t>(entry.index + 1)], position++)) {
                if (entry.limit > 1)
                    m_stack.push_back({Note::TakeMore, entry.index, position, entry.limit - 1});
                return true;
            }
        }
        return false;
    }

    const ZelPattern& m_pattern;
    std::wstring_view m_text;
    std::vector<size_t> m_registers;  // start and end of each group, then count and iteration start of each loop
    std::vector<Entry> m_stack;
    // A lookahead's Done sets this too, but the Done of the whole pattern comes last and replaces
    // it.
    size_t m_end = 0;
};

// Returns nothing if the source isn't a valid pattern; the partly filled pattern is then dropped.
std::optional<ZelPattern> ZelPattern::read(std::wstring_view source, bool ignoreCase) {
    ZelPattern pattern;
    pattern.m_ignoresCase = ignoreCase;
    if (!PatternReader(source, pattern).read())
        return std::nullopt;
    return pattern;
}

std::vector<ZelPattern::Match> ZelPattern::find(std::wstring_view text, bool onlyFirst) const {
    // Positions found in this copy are returned as positions in `text`, so the two must correspond
    // character by character. The copy must also live as long as the matcher, which only views it.
    const std::wstring upperCase = m_ignoresCase ? xoUpper(text) : std::wstring();
    PatternMatcher matcher(*this, m_ignoresCase ? std::wstring_view(upperCase) : text);
    std::vector<Match> matches;
    Match match;
    // The end of the text is tried as well, since an empty match or `$` can succeed there.
    for (size_t start = 0; start <= text.size();) {
        if (!matcher.matchAt(start, match)) {
            ++start;
            continue;
        }
        // Matches don't overlap, and after an empty one the search moves on by one character, or
        // it would stay there for ever. `x*` on "axb" gives 0-0, 1-2, 2-2 and 3-3.
        start = std::max(match[0].end, start + (match[0].end == start ? 1 : 0));
        matches.push_back(match);
        if (onlyFirst)
            break;
    }
    return matches;
}
