// The values that one object has for the properties of one definition.
//
// The sets of an object are stored in the dictionary "ZEL_PROPERTY_SETS" of its extension dictionary, so they are
// copied and erased with it. All operations read the definition, which must therefore not be open for write.
//
// An object inside block references can also have sets on the outer levels of its path (see PathSets.h). Such an outer
// set has only those values of its own that were entered there, and its numbers. For every other property it returns
// the value of the next level that has it, so that it follows the file or block that contains the object.
//
// A value stays as it was entered when its property gets another type. It is returned in that type, or as it is if the
// type cannot say it.
#pragma once

#include <map>

#include "base/data/ObjectContainer.h"
#include "base/properties/PropertySetDef.h"

class ZelDbPropertySet : public ZelDbObject {
    XO_CLASS(ZelDbPropertySet)

public:
    ZelDbPropertySet() = default;
    // Starts with the defaults. `earlierSets` is added to those of the increments. A set that will be saved in another
    // drawing is a guest here, and starts with the properties and defaults of the definition there.
    ZelDbPropertySet(const ZelDbPropertySetDef& definition, int32_t earlierSets,
                     const ZelDbPropertySetDef* definitionThere = nullptr);

    XoDbObjectId definitionId() const { return m_definition; }
    XoDbObjectId ownerObjectId() const;  // the object that carries the set, or its holder

    // Both return KeyNotFound for an unknown property. getAt also does if the set has no value, because the property is
    // one of another drawing. If the property was defined after the set was made, the set has its first default. The
    // value can also be asked for in another type than that of the property.
    Volo::ErrorStatus getAt(uint32_t propertyId, ZelVariant& value, std::optional<ZelPropertyType> type = {}) const;
    // Returns InvalidInput for a value of the wrong type or outside the property's list, for a locked or automatic
    // property, and if the definition allows no edits.
    Volo::ErrorStatus setAt(uint32_t propertyId, const ZelVariant& value);

    // `AllAsStored` is for sets that will return, perhaps to a property of another type.
    enum class Overwrite { All, OnlyDefaults, AllButIncrements, AllAsStored };
    // Takes the values of another set, of any definition in any drawing, by property name. Locked ones are taken too.
    // Of an outer set, it takes what was entered there.
    Volo::ErrorStatus copyValuesFrom(const ZelDbPropertySet& other, Overwrite overwrite = Overwrite::All);
    // Takes back the values of its former state for properties that the definition `other` lacks.
    Volo::ErrorStatus restoreValuesUnknownTo(const ZelDbPropertySetDef& other, const ZelDbPropertySet& former);
    // Drops the values of properties that no longer exist.
    Volo::ErrorStatus synchronize();
    // Becomes a set of that definition with the values of the other set.
    Volo::ErrorStatus takeOver(const ZelDbPropertySet& other, XoDbObjectId definition, Overwrite overwrite);
    // Gives it the defaults that a new set would have for properties without a value.
    Volo::ErrorStatus addMissingValues(int32_t earlierSets);

    // A guest belongs to an object of another drawing that is edited in place, or came with an object to which the
    // definition does not apply here. The object keeps it. It only has the properties that it came with, and values
    // that were entered since.
    bool isGuest() const { return m_isGuest; }
    Volo::ErrorStatus setGuest(bool isGuest) { return assign(m_isGuest, isGuest); }

    // --- For the functions of this folder, which have the definition open ---
    bool hasEntered(const ZelPropertyDef& property) const;
    bool hasValue(const ZelPropertyDef& property) const { return hasEntered(property) || firstValue(property); }
    bool hasValueOfItsOwn(const ZelPropertyDef& property) const;  // also one that it started with
    bool hasUnfitValue(const ZelPropertyDef& property) const;
    // Returns how many numbers there are from the first one to that of the set; 0 if it has none.
    int32_t numbersUpTo(const ZelPropertyDef& increment) const;
    Volo::ErrorStatus setNumber(const ZelPropertyDef& increment, int32_t earlierNumbers);
    void becomeOuter(const ZelDbPropertySetDef& definition);  // for a new set
    // Lets a new outer set show the numbers that the object has on the next levels instead of its own.
    Volo::ErrorStatus followNumbersOf(const ZelObjectEntry& nextLevel);

    void relations(ZelRelations& out) const override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    using Values = std::map<uint32_t, ZelVariant>;  // by property id
    static Volo::ErrorStatus readValues(XoDbDwgFiler& filer, Values& values);
    std::optional<ZelVariant> enteredValue(const ZelPropertyDef& property) const;
    std::optional<ZelVariant> firstValue(const ZelPropertyDef& property) const;  // while none is entered
    ZelVariant valueOf(const ZelPropertyDef& property) const;                    // without regard to other levels
    bool isOuter() const;
    std::optional<ZelVariant> valueOnNextLevel(const ZelPropertyDef& property, const ZelRmCString& definition,
                                               std::optional<ZelPropertyType> type) const;

    XoDbObjectId m_definition;
    Values m_values;  // those that were entered; in a set on the object itself also its defaults
    Values m_firstValues;
    bool m_isGuest = false;
};

// The sets that are stored on an object itself.
namespace Zel {

XoDbObjectIdArray propertySetsOf(const XoDbObject& object);
XoDbObjectIdArray propertySetsOf(XoDbObjectId object);                            // empty if the object cannot be read
XoDbObjectId findPropertySet(const XoDbObject& object, XoDbObjectId definition);  // null if it has none
XoDbObjectId findPropertySet(XoDbObjectId object, XoDbObjectId definition);

// Returns null unless the object will be saved in an external reference that is being edited in place, and its file has
// a definition of that name. That one then decides what a new object gets.
XoDbObjectId definitionInEditedFile(XoDbObjectId object, const ZelRmCString& name);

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
