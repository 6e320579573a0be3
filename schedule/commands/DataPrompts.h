// The questions that the property data commands ask. Each returns nothing, or an empty list, if the user ends it.
#pragma once

#include <optional>

#include "base/data/Dictionaries.h"
#include "base/data/ObjectContainer.h"
#include "base/data/Variant.h"

class ZelUiPrNestedEntity;

namespace ZelSchedule {

struct PropertyRef {
    XoDbObjectId definition;
    uint32_t propertyId;
};

// Asks for "Definition:Property" until the answer names a property that can be set.
std::optional<PropertyRef> promptPropertySetProperty(XoDbDatabase* db);
// The property's default decides the kind of question. A property that was defined without one is not asked for.
std::optional<ZelVariant> promptPropertyValue(const PropertyRef& property);
std::optional<bool> promptTrueFalse(const ZelRmCString& message, bool current);

// These ask until the answer names definitions of the working drawing.
std::optional<XoDbObjectId> promptDefinitionName(int32_t message, int32_t unknownNameMessage);
ZelStrObjIdList chooseDefinitionsByPattern();

// Returns the objects that store the selection's property sets, and reports those that were left out.
XoDbObjectIdArray dataLocationsOf(const XoDbObjectIdArray& selection);
XoDbObjectIdArray selectDataLocations();  // asks until the selection has some

// Leaves out objects on locked layers, and reports how many remain.
std::vector<ZelObjectEntry> withoutLocked(std::vector<ZelObjectEntry> objects);

// Returns the picked object with its path. A holder is replaced by its object, and its path continues that of the pick.
std::optional<ZelObjectEntry> forwardedPick(const ZelUiPrNestedEntity& prompt);

}  // namespace ZelSchedule
