// Notices about drawings of other versions.
#pragma once

// Tells that a drawing is being saved for an older program; nothing for the present file format, 33, and while a
// package of drawings is made. A script gets a line instead of a dialog.
extern "C" void displaySavingToPreviousVersionMsg(int format);
