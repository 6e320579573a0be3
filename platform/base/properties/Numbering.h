// The numbers that the increments of a definition give to its sets.
#pragma once

#include "base/properties/PropertySetDef.h"

namespace Zel {

// Gives a number of a new increment to each present set that has none, in the order of the objects. The definition can
// be open for write. Gets how many numbers are taken.
Volo::ErrorStatus numberPresentSets(const ZelDbPropertySetDef& definition, const ZelPropertyDef& property,
                                    int32_t& count);
// Lets new sets of a definition go on after the numbers of these sets, which they got in another way.
Volo::ErrorStatus skipNumbersOf(const XoDbObjectIdArray& sets);

}  // namespace Zel
