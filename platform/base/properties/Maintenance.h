// Inspects and repairs all sets of a property set definition. The definition must not be open.
#pragma once

#include "base/properties/PropertySetDef.h"

namespace Zel {

// Returns the sets of the definition whose objects are not erased.
XoDbObjectIdArray propertySetsUsing(XoDbObjectId definition);

// Both print one line for each property.
Volo::ErrorStatus dumpPropertySetDef(XoDbObjectId definition);
Volo::ErrorStatus dumpPropertySet(XoDbObjectId set);

// Values that the present type of their property cannot say.
struct UnfitValues {
    ZelPropertyName property;
    ZelPropertyType type;
    int count;
};
std::vector<UnfitValues> unfitValuesOf(XoDbObjectId definition);

// Drops the values of properties that no longer exist from all sets.
Volo::ErrorStatus syncPropertySetDef(XoDbObjectId definition);
// Removes the sets from the objects to which the definition no longer applies.
Volo::ErrorStatus cleanPropertySetDef(XoDbObjectId definition, int& removedSets);

struct MergeOptions {
    bool overwriteExisting = false;  // also replaces the values of the target that differ from their defaults
    bool deleteSource = false;       // erases the source definition and its sets
};
// Gives every object with a set of the source a set of the target, and moves the values by property name. The target
// gains the properties and classes that only the source has. Returns InvalidInput, and changes nothing, if that would
// change or delete a locked definition, or if only one of the two is style-based.
Volo::ErrorStatus mergePropertySetDefs(XoDbObjectId source, XoDbObjectId target, const MergeOptions& options);

}  // namespace Zel
