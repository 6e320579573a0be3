/*
 * Keeps the process-wide list of windows, their parent links, and the focus and capture.
 * Construction enters a window in the list and in its parent's children; detach undoes this and
 * removes whatever else could still reach the window. Messages arrive through receive, which logs
 * them and passes them to the handler or, without one, to onMessage.
 */
#include "system/windows/Window.h"

#include "system/process/Clock.h"

namespace {

CWnd* g_focus = nullptr;
CWnd* g_capture = nullptr;

// Never destroyed, because static windows of other libraries can outlive this library's statics.
std::vector<CWnd*>& allWindows() {
    static auto* windows = new std::vector<CWnd*>;
    return *windows;
}

}  // namespace

CWnd::CWnd(CWnd* parent, int32_t controlId) : m_parent(parent), m_controlId(controlId) {
    allWindows().push_back(this);
    if (parent)
        parent->m_children.push_back(this);
}

CWnd::~CWnd() {
    detach();
}

// Can run twice for one window: after forget has detached it, the destructor calls this again and
// finds nothing left to remove. The exchanges clear this window's own links while the other side
// is updated.
void CWnd::detach() {
    std::erase(allWindows(), this);
    xoDropMessagesTo(this);
    XoClock::removeTimersOf(this);
    if (g_focus == this)
        g_focus = nullptr;
    if (g_capture == this)
        g_capture = nullptr;
    if (m_parent)
        std::erase(std::exchange(m_parent, nullptr)->m_children, this);
    for (CWnd* const child : std::exchange(m_children, {}))
        child->m_parent = nullptr;
}

size_t CWnd::forget(const std::function<bool(const CWnd*)>& isGoneWindow,
                    const std::function<bool(const Handler&)>& isGoneHandler) {
    size_t count = 0;
    // Goes through a copy, because detach erases from the list itself. A window that is gone
    // itself keeps its handler and does not add to the count.
    for (CWnd* const window : std::vector(allWindows())) {
        if (isGoneWindow(window)) {
            window->detach();
        } else if (isGoneHandler(window->m_handler)) {
            window->m_handler = nullptr;
            ++count;
        }
    }
    return count;
}

CWnd* CWnd::child(int32_t controlId) const {
    const auto found = std::find_if(m_children.begin(), m_children.end(),
                                    [&](const CWnd* child) { return child->m_controlId == controlId; });
    return found == m_children.end() ? nullptr : *found;
}

CWnd* CWnd::setFocus() {
    return std::exchange(g_focus, this);
}
CWnd* CWnd::focus() {
    return g_focus;
}
CWnd* CWnd::setCapture(CWnd* window) {
    return std::exchange(g_capture, window);
}
CWnd* CWnd::capture() {
    return g_capture;
}

intptr_t CWnd::receive(const XoWindowMessage& message) {
    constexpr size_t kKept = 100;
    // Logged before handling, so a handler already finds the current message at the end of the
    // log.
    m_log.push_back(message);
    if (m_log.size() > kKept)
        m_log.pop_front();
    return m_handler ? Handler(m_handler)(message) : onMessage(message);  // a handler may replace itself
}

intptr_t CWnd::onMessage(const XoWindowMessage& message) {
    // Here wParam must be the address of a live CDC, not a system handle; with 0 nothing is
    // painted.
    if (message.message == WM_PRINT && message.wParam)
        reinterpret_cast<CDC*>(message.wParam)->fillSolidRect(clientRectangle(), xoRgb(255, 255, 255));
    return 0;
}

std::vector<XoMonitor>& xoMonitors() {
    static std::vector<XoMonitor> monitors = {{{0, 0, 1920, 1080}, {0, 0, 1920, 1080}}};
    return monitors;
}
