// A log of the host's notifications, one line of text each. In a long session, the oldest lines are removed.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class XoEventLog {
public:
    XoEventLog();
    void add(std::wstring line);
    const std::vector<std::wstring>& lines() const { return m_lines; }
    void clear() { m_lines.clear(); }
    // Returns the lines that begin with one of the given words, or all lines if there are no words.
    std::vector<std::wstring> linesOf(const std::vector<std::wstring_view>& words) const;

private:
    std::vector<std::wstring> m_lines;
};

XoEventLog& xoapEventLog();
