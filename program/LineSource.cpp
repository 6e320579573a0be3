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
    if (Signals::isStopRequested() || (hasEnded() && bytes.empty()))
        return {};
    if (bytes.ends_with('\r'))
        bytes.pop_back();
    return {InputLine::Kind::Text, xoFromUtf8(bytes)};
}

std::optional<char> LineSource::nextByte() {
    if (m_position == m_buffer.size()) {
        if (m_hasEnded || !Signals::waitForInput(m_descriptor))
            return std::nullopt;
        char chunk[4096];
        const ssize_t count = ::read(m_descriptor, chunk, sizeof chunk);
        m_hasEnded = count <= 0;
        if (m_hasEnded)
            return std::nullopt;
        m_buffer.assign(chunk, static_cast<size_t>(count));
        m_position = 0;
    }
    return m_buffer[m_position++];
}

bool LineSource::hasEnded() const {
    return m_hasEnded || Signals::isStopRequested();
}

bool LineSource::isByteComing(int milliseconds) const {
    pollfd input = {m_descriptor, POLLIN, 0};
    return m_position < m_buffer.size() || poll(&input, 1, milliseconds) > 0;
}
