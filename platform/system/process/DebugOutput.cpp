#include "system/process/DebugOutput.h"

namespace {

XoDebugListener& currentListener() {
    static XoDebugListener listener;
    return listener;
}

}  // namespace

void xoDebugPrint(std::wstring_view text) {
    if (currentListener())
        currentListener()(text);
}

XoDebugListener xoSetDebugListener(XoDebugListener listener) {
    return std::exchange(currentListener(), std::move(listener));
}
