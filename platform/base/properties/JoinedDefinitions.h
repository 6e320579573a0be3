// Lets a property set definition take over the sets of another one, also from another drawing.
#pragma once

#include <functional>

#include "base/properties/PropertySetDef.h"

namespace Zel {

// Returns the classifications of the same names in another drawing. Those that it lacks are added.
ZelClassificationArray counterparts(const ZelClassificationArray& classifications, XoDbDatabase* drawing);

// Adds the properties that only the source has, and returns their names. The present sets show their defaults, but get
// no numbers until `numberPresentSets` is called. Returns InvalidInput if the target is locked.
Volo::ErrorStatus addMissingProperties(const ZelDbPropertySetDef& source, ZelDbPropertySetDef& target,
                                       ZelRmCStringArray& added);
// Adds those of the wanted properties that only the source has, for sets that come from its drawing or go there (see
// addForeignProperty).
Volo::ErrorStatus addForeignProperties(
    const ZelDbPropertySetDef& source, ZelDbPropertySetDef& target,
    const std::function<bool(const ZelPropertyDef&)>& isWanted = [](const ZelPropertyDef&) { return true; });
// Lets the target also apply to the objects of the source, which must be of the same kind. Returns InvalidInput if it
// is locked and does not do so already.
Volo::ErrorStatus applyAlsoLike(const ZelDbPropertySetDef& source, ZelDbPropertySetDef& target);

}  // namespace Zel
