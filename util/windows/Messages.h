// Called only by other modules.
// Named messages between windows of the product family.
#pragma once

#include "system/text/Text.h"
#include "system/windows/Window.h"

// Assigns a number to each message name. The numbers are shared by all libraries of the process, but are not registered
// with the operating system. There can be 99 names, which are case-sensitive. The table is cleared when the last object
// of this class is destroyed.
class ZelUiMsgRegister {
public:
    ZelUiMsgRegister();
    ~ZelUiMsgRegister();
    ZelUiMsgRegister(const ZelUiMsgRegister&) : ZelUiMsgRegister() {}
    ZelUiMsgRegister& operator=(const ZelUiMsgRegister&) = default;

    // Returns the existing number of a known name, and 0 if the table is full.
    static uint32_t registerMessage(const ZelRmCString& name);
    static uint32_t findMessage(const ZelRmCString& name);  // 0 for an unknown name
    static ZelRmCString messageName(uint32_t id);           // empty for an unknown number
};

// A message with two parameters. The functions that deliver it return 0 if there is no window or no parent.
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

    int post(CWnd* window) const;  // returns 0 if the message can't be posted (see canPost)
    intptr_t send(CWnd* window) const;
    intptr_t sendToParent(const CWnd* window) const;
    intptr_t sendToAncestors(const CWnd* window) const;  // until one returns a value other than 0

private:
    uintptr_t m_wParam;
    intptr_t m_lParam;
    uint32_t m_id;
};

// Carries a code from 1 to 1024 and, optionally, the window that sends it.
class ZelUiMsgNotify : public ZelUiMsgBase {
public:
    explicit ZelUiMsgNotify(uint16_t code, CWnd* sender = nullptr);
    ZelUiMsgNotify(uintptr_t wParam, intptr_t lParam)
        : ZelUiMsgBase(notifyMessageId(), wParam, lParam) {}  // from a received message

    static uint32_t notifyMessageId();

    bool isValid() const override;
    int code() const;             // 0 for an invalid notification
    CWnd* sender() const;         // null if there is none
    int senderControlId() const;  // 0 without a sender
};
