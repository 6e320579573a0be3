// Places an entity with one drag and turns it with a second one. The entity is neither added to a drawing nor deleted.
#pragma once

class XoDbBlockReference;
class ZelDbEntity;

namespace Zelu {

// Return false if the user cancels; the entity then keeps its last position.
bool jigLocateAndRotate(ZelDbEntity* entity, bool usesOrtho);
// A keyword also ends it. Without `offersFlips`, there are no keywords.
bool jigBlockRefLocateAndRotate(XoDbBlockReference* reference, bool usesOrtho, bool offersFlips);

}  // namespace Zelu
