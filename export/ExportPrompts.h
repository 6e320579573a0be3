// The questions of the export on the command line.
#pragma once

#include "export/ExportOptions.h"

namespace ZelExport {

bool refEditActive();  // of the current document; prints a message if so
void listSettings(const Options& options, int version);
void askBindType(Options& options);
// Offers the options until the user presses Enter. Returns false if the user cancels the export.
bool askForOptions(Options& options, int& version);

}  // namespace ZelExport
