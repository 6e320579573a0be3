// Drawing objects that show a component of a detail know which one.
#pragma once

#include "host/db/ObjectId.h"

namespace Zelu {

// Whether all of the objects show the same one. False for none, and when one of them shows no component.
bool haveSameDetailComponent(const XoDbObjectIdArray& ids);

}  // namespace Zelu
