// Stands in for the input functions until their own files are here: weak, so that those take over by being linked, and
// failing, so that nobody takes them for the real ones. This file goes with their coming.
#include "host/ed/CommandInput.h"
#include "host/ed/IdleInput.h"
#include "host/ed/InputPoint.h"
#include "host/ed/Ucs.h"

#define XO_WEAK __attribute__((weak))

XO_WEAK XoGePoint3d xoedTrans(const XoGePoint3d& point, XoEdSystem, XoEdSystem, bool) {
    return point;
}
XO_WEAK int xoedGetCurrentUCS(XoGeMatrix3d&) {
    return XoResult::Error;
}
XO_WEAK int xoedCmdS(const resbuf*, bool, void*) {
    return XoResult::Error;
}
XO_WEAK void xoedStartInput() {}
XO_WEAK void xoedAddLateCommands() {}
XO_WEAK void xoedEndInput() {}
XO_WEAK XoEdInputPointManager::XoEdInputPointManager(XoApDocument* document) : m_document(document) {}
XO_WEAK XoEdInputPointManager::~XoEdInputPointManager() = default;
XO_WEAK XoEdInputToken XoEdInputToken::typed(const std::wstring&) {
    return {};
}
XO_WEAK XoEdInputToken XoEdInputToken::probe(std::function<void()>) {
    return {};
}
XO_WEAK XoEdInputQueue& XoEdInputQueue::instance() {
    static XoEdInputQueue queue;
    return queue;
}
XO_WEAK void XoEdInputQueue::feed(XoEdInputToken) {}
