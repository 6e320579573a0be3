#include "system/process/Output.h"

#include <cstdio>

namespace {

XoOutputSink& currentSink() {
    static XoOutputSink sink;
    return sink;
}

}  // namespace

void xoutPrint(std::wstring_view text) {
    if (currentSink()) {
        currentSink()(text);
        return;
    }
    const std::string bytes = xoToUtf8(text);
    std::fwrite(bytes.data(), 1, bytes.size(), stdout);
}

XoOutputSink xoSetOutputSink(XoOutputSink sink) {
    return std::exchange(currentSink(), std::move(sink));
}
