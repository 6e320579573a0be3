// Whether similar dialogs open at one shared position, and whether similar viewers do: two preferences of the user,
// with a copy in memory for quick answers.
#pragma once

#include "system/text/Text.h"

const wchar_t* zelPreferencesSection();   // shared by the family
ZelRmCString zelAppPreferencesSection();  // this application's; empty without an application
const wchar_t* zelCommonPositionKey();
const wchar_t* zelCommonViewerPositionKey();

// With `reread` from the settings, true when nothing is settled; else the copy in memory.
bool zelUseCommonPosition(bool reread);
bool zelUseCommonViewerPosition(bool reread);
void zelSetUseCommonPosition(bool value, bool updateCopy, bool write);
void zelSetUseCommonViewerPosition(bool value, bool updateCopy, bool write);

void readDialogPositions();  // both copies from the settings
