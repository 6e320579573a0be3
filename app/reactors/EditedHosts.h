// Keeps objects anchored, and tags tied, to objects of a reference when these are edited in place. Sections go on
// showing these objects.
#pragma once

#include <unordered_set>
#include <vector>

#include "app/subsystems/Blocks.h"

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

// Objects that follow a host make its motions, but don't follow its new shape. Call the first two functions before a
// check-in copies anything.
std::vector<ZelReshapedHost> reshapedHosts(const XoDbLongTransaction& transaction);
void recordFollowers(const XoDbLongTransaction& transaction, const std::vector<ZelReshapedHost>& hosts);
void forgetFollowers(const std::vector<ZelReshapedHost>& hosts);  // if the check-in fails
// Keeps what is anchored to whole hosts in place, in any drawing. Call this when the hosts have changed, and before
// anchorToPieces. The copied objects have their places already.
void keepAnchoredInPlace(const std::vector<ZelReshapedHost>& hosts, const XoDbIdMapping& copies, XoDbDatabase* drawing);
// Places the other recorded followers.
void placeFollowers(std::vector<ZelReshapedHost>& hosts, const XoDbIdMapping& copies);
// Call this after undo. It can have taken back a check-in, but not in the file that this has saved.
void followSavedHosts(XoDbDatabase& drawing);
