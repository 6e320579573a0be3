// Called only by other modules.
#pragma once

// Informs the user that a drawing is being saved in the format of an older program version. Does nothing for the
// current file format and while a package of drawings is created. While a script runs, prints a line instead of
// showing a dialog.
extern "C" void displaySavingToPreviousVersionMsg(int format);
