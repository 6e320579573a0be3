#pragma once

#include "system/ui/UiScript.h"

class LineSource;

// Puts a dialog to the user on the command line: prints its texts, then asks for its button or for each of its fields.
// Enter keeps a default, and Esc cancels the dialog.
XoUiAnswer askAtTerminal(LineSource& terminal, const XoUiQuestion& question);
