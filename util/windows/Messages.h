// Messages that windows of the product family send one another, by name.
#pragma once

#include "system/text/Text.h"
#include "system/windows/Window.h"

// Gives each name a number that every library of this process shares; the operating system knows nothing of it. Names
// are compared with case, and there can be 99. The table lives as long as any object of this class.
class ZelUiMsgRegister {
public:
    ZelUiMsgRegister();
    ~ZelUiMsgRegister();
    ZelUiMsgRegister(const ZelUiMsgRegister&) : ZelUiMsgRegister() {}
    ZelUiMsgRegister& operator=(const ZelUiMsgRegister&) = default;

    // The old number for a known name; 0 when the table is full.
    static uint32_t registerMessage(const ZelRmCString& name);
    static uint32_t findMessage(const ZelRmCString& name);  // 0 for an unknown name
    static ZelRmCString messageName(uint32_t id);           // empty for an unknown number
};

// One message and its two parameters. Deliveries answer 0 without a window, or without a parent.
class ZelUiMsgBase {
public:
    explicit ZelUiMsgBase(const ZelRmCString& name) : ZelUiMsgBase(ZelUiMsgRegister::registerMessage(name)) {}
    explicit ZelUiMsgBase(uint32_t id, uintptr_t wParam = 0, intptr_t lParam = 0)
        : m_wParam(wParam), m_lParam(lParam), m_id(id) {}
    virtual ~ZelUiMsgBase() = default;

    virtual bool isValid() const { return true; }
    virtual bool canPost(const CWnd*) const { return false; }

    uint32_t id() const { return m_id; }
    uintptr_t wParam() const { return m_wParam; }
    intptr_t lParam() const { return m_lParam; }

    int post(CWnd* window) const;  // not 0 once it waits for the window; only for messages that may wait
    intptr_t send(CWnd* window) const;
    intptr_t sendToParent(const CWnd* window) const;
    intptr_t sendToAncestors(const CWnd* window) const;  // to one after the other, until one doesn't answer 0

private:
    uintptr_t m_wParam;
    intptr_t m_lParam;
    uint32_t m_id;
};

// Tells a code (1 to 1024) and, if there is one, the window that sends it.
class ZelUiMsgNotify : public ZelUiMsgBase {
public:
    explicit ZelUiMsgNotify(uint16_t code, CWnd* sender = nullptr);
    ZelUiMsgNotify(uintptr_t wParam, intptr_t lParam)
        : ZelUiMsgBase(notifyMessageId(), wParam, lParam) {}  // as received

    static uint32_t notifyMessageId();

    bool isValid() const override;
    int code() const;             // 0 when it isn't valid
    CWnd* sender() const;         // null without one
    int senderControlId() const;  // 0 without a sender
};
