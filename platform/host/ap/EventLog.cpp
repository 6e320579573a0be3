#include "host/ap/EventLog.h"

namespace {

constexpr size_t kMostLines = 200000;

}  // namespace

// Adding a line then takes little memory, also after a command has used it up.
XoEventLog::XoEventLog() {
    m_lines.reserve(kMostLines);
}

void XoEventLog::add(std::wstring line) {
    if (m_lines.size() == kMostLines)
        m_lines.erase(m_lines.begin(), m_lines.begin() + kMostLines / 2);
    m_lines.push_back(std::move(line));
}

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
