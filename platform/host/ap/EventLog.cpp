#include "host/ap/EventLog.h"

std::vector<std::wstring> XoEventLog::linesOf(const std::vector<std::wstring_view>& words) const {
    std::vector<std::wstring> found;
    for (const std::wstring& line : m_lines) {
        const std::wstring_view word = std::wstring_view(line).substr(0, line.find(L' '));
        if (words.empty() || std::find(words.begin(), words.end(), word) != words.end())
            found.push_back(line);
    }
    return found;
}

XoEventLog& xoapEventLog() {
    static auto* log = new XoEventLog;
    return *log;
}
