// Places an entity with one drag and turns it with a second one. It neither enters a drawing nor is deleted.
#pragma once

class XoDbBlockReference;
class ZelDbEntity;

namespace Zelu {

// False when the user gives up in between: the entity then stays where it was dragged last.
bool jigLocateAndRotate(ZelDbEntity* entity, bool usesOrtho);
// A keyword ends it too. Without `offersFlips` there are none.
bool jigBlockRefLocateAndRotate(XoDbBlockReference* reference, bool usesOrtho, bool offersFlips);

}  // namespace Zelu
