// Reads lines from the user at a terminal. Keys are read one by one, so that Esc and Ctrl-C cancel immediately.
// Backspace and Ctrl-U edit the line. Ctrl-D on an empty line ends the input, but reading can continue after that.
#pragma once

#include <termios.h>

#include "program/LineSource.h"

class Terminal : public LineSource {
public:
    explicit Terminal(int descriptor);  // Changes the terminal's mode until it is destroyed.
    ~Terminal() override;

    InputLine read() override;
    bool isTerminal() const override { return true; }
    // After Esc or Ctrl-C, the next call of `read` returns Cancel. What was typed before Esc is discarded.
    bool isCancelPending() override;

private:
    void enterKeyMode() const;
    void noticeCtrlC();
    bool skipEscapeSequence();
    void eraseLastCharacter(std::string& line) const;
    void echo(std::string_view bytes) const;

    termios m_originalMode = {};
    bool m_isCancelPending = false;
};
