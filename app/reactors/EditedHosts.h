// Keeps objects anchored, and tags tied, to objects of a reference when these are edited in place. What hangs on such
// an object hangs on its working copy meanwhile, and so follows it by the same code as in any drawing. Sections go on
// showing these objects.
#pragma once

#include "host/db/ObjectId.h"

class XoDbIdMapping;
class XoDbLongTransaction;

// Appends the objects of the same block that follow the listed ones, directly or through others. They take part in the
// edit.
void appendFollowers(const XoDbLongTransaction& transaction, XoDbObjectIdArray& ids);

// Call this when a check-out has copied objects. What hangs on them in the drawing of the edit now hangs on the copies.
void leadToWorkingCopies(const XoDbLongTransaction& transaction);
// Call this when an edit has ended. All of that now hangs on what the reference has in place of the copies. `written`
// has the objects that a check-in has copied, and is empty if the edit was discarded.
void leadToOriginals(const XoDbLongTransaction& transaction, const XoDbIdMapping& written);

// Call this when a check-in has copied objects. Those that were anchored to an object of the reference from outside now
// follow it within its drawing. All anchors remember the places there, not those during the edit.
void anchorWithinReference(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
// Call this when a check-in has copied objects. Sections that show a block reference also show the pieces into which it
// was exploded.
void showPiecesInSections(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
