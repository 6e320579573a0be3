/*
 * Edits a line itself, key by key, since the terminal's own line editing would hold back Esc until
 * Enter. The constructor switches the mode and lets Ctrl-C cancel; the destructor undoes both.
 * `read` checks for a resumed process and a pending cancel before it takes a byte, and
 * `isCancelPending` lets others look for a cancel between reads, leaving it for the next `read` to
 * report.
 */
#include "program/Terminal.h"

#include <cstdio>

#include "program/Signals.h"
#include "system/text/Text.h"

namespace {

enum Key : char { kEndOfInput = 4, kBackspace = 8, kEraseLine = 21, kEscape = 27, kDelete = 127 };
constexpr std::string_view kSequenceStarts = "[O";  // Follow the Esc that an arrow key sends.
constexpr int kSequenceMilliseconds = 30;           // The bytes of an arrow key follow its Esc faster than this.

bool isContinuationByte(char byte) {
    // In UTF-8 these bytes have the form 10xxxxxx: "é" is C3 A9, and A9 & C0 is 80.
    return (byte & 0xC0) == 0x80;
}

}  // namespace

Terminal::Terminal(int descriptor) : LineSource(descriptor) {
    tcgetattr(descriptor, &m_originalMode);
    enterKeyMode();
    Signals::setInterruptCancels(true);
}

Terminal::~Terminal() {
    Signals::setInterruptCancels(false);
    tcsetattr(descriptor(), TCSANOW, &m_originalMode);
}

void Terminal::enterKeyMode() const {
    termios mode = m_originalMode;
    // ISIG is left as it was, so Ctrl-C can still arrive as a signal.
    mode.c_lflag &= ~static_cast<tcflag_t>(ICANON | ECHO);
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    tcsetattr(descriptor(), TCSANOW, &mode);
}

InputLine Terminal::read() {
    std::string line;
    while (!hasEnded()) {
        if (Signals::takeContinued())
            enterKeyMode();  // The shell has put its own mode back.
        noticeCtrlC();
        if (std::exchange(m_isCancelPending, false))
            return {InputLine::Kind::Cancel};
        const std::optional<char> key = nextByte();
        // A signal may have ended the wait, so the flags are looked at again.
        if (!key)
            continue;
        switch (*key) {
            case '\r':
            case '\n':
                echo("\n");
                return {InputLine::Kind::Text, xoFromUtf8(line)};
            case kEscape:
                // A lone Esc drops the text typed so far, which lives just in this call.
                if (!skipEscapeSequence())
                    return {InputLine::Kind::Cancel};
                break;
            case kEndOfInput:
                if (line.empty())
                    return {};
                break;
            case kBackspace:
            case kDelete:
                eraseLastCharacter(line);
                break;
            case kEraseLine:
                while (!line.empty())
                    eraseLastCharacter(line);
                break;
            default:
                // Without the cast, bytes of non-ASCII characters would be negative where `char`
                // is signed, and would be dropped.
                if (static_cast<unsigned char>(*key) >= ' ') {
                    line += *key;
                    echo({&*key, 1});
                }
        }
    }
    return {};
}

void Terminal::noticeCtrlC() {
    if (!Signals::takeCancel())
        return;
    m_isCancelPending = true;
    discardBuffer();  // The system discards only what it has not handed out yet.
}

bool Terminal::isCancelPending() {
    noticeCtrlC();
    m_isCancelPending = m_isCancelPending || skipPastLast(kEscape, kSequenceStarts);
    return m_isCancelPending;
}

// Arrow and function keys send Esc, "[" or "O", parameters, and a final byte from "@" on.
bool Terminal::skipEscapeSequence() {
    if (!isByteComing(kSequenceMilliseconds))
        return false;
    std::optional<char> byte = nextByte();
    if (!byte || kSequenceStarts.find(*byte) == std::string_view::npos) {
        // The byte belongs to the next input, not to this Esc.
        if (byte)
            putBack();
        return false;
    }
    // After Esc and "[", the rest of "1;5C" is read up to "C", the first byte not below "@". A
    // pause also ends the sequence.
    do
        byte = isByteComing(kSequenceMilliseconds) ? nextByte() : std::nullopt;
    while (byte && *byte < '@');
    return true;
}

void Terminal::eraseLastCharacter(std::string& line) const {
    // "é" loses A9 here and C3 below, but is wiped from the screen once.
    while (!line.empty() && isContinuationByte(line.back()))
        line.pop_back();
    if (!line.empty()) {
        line.pop_back();
        echo("\b \b");
    }
}

void Terminal::echo(std::string_view bytes) const {
    std::fwrite(bytes.data(), 1, bytes.size(), stdout);
    std::fflush(stdout);
}
