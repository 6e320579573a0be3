// Compares what two drawings draw, and shows the differences in colour. Another module registers the commands.
//
// The "baseline" is the current drawing, and the "validate" drawing is the one that the user names. The latter is
// either read into memory, or opened as a document (see CompareSettings.h). In that mode the compare has two phases:
// the first records both drawings and sends "ZelVCompare" to the baseline's document, so that an entry is called again
// and reports.
#pragma once

#include "system/text/Text.h"

class ZelVisualFile;

namespace ZelVisualCompare {

// The functions that return a bool return false if the user cancels. They also return false, after printing the reason,
// if nothing could be compared.

// The entries for commands. If a second phase is due, they run it instead of asking.
bool compareWithDialog();
void compareWithPrompt();
ZelRmCString askValidateDrawing();  // Returns an empty path if the dialog is cancelled.

// Calls the handler if one is set, and otherwise one of the two modes. These do nothing if a name is empty, and add
// ".dwg" to a validate name that does not end so.
bool compareDrawings(const ZelRmCString& baseline, const ZelRmCString& validate);
bool compareInMemory(const ZelRmCString& baseline, const ZelRmCString& validate);
bool compareInDocuments(const ZelRmCString& baseline, const ZelRmCString& validate);

using CompareHandler = void (*)(const ZelRmCString& baseline, const ZelRmCString& validate);
void setCompareHandler(CompareHandler handler);  // Null brings the built-in compare back.

// Compares the trees, prints the outcome and lets the user look at the differences. Does nothing without the trees.
bool compareAndReport(ZelVisualFile& baseline, ZelVisualFile& validate);

bool isSecondPhaseDue();
void closeCompare();  // Drops a compare that waits for its second phase, and all that a compare shows.

}  // namespace ZelVisualCompare
