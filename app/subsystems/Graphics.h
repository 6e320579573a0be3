// What the application needs of sections and of the visual compare. The subsystem defines these functions.
#pragma once

class XoDbDatabase;

void stopVisualCompare();  // Takes its graphics off the screen before the library is unloaded.
// Regenerates the 2D sections that are out of date in the drawings that `db` references, and then its own. With
// `isReference`, `db` is treated as a referenced drawing too: it may be reloaded, and so be destroyed. No undo is kept.
void updateSectionsInDatabase(XoDbDatabase* db, bool isReference);
// Does the same in the drawings that `host` references, but changes no file. Sections in drawings with overlays stay as
// they are, since the overlays are not loaded.
void updateLoadedSections(XoDbDatabase& host);
