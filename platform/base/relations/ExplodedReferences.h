// Hands over what belongs to a block reference, or to one occurrence of an object in it, when the reference is
// exploded.
#pragma once

class XoDbIdMapping;

namespace Zel {

// Called by the session after every copy. Does nothing unless the copies are the pieces of a block reference, which is
// still there:
//   - the pieces get the property sets that are stored for objects in this reference;
//   - what is anchored to such an object, or tags it, is anchored to its piece;
//   - sections that show the reference show the pieces.
void handOverToPieces(const XoDbIdMapping& mapping);

}  // namespace Zel
