/*
 * Numbers message names through one table, then builds and delivers messages with those numbers. A
 * name's number is its position in the table plus kFirstId, so names are only appended, and the
 * table is cleared as a whole when the last register object goes. Notifications pack a kind and a
 * code into the first parameter, and the public getters use them only after isValid accepts both.
 */
#include "util/windows/Messages.h"

namespace {

constexpr uint32_t kFirstId = 0x8064;
// With 99 names, the numbers run from 0x8064 to 0x80C6.
constexpr size_t kMostNames = 99;

// The upper 16 bits of a notification's first parameter.
constexpr uintptr_t kWithoutSender = 0xB7D0, kWithSender = 0xB7D1, kLastKind = 0xB7DF;
constexpr uintptr_t kLastCode = 1024;

int registers = 0;  // the number of existing objects

ZelRmCStringArray& names() {
    static ZelRmCStringArray table;
    return table;
}

const ZelUiMsgRegister ownRegister;  // keeps the table while this library is loaded

uintptr_t codeOf(const ZelUiMsgBase& message) {
    return message.wParam() & 0xFFFF;
}
uintptr_t kindOf(const ZelUiMsgBase& message) {
    return message.wParam() >> 16 & 0xFFFF;
}

}  // namespace

ZelUiMsgRegister::ZelUiMsgRegister() {
    names();  // created before this object, so it is destroyed later
    ++registers;
}
ZelUiMsgRegister::~ZelUiMsgRegister() {
    // After clearing, numbers are given out from kFirstId again, so one kept from before can come
    // to mean another name.
    if (--registers == 0)
        names().clear();
}

uint32_t ZelUiMsgRegister::registerMessage(const ZelRmCString& name) {
    const uint32_t known = findMessage(name);
    if (known || names().size() >= kMostNames)
        return known;
    names().append(name);
    return findMessage(name);
}

uint32_t ZelUiMsgRegister::findMessage(const ZelRmCString& name) {
    const int index = names().find(name);
    return index < 0 ? 0 : kFirstId + static_cast<uint32_t>(index);
}

ZelRmCString ZelUiMsgRegister::messageName(uint32_t id) {
    return id >= kFirstId && id - kFirstId < names().size() ? names()[id - kFirstId] : ZelRmCString();
}

int ZelUiMsgBase::post(CWnd* window) const {
    // The base class's canPost refuses, so a message can be posted only if its class overrides
    // that.
    return window && canPost(window) && PostMessageW(window, m_id, m_wParam, m_lParam);
}

intptr_t ZelUiMsgBase::send(CWnd* window) const {
    return SendMessageW(window, m_id, m_wParam, m_lParam);
}

intptr_t ZelUiMsgBase::sendToParent(const CWnd* window) const {
    return send(window ? window->parent() : nullptr);
}

intptr_t ZelUiMsgBase::sendToAncestors(const CWnd* window) const {
    intptr_t answer = 0;
    for (CWnd* parent = window ? window->parent() : nullptr; parent && !answer; parent = parent->parent())
        answer = send(parent);
    return answer;
}

// Code 5 gives a first parameter of 0xB7D10005 with a sender, and 0xB7D00005 without one.
ZelUiMsgNotify::ZelUiMsgNotify(uint16_t code, CWnd* sender)
    : ZelUiMsgNotify(code | (sender ? kWithSender : kWithoutSender) << 16, reinterpret_cast<intptr_t>(sender)) {}

uint32_t ZelUiMsgNotify::notifyMessageId() {
    return ZelUiMsgRegister::registerMessage(L"ZEL TORVX NOTIFY");
}

bool ZelUiMsgNotify::isValid() const {
    return codeOf(*this) >= 1 && codeOf(*this) <= kLastCode && kindOf(*this) >= kWithoutSender &&
           kindOf(*this) <= kLastKind;
}

int ZelUiMsgNotify::code() const {
    return isValid() ? static_cast<int>(codeOf(*this)) : 0;
}

// The second parameter is read as a pointer only for kWithSender. Other kinds up to kLastKind are
// valid but have no sender.
CWnd* ZelUiMsgNotify::sender() const {
    return isValid() && kindOf(*this) == kWithSender ? reinterpret_cast<CWnd*>(lParam()) : nullptr;
}

int ZelUiMsgNotify::senderControlId() const {
    const CWnd* const window = sender();
    return window ? window->controlId() : 0;
}
