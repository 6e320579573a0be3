// The values that one object has for the properties of one definition.
//
// The sets of an object are stored in the dictionary "ZEL_PROPERTY_SETS" of its extension dictionary, so they are
// copied and erased with it. All operations read the definition, which must therefore not be open for write.
#pragma once

#include <map>

#include "base/properties/PropertySetDef.h"

class ZelDbPropertySet : public ZelDbObject {
    XO_CLASS(ZelDbPropertySet)

public:
    ZelDbPropertySet() = default;
    // Starts with the defaults. `earlierSets` is added to those of the increments.
    ZelDbPropertySet(const ZelDbPropertySetDef& definition, int32_t earlierSets);

    XoDbObjectId definitionId() const { return m_definition; }
    XoDbObjectId ownerObjectId() const;  // the object that carries the set, or its holder

    // Both return KeyNotFound for an unknown property. A property that was defined after the set was made, or whose
    // type has changed since, has its default.
    Volo::ErrorStatus getAt(uint32_t propertyId, ZelVariant& value) const;
    // Returns InvalidInput for a value of the wrong type or outside the property's list, for a locked or automatic
    // property, and if the definition allows no edits.
    Volo::ErrorStatus setAt(uint32_t propertyId, const ZelVariant& value);

    enum class Overwrite { All, OnlyDefaults, AllButIncrements };
    // Takes the values of another set, of any definition in any drawing, by property name. Locked ones are taken too.
    Volo::ErrorStatus copyValuesFrom(const ZelDbPropertySet& other, Overwrite overwrite = Overwrite::All);
    // Takes back the values of its former state that a set of the definition `other` could not hold for it.
    Volo::ErrorStatus restoreValuesUnknownTo(const ZelDbPropertySetDef& other, const ZelDbPropertySet& former);
    // Returns how many sets its definition must have counted to give it its numbers; 0 if it has no increments.
    int32_t countForNumbers() const;
    // Stores the defaults that are missing, and drops the values of properties that no longer exist.
    Volo::ErrorStatus synchronize();
    Volo::ErrorStatus clearValues() { return assign(m_values, Values()); }

    void relations(ZelRelations& out) const override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    using Values = std::map<uint32_t, ZelVariant>;  // by property id
    ZelVariant valueOf(const ZelPropertyDef& property) const;

    XoDbObjectId m_definition;
    Values m_values;
};

// The sets that are stored on an object itself.
namespace Zel {

XoDbObjectIdArray propertySetsOf(const XoDbObject& object);
XoDbObjectIdArray propertySetsOf(XoDbObjectId object);                            // empty if the object cannot be read
XoDbObjectId findPropertySet(const XoDbObject& object, XoDbObjectId definition);  // null if it has none
XoDbObjectId findPropertySet(XoDbObjectId object, XoDbObjectId definition);

// These take an object that is open for write.
// Returns DuplicateKey if the object has such a set, and InvalidInput for a definition of another drawing. The
// definition must be closed, because a new set steps its counter.
Volo::ErrorStatus addPropertySet(XoDbObject& object, XoDbObjectId definition, XoDbObjectId* set = nullptr);
// Gives the object a copy of another one's set. If it has a set of that definition, that one takes the values.
Volo::ErrorStatus copyPropertySet(const ZelDbPropertySet& set, XoDbObject& object);
Volo::ErrorStatus removePropertySet(XoDbObject& object, XoDbObjectId definition);  // KeyNotFound if it has none
Volo::ErrorStatus purgePropertySets(XoDbObject& object);                           // removes all of them

// Returns the dictionary under that key of the object's extension dictionary, or null.
XoDbObjectId extensionSubdictionary(const XoDbObject& object, const wchar_t* key);
// Adds a new object to that dictionary, which is made if needed. `name` gets a number if it is taken.
Volo::ErrorStatus addToExtensionSubdictionary(XoDbObject& object, const wchar_t* key, const std::wstring& name,
                                              std::unique_ptr<XoDbObject> entry, XoDbObjectId& id);

}  // namespace Zel
