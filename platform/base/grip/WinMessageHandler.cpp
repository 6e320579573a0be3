/*
 * Tells whether Shift or Control is down from the sign of GetKeyState().
 */
#include "base/grip/WinMessageHandler.h"

#include "host/ed/WinMsg.h"

bool Zel::isKeyDownShift() {
    return GetKeyState(kXoEdShiftKey) < 0;
}
bool Zel::isKeyDownControl() {
    return GetKeyState(kXoEdControlKey) < 0;
}
