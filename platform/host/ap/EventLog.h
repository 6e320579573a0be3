// Every notice of the host as one line of text, in the order in which they were sent. Of a long session the latest are
// kept.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class XoEventLog {
public:
    void add(std::wstring line);
    const std::vector<std::wstring>& lines() const { return m_lines; }
    void clear() { m_lines.clear(); }
    // The lines since the last clear that begin with one of the given words, all of them without any.
    std::vector<std::wstring> linesOf(const std::vector<std::wstring_view>& words) const;

private:
    std::vector<std::wstring> m_lines;
};

XoEventLog& xoapEventLog();
