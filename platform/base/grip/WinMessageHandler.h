#pragma once

#include "host/rx/ReactorList.h"

struct XoWindowMessage;

// Receives the window's key messages while it is registered.
class ZelWinMessageHandler : public XoListedReactor {
public:
    virtual void handleMessage(const XoWindowMessage* message) = 0;
};

namespace Zel {
bool isKeyDownShift();
bool isKeyDownControl();
}  // namespace Zel
