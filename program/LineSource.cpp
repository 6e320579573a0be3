/*
 * Turns the bytes of a descriptor into lines of text. read() gathers bytes from nextByte(), which
 * refills m_buffer through readMore() when m_position reaches its end. Bytes before m_position are
 * used up.
 */
#include "program/LineSource.h"

#include <poll.h>
#include <unistd.h>

#include "program/Signals.h"
#include "system/text/Text.h"

InputLine LineSource::read() {
    std::string bytes;
    while (!hasEnded()) {
        const std::optional<char> byte = nextByte();
        if (byte == '\n')
            break;
        if (byte)
            bytes += *byte;
        else
            Signals::takeContinued();
    }
    // A last line without a line break still counts: "abc" is returned as text, and the next call
    // returns End. A stop request drops the unfinished line.
    if (Signals::isStopRequested() || (hasEnded() && bytes.empty()))
        return {};
    if (bytes.ends_with('\r'))
        bytes.pop_back();
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    // The exchange comes first so that the flag is cleared even if the first line has no mark.
    if (std::exchange(m_isAtStart, false) && bytes.starts_with(kByteOrderMark))
        bytes.erase(0, kByteOrderMark.size());
    return {InputLine::Kind::Text, xoFromUtf8(bytes)};
}

std::optional<char> LineSource::nextByte() {
    if (m_position == m_buffer.size()) {
        if (m_hasEnded || !Signals::waitForInput(m_descriptor) || !readMore())
            return std::nullopt;
    }
    return m_buffer[m_position++];
}

bool LineSource::readMore() {
    char chunk[4096];
    const ssize_t count = ::read(m_descriptor, chunk, sizeof chunk);
    m_hasEnded = count <= 0;
    if (m_hasEnded)
        return false;
    // Keeps unread bytes, as skipPastLast() may call this before the buffer is used up.
    m_buffer.erase(0, std::exchange(m_position, 0));
    m_buffer.append(chunk, static_cast<size_t>(count));
    return true;
}

bool LineSource::skipPastLast(char key, std::string_view unlessFollowedBy) {
    pollfd input = {m_descriptor, POLLIN, 0};
    while (!m_hasEnded && poll(&input, 1, 0) > 0 && readMore()) {
    }
    // With key 'x' and exception "y", "axybxc" leaves just "c" to read.
    for (size_t at = m_buffer.size(); at > m_position; --at)
        if (m_buffer[at - 1] == key &&
            (at == m_buffer.size() || unlessFollowedBy.find(m_buffer[at]) == std::string_view::npos)) {
            m_position = at;
            return true;
        }
    return false;
}

bool LineSource::isCancelPending() {
    return Signals::isStopRequested();
}

bool LineSource::hasEnded() const {
    return m_hasEnded || Signals::isStopRequested();
}

bool LineSource::isByteComing(int milliseconds) const {
    pollfd input = {m_descriptor, POLLIN, 0};
    return m_position < m_buffer.size() || poll(&input, 1, milliseconds) > 0;
}
