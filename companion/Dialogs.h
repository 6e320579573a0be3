// The host dialogs that the companion really carries out. The names that its name dialogs answer come from the answers
// queued in XoUiScript, field "name"; without one the dialog is cancelled.
#pragma once

void registerCompanionDialogs();
void unregisterCompanionDialogs();
