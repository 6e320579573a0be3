// The host's menu item that switches the overrides of the current layer key style on and off.
#pragma once

enum class ZelOverridesMenuState { NotApplicable = 0, On = 1, Off = 2 };  // Greyed, checked and plain.

void zelSetOverridesMenuItem(ZelOverridesMenuState state);
