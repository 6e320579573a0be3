// Operations on the property data of objects. Paths list block references, outermost first.
#pragma once

#include "base/properties/LocatedPropertySets.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySetDef.h"

class ZelDbEntity;
class ZelOverrideScheduleDataLocation;
class ZelOverrideTagLooks;

namespace ZelScheduleDataUtils {

// --- Finding sets and values ---

// Adds the sets of all levels to the map.
void locatePropertySets(XoDbObjectId object, const XoDbObjectIdArray& path, ZelLocatedPropertySetMap& located);
inline void locatePropertySets(XoDbObjectId object, ZelLocatedPropertySetMap& located) {
    locatePropertySets(object, {}, located);
}
inline void clear(ZelLocatedPropertySetMap& located) {
    located.clear();
}

// Returns the set that the user sees for that definition name: the outermost one of the object, else that of its style.
// The name is compared without case.
XoDbObjectId effectivePropertySet(const ZelObjectEntry& object, const ZelRmCString& definitionName);
// Returns the property that the user sees: that of the outermost set of the object which has it, else of its style.
Zel::SetProperty shownProperty(const ZelObjectEntry& object, const ZelPropertyName& name);
// Returns its formatted value, or nothing if there is no such set. A tag can have looks of its own.
std::optional<ZelRmCString> formattedValue(const ZelObjectEntry& object, const ZelPropertyName& name,
                                           const ZelOverrideTagLooks* looks = nullptr);

// Gets the object and the path for which a holder keeps sets. For any other id, gets that object itself. Returns
// KeyNotFound for a holder whose object cannot be found at present.
Volo::ErrorStatus forwardedObject(XoDbObjectId id, ZelObjectEntry& object, bool& isForwarded);

// Returns null if the entity has no such override.
const ZelOverrideScheduleDataLocation* getDataLocationOverride(const ZelDbEntity& entity);

// --- Changing values ---

// Returns KeyNotFound if the object has no set of the definition, or the definition no such property.
Volo::ErrorStatus setPropertyValueExt(const XoDbObject& object, XoDbObjectId definition, uint32_t propertyId,
                                      const ZelVariant& value);
// Lets a new set on an outer level show all values that the object has from the next level on. Without this, it has
// numbers of its own.
Volo::ErrorStatus cloneProperties(XoDbObjectId set, const ZelObjectEntry& nextLevel);
// Gives an object that is open for write the sets of another object of its drawing. Increments are counted anew.
Volo::ErrorStatus copyPropertySets(const XoDbObject& source, XoDbObject& target);
// Attaches those of the definitions that the object does not have yet. Returns the first failure.
Volo::ErrorStatus addPropertySetsToTarget(const XoDbObjectIdArray& definitions, XoDbObjectId target);

// --- Definitions ---

Volo::ErrorStatus getPropSetDefId(XoDbDatabase* db, const ZelRmCString& name, XoDbObjectId& id);
// Returns the object-based definitions that apply to the class and ask for no classification.
XoDbObjectIdArray getAvailablePropertySetDefFor(const ZelRmCString& className, XoDbDatabase* db);
bool usePropertySetExclusiveMatchEntClassifications(XoDbObjectId definition, XoDbObjectId object);
// Returns the names that the drawing has no definition for.
ZelRmCStringArray getPropertySetDefsToImport(XoDbDatabase* db, const ZelRmCStringArray& names);
// Copies definitions with their formats, lists and classifications. If the source lacks one of them, the others are
// copied and KeyNotFound is returned.
Volo::ErrorStatus importPropertySetDefs(XoDbDatabase* source, XoDbDatabase* target, const ZelRmCStringArray& names);
Volo::ErrorStatus importPropertySetDefs(const ZelRmCString& sourceFile, XoDbDatabase* target,
                                        const ZelRmCStringArray& names);

}  // namespace ZelScheduleDataUtils
