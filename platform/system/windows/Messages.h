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
    CPoint point;  // the cursor, where the sender knows it
};

// The window answers at once; 0 without a window.
intptr_t SendMessageW(CWnd* window, uint32_t message, uintptr_t wParam, intptr_t lParam);
// Waits for the host's loop; false without a window. What is posted to a window that goes is dropped.
bool PostMessageW(CWnd* window, uint32_t message, uintptr_t wParam, intptr_t lParam);

// For the loop: delivers what was posted before this call, in order, and answers how much that was.
int xoDeliverPostedMessages();
void xoDropMessagesTo(const CWnd* window);  // what still waits for it

// The same number for the same name throughout the process, from 0xC000 on.
uint32_t xoRegisteredMessage(std::wstring_view name);
