#pragma once

struct XoWindowMessage;

// Receives the window's key messages while it is registered.
class ZelWinMessageHandler {
public:
    virtual void handleMessage(const XoWindowMessage* message) = 0;
    virtual ~ZelWinMessageHandler() = default;
};

namespace Zel {
bool isKeyDownShift();
bool isKeyDownControl();
}  // namespace Zel
