// Keeps objects anchored, and tags tied, to objects of a reference when these are edited in place. Sections go on
// showing these objects.
#pragma once

#include "host/db/ObjectId.h"

class XoDbDatabase;
class XoDbIdMapping;
class XoDbLongTransaction;

// Call this when an edit has ended. Objects that stay in the drawing and were anchored to a copy follow its original
// now.
void anchorToOriginals(const XoDbLongTransaction& transaction);
// Call this when a check-in has copied objects. Those that were anchored to an object of the reference from outside now
// follow it within its drawing. All anchors remember the places there, not those during the edit.
void anchorWithinReference(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
// Call this when a check-in has copied objects. Sections that show a block reference also show the pieces into which it
// was exploded.
void showPiecesInSections(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies);
// Call this when an edit has ended, and before that when a check-in has copied objects. In this drawing, what was
// anchored to an object in a block reference that the edit has exploded, or tagged it, is anchored to its piece. The
// piece also gets the property data that outer references have for the object.
void anchorToPieces(const XoDbLongTransaction& transaction, const XoDbIdMapping& copies, XoDbDatabase* drawing);
// Returns the originals that the edit has not moved, but perhaps cut, extended, reshaped or converted. Call this before
// the check-in copies anything.
XoDbObjectIdArray hostsThatStay(const XoDbLongTransaction& transaction);
// Keep what follows these originals in place. The first two functions are for their own drawing; call them before and
// after a check-in has copied objects. Call the last one for the drawing that shows them, when the edit has ended.
void recordFollowers(const XoDbLongTransaction& transaction, const XoDbObjectIdArray& hosts);
void keepFollowersInPlace(XoDbDatabase* origin);
void keepAnchoredInPlace(const XoDbObjectIdArray& hosts, XoDbDatabase* drawing);
