#pragma once

#include <deque>

#include "system/text/Text.h"

// Receives the lines of a difference report. A subclass decides what happens to them.
class ZelTestMessageHandler {
public:
    enum Level : int32_t { kRecordLevel = 1, kCameraLevel = 2, kSummaryLevel = 5 };

    virtual ~ZelTestMessageHandler() = default;

    virtual void message(int32_t level, const wchar_t* text, bool flag = false) = 0;

    // A stack of texts for subclasses. While it is empty the top is an empty text and popping does nothing.
    virtual ZelRmCString topMessage() const { return m_messages.empty() ? ZelRmCString() : m_messages.back(); }
    virtual void pushMessage(const wchar_t* text) { m_messages.emplace_back(text); }
    virtual void popMessage();

    void setLevel(int32_t level);  // The highest level that is shown. Values outside 1 to 5 are ignored.
    bool isShown(int32_t level) const { return level <= m_level; }
    void print(int32_t level, const wchar_t* text) const;  // On the command line, if the level is shown.

private:
    int32_t m_level = kSummaryLevel;
    std::deque<ZelRmCString> m_messages;
};
