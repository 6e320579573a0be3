// The numbers that the increments of a definition give to its sets.
#pragma once

#include "base/properties/PropertySetDef.h"

namespace Zel {

// Gives a number of an increment to each present set that has none, in the order of the objects. If the property is not
// new but has another type now, these are the sets without a value that fits. The definition can be open for write.
// Gets how many numbers are taken.
Volo::ErrorStatus numberPresentSets(const ZelDbPropertySetDef& definition, const ZelPropertyDef& property, bool isNew,
                                    int32_t& count);
// Lets new sets of a definition go on after the numbers of these sets, which they got in another way. Sets that belong
// to an edited file only count there.
Volo::ErrorStatus skipNumbersOf(const XoDbObjectIdArray& sets);

}  // namespace Zel
