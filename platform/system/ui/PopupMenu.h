#pragma once

#include <cstdint>

class CMenu;

// Shows a menu at the cursor and waits for the user: it is asked through XoUiScript. Answers the picked item's command
// number, 0 when the menu was dismissed. Greyed items can't be picked.
int32_t xoTrackPopupMenu(CMenu& menu);
