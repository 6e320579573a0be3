// Hands over what belongs to a block reference, or to one occurrence of an object in it, when the reference is exploded
// or gets a definition of its own.
#pragma once

#include <functional>

#include "host/db/ObjectId.h"

class XoDbDatabase;
class XoDbIdMapping;

namespace Zel {

// Called by the session after every copy. Does nothing unless the copies are the pieces of a block reference, which is
// still there:
//   - the pieces get the property sets that are stored for objects in this reference;
//   - what is anchored to such an object, or tags it, is anchored to its piece;
//   - sections that show the reference show the pieces.
void handOverToPieces(const XoDbIdMapping& mapping);

// Call this when a block reference shows a new definition with these copies of the objects in the former one. The sets
// that are stored for an object in this reference now belong to its copy, and so does what is anchored to it or tags
// it.
void handOverToCopies(XoDbObjectId reference, const XoDbIdMapping& mapping);

// Call this before a block reference loses objects, and then the returned function with a copy of the reference that
// keeps them. What was anchored to these objects, or tags them, now belongs to them in the copy, which must still show
// the former definition.
std::function<void(XoDbObjectId copy)> prepareToFollowCopy(XoDbObjectId reference);

}  // namespace Zel
