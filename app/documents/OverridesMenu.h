// The host's menu item that switches the overrides of the current layer key style on and off.
#pragma once

enum class ZelOverridesMenuState { NotApplicable = 0, On = 1, Off = 2 };  // greyed, checked and unchecked

void zelSetOverridesMenuItem(ZelOverridesMenuState state);
