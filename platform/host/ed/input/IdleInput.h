// Connects the input queue to the host's main loop, and handles the cursor while no command is running: hovering,
// selecting, clicking grips and opening context menus.
#pragma once

#include "host/ed/HostLoop.h"
#include "host/ed/input/InputQueue.h"

class XoEdIdleInput : public XoInputSource {
public:
    XoIdleInput takeAtIdle(XoApDocument* current) override;
    void dropLine() override { XoEdInputQueue::instance().dropLine(); }
    void sendText(XoApDocument& document, std::wstring_view text, bool echo) override;
    bool hasPending(const XoApDocument& document) const override;
    bool waits(const XoApDocument& document) const override;
    void interrupt(XoApDocument& document) override;
    void cancelWaiting(XoApDocument& document) override;
    void quiescent(XoApDocument& document) override;
    void documentGone(const XoApDocument& document) override;
    int runWithAnswers(const std::vector<std::wstring>& items) override;
};

// Sets up the input queue, the selection sets and the host's own commands. Called at the start of a session.
void xoedStartInput();
// Adds the commands that must come after the first modules are loaded, because these modules watch for them.
void xoedAddLateCommands();
void xoedEndInput();
