// The base class of entities that exist only during an in-place edit. Whoever copies one makes another component that
// the editor does not know; the end of the edit erases it too.
#pragma once

#include "base/entity/DbEntity.h"

class ZelDbInplaceComponent : public ZelDbEntity {
    XO_CLASS(ZelDbInplaceComponent)
};
