// The input queue as the host's loop sees it, and what the cursor does while no command runs: hovering, selecting,
// clicking grips, context menus.
#pragma once

#include "host/ed/HostLoop.h"
#include "host/ed/input/InputQueue.h"

class XoEdIdleInput : public XoInputSource {
public:
    XoIdleInput takeAtIdle(XoApDocument* current) override;
    void sendText(XoApDocument& document, std::wstring_view text, bool echo) override;
    bool hasPending(const XoApDocument& document) const override;
    bool waits(const XoApDocument& document) const override;
    void interrupt(XoApDocument& document) override;
    void cancelWaiting(XoApDocument& document) override;
    void quiescent(XoApDocument& document) override;
    void documentGone(const XoApDocument& document) override;
    int runWithAnswers(const std::vector<std::wstring>& items) override;
};

// A session calls this first: input queue, selection sets and the host's own commands, empty as at a start.
void xoedStartInput();
// Commands that are added after the first modules were loaded, since those watch for them.
void xoedAddLateCommands();
void xoedEndInput();
