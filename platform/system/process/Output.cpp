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
    xoutWrite(text);
}

void xoutWrite(std::wstring_view text) {
    std::wstring shown;
    shown.reserve(text.size());
    for (wchar_t character : text) {
        const bool isControl = character < 0x20 || (character >= 0x7f && character < 0xa0);
        if (character == L'\r')  // A repeated prompt begins with it, to take the place of the former one.
            character = L'\n';
        if (isControl && character != L'\n' && character != L'\t')
            shown += {L'^', static_cast<wchar_t>((character ^ 0x40) & 0x7f)};
        else
            shown += character;
    }
    const std::string bytes = xoToUtf8(shown);
    std::fwrite(bytes.data(), 1, bytes.size(), stdout);
}

XoOutputSink xoSetOutputSink(XoOutputSink sink) {
    return std::exchange(currentSink(), std::move(sink));
}
