#pragma once

#include <cstdint>

class CMenu;

// Shows a menu at the cursor and waits for the user's choice, which XoUiScript supplies. Returns the command number of
// the chosen item, or 0 if the menu was dismissed. Greyed items can't be chosen.
int32_t xoTrackPopupMenu(CMenu& menu);
