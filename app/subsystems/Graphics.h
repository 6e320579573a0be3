// What the application needs of sections and of the visual compare. The subsystem defines these functions.
#pragma once

class XoDbDatabase;

void stopVisualCompare();  // Takes its graphics off the screen before the library is unloaded.
// Regenerates the 2D sections that are out of date in the drawings that `db` references, and then its own. With
// `isReference`, `db` is treated as a referenced drawing too: it may be reloaded, and so be destroyed. No undo is kept.
void updateSectionsInDatabase(XoDbDatabase* db, bool isReference);

// Every road to a picture of a drawing calls one of these functions, so that all of them show the same. They bring up
// to date what depends on other files, without an undo step and without changing a file.
//
// Does this in the drawings that `host` references: first what follows objects in other files, in each drawing after
// those below it, and then the sections in the same order. Takes little time if the references are as at the last call.
// Sections in overlays and those that show an overlay stay as they are, since it is not loaded.
void bringReferencesUpToDate(XoDbDatabase& host);
// Then also updates what follows objects in references in the drawing itself, and flags its sections that have become
// out of date. Call this for every drawing that was read from a file or copied.
void bringUpToDate(XoDbDatabase& drawing);
