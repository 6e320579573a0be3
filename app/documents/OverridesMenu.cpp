#include "app/documents/OverridesMenu.h"

#include "host/ed/UiContext.h"

// The menu shows a new state only if the item is reset to unchecked first.
void zelSetOverridesMenuItem(ZelOverridesMenuState state) {
    const std::wstring item = L"GPLV.ZELID_OverridesOnOff=";
    xoedMenuCmd(item.c_str());
    if (state != ZelOverridesMenuState::Off)
        xoedMenuCmd((item + (state == ZelOverridesMenuState::On ? L"!." : L"~")).c_str());
}
