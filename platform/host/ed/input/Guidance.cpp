/*
 * Holds one switch for the whole program and prints guidance only while it is on.
 */
#include "host/ed/input/Guidance.h"

#include "system/process/Output.h"

namespace {

bool isGuiding = false;

}  // namespace

void xoedSetGuidance(bool isOn) {
    isGuiding = isOn;
}

bool xoedGuide(std::wstring_view text) {
    if (isGuiding)
        xoutPrintf(L"\n%s", text);
    return isGuiding;
}
