/*
 * Brings messages to windows, either directly or through one queue for the whole process. Queued
 * messages hold plain window pointers, so a window must drop its messages before it goes away.
 */
#include "system/windows/Messages.h"

#include "system/process/Clock.h"
#include "system/windows/Window.h"

namespace {

std::deque<XoWindowMessage>& posted() {
    static std::deque<XoWindowMessage> instance;
    return instance;
}

}  // namespace

intptr_t SendMessageW(CWnd* window, uint32_t message, uintptr_t wParam, intptr_t lParam) {
    return window ? window->receive({window, message, wParam, lParam, GetTickCount(), {}}) : 0;
}

bool PostMessageW(CWnd* window, uint32_t message, uintptr_t wParam, intptr_t lParam) {
    if (window)
        posted().push_back({window, message, wParam, lParam, GetTickCount(), {}});
    return window;
}

int xoDeliverPostedMessages() {
    int delivered = 0;
    // Messages that handlers post meanwhile wait for the next call. Otherwise two windows could post to each other
    // forever.
    for (size_t left = posted().size(); left > 0 && !posted().empty(); --left, ++delivered) {
        // Copied and removed before delivery, because the handler may post messages or destroy
        // windows and so change the queue. That is also why the loop tests for an empty queue.
        const XoWindowMessage message = posted().front();
        posted().pop_front();
        message.window->receive(message);
    }
    return delivered;
}

void xoDropMessagesTo(const CWnd* window) {
    std::erase_if(posted(), [&](const XoWindowMessage& message) { return message.window == window; });
}

uint32_t xoRegisteredMessage(std::wstring_view name) {
    static std::vector<std::wstring> names;
    const auto known = std::find(names.begin(), names.end(), name);
    // Taken before the append, which may invalidate the iterators. For a new name it equals the
    // old size, which is where the name will go. Names are not removed, so the numbers stay valid.
    const auto index = static_cast<uint32_t>(known - names.begin());
    if (known == names.end())
        names.emplace_back(name);
    constexpr uint32_t kFirstNumber = 0xC000;
    return kFirstNumber + index;
}
