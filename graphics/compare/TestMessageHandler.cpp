/*
 * Keeps a bounded report level and a stack of texts, and prints lines whose level does not exceed
 * the set one.
 */
#include "graphics/compare/TestMessageHandler.h"

#include "system/process/Output.h"

void ZelTestMessageHandler::popMessage() {
    if (!m_messages.empty())
        m_messages.pop_back();
}

void ZelTestMessageHandler::setLevel(int32_t level) {
    if (level >= kRecordLevel && level <= kSummaryLevel)
        m_level = level;
}

// A null text prints nothing, whatever its level.
void ZelTestMessageHandler::print(int32_t level, const wchar_t* text) const {
    if (text && isShown(level))
        xoutPrintf(L"%s\n", text);
}
