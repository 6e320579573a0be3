// Windows without a screen. They store the properties that code sets, and receive messages.
#pragma once

#include <deque>
#include <functional>

#include "system/text/Text.h"
#include "system/windows/GuiCounts.h"
#include "system/windows/Messages.h"

struct XoFont {
    int averageWidth = 8, height = 16;
};

// The address of a window serves as its handle. A window doesn't own its children; when it is destroyed, they have no
// parent any more.
class CWnd {
public:
    explicit CWnd(CWnd* parent = nullptr, int32_t controlId = 0);
    virtual ~CWnd();
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;

    CWnd* parent() const { return m_parent; }
    int32_t controlId() const { return m_controlId; }
    const std::vector<CWnd*>& children() const { return m_children; }
    CWnd* child(int32_t controlId) const;  // null if not found

    ZelRmCString text;
    CRect rectangle;  // on the screen
    uint32_t style = 0;
    bool isShown = true, isEnabled = true;
    bool hasHorizontalScrollBar = false, hasVerticalScrollBar = false;
    std::optional<XoFont> font;

    CRect clientRectangle() const { return {0, 0, rectangle.width(), rectangle.height()}; }
    CPoint toClient(CPoint onScreen) const { return {onScreen.x - rectangle.left, onScreen.y - rectangle.top}; }
    CPoint toScreen(CPoint client) const { return {client.x + rectangle.left, client.y + rectangle.top}; }

    // One window of the process can have the keyboard focus, and one can capture the mouse. The setters return the
    // previous window.
    CWnd* setFocus();
    static CWnd* focus();
    static CWnd* setCapture(CWnd* window);  // null releases it
    static CWnd* capture();

    using Handler = std::function<intptr_t(const XoWindowMessage&)>;
    void setHandler(Handler handler) { m_handler = std::move(handler); }
    intptr_t receive(const XoWindowMessage& message);  // logs and handles the message
    // Called before a library is closed, with functions that return whether a window or a handler belongs to it. Those
    // windows get no messages any more, and the others lose those handlers. Returns how many handlers were removed.
    static size_t forget(const std::function<bool(const CWnd*)>& isGoneWindow,
                         const std::function<bool(const Handler&)>& isGoneHandler);
    // The latest messages received, oldest first.
    const std::deque<XoWindowMessage>& log() const { return m_log; }

protected:
    // Called if there is no handler. Fills the device context of a WM_PRINT message with white, and returns 0.
    virtual intptr_t onMessage(const XoWindowMessage& message);

private:
    void detach();  // from everything that could send it messages

    CWnd* m_parent;
    int32_t m_controlId;
    std::vector<CWnd*> m_children;
    Handler m_handler;
    std::deque<XoWindowMessage> m_log;
    XoGuiCounted<XoGuiKind::User> m_counted;
};

struct XoMonitor {
    CRect full, workArea;
};
// The first monitor is the primary one, with 1920 x 1080 pixels. Others can be added.
std::vector<XoMonitor>& xoMonitors();
