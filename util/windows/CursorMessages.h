// Window messages with which key handlers have the host redraw the cursor.
#pragma once

#include "host/ed/WinMsg.h"

inline bool zelIsKeyRelease(const XoWindowMessage* message, int32_t key) {
    return message && message->message == WM_KEYUP && message->wParam == static_cast<uintptr_t>(key);
}

// Packs a screen position as a mouse message to `window` carries it.
inline intptr_t zelMousePosition(const CWnd& window, CPoint onScreen) {
    const CPoint client = window.toClient(onScreen);
    return intptr_t{client.y & 0xFFFF} << 16 | (client.x & 0xFFFF);
}
