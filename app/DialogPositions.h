// Two user preferences: whether similar dialogs open at a shared position, and whether similar viewers do. Both are
// cached in memory.
#pragma once

#include "system/text/Text.h"

const wchar_t* zelPreferencesSection();   // shared by all applications of the product family
ZelRmCString zelAppPreferencesSection();  // of this application; empty if there is none
const wchar_t* zelCommonPositionKey();
const wchar_t* zelCommonViewerPositionKey();

// With `reread`, these read the setting, which defaults to true. Otherwise they return the cached value.
bool zelUseCommonPosition(bool reread);
bool zelUseCommonViewerPosition(bool reread);
void zelSetUseCommonPosition(bool value, bool updateCopy, bool write);
void zelSetUseCommonViewerPosition(bool value, bool updateCopy, bool write);

void readDialogPositions();  // reloads both cached values
