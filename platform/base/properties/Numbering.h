// The numbers that the increments of a definition give to its sets.
#pragma once

#include "base/properties/PropertySetDef.h"

namespace Zel {

// Gives a number of a new increment to each present set that has none, in the order of the objects. The definition can
// be open for write. Gets the count of sets at which the next number is free.
Volo::ErrorStatus numberPresentSets(const ZelDbPropertySetDef& definition, const ZelPropertyDef& property,
                                    int32_t& count);
// Lets new sets of a definition go on after the numbers of these sets, which came from elsewhere.
Volo::ErrorStatus countNumbersOf(const XoDbObjectIdArray& sets);

}  // namespace Zel
