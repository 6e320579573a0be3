#pragma once

#include <cstdint>
#include <string_view>

#include "system/windows/DeviceContext.h"

class CWnd;

constexpr uint32_t WM_KEYDOWN = 0x100, WM_KEYUP = 0x101, WM_COMMAND = 0x111, WM_MOUSEMOVE = 0x200, WM_PRINT = 0x317;

struct XoWindowMessage {
    CWnd* window = nullptr;
    uint32_t message = 0;
    uintptr_t wParam = 0;
    intptr_t lParam = 0;
    uint32_t time = 0;
    CPoint point;  // the cursor position, if the sender knows it
};

// Lets the window handle the message immediately and returns its result; 0 without a window.
intptr_t SendMessageW(CWnd* window, uint32_t message, uintptr_t wParam, intptr_t lParam);
// Queues the message for the host's message loop. Returns false without a window.
bool PostMessageW(CWnd* window, uint32_t message, uintptr_t wParam, intptr_t lParam);

// Called by the message loop: delivers the messages that were posted before this call, and returns their number.
int xoDeliverPostedMessages();
void xoDropMessagesTo(const CWnd* window);  // removes queued messages; called when a window is destroyed

// Returns a message number for the name, from 0xC000 on. It is the same throughout the process.
uint32_t xoRegisteredMessage(std::wstring_view name);
