// A property set definition names the properties of a set and the objects that can carry one.
#pragma once

#include "base/properties/Classifications.h"
#include "base/properties/PropertyValues.h"

struct ZelPropertyDef {
    ZelRmCString name = {}, globalName = {};
    ZelPropertyType type = ZelPropertyType::Text;
    ZelVariant defaultData = {};  // for increments: the value of the first set
    bool isLocked = false;        // keeps the value that it got when the set was made
    bool isAutomatic = false;     // supplied by the definition, never by the user
    XoDbObjectId listDefinition = {}, format = {};
    uint32_t id = 0;  // given by the definition, and never given twice
    // The default when the property was added, and those that followed because the former ones did not fit a new type.
    // The definition keeps them. There are none if the property came with sets from another drawing.
    std::vector<ZelVariant> firstDefaults = {};
    int32_t skippedNumbers = 0;  // of an increment; the definition keeps them too
    int32_t numbersInFile = 0;   // likewise; see ZelDbPropertySetDef::skipNumbersInFile

    // The value of sets that were made before the property, if they have one. It is never a later default.
    std::optional<ZelVariant> valueInOlderSets() const;
    bool isForNewSets() const { return !firstDefaults.empty() || !defaultData.isEmpty(); }
    bool operator==(const ZelPropertyDef&) const = default;
};

// The objects to which a definition applies; ZelPsdFilters evaluates this.
struct ZelPropertySetScope {
    ZelRmCStringArray classNames = {};
    ZelClassificationArray::Shared filter = {};
    bool appliesToAll = false;
    bool operator==(const ZelPropertySetScope& other) const {
        return classNames == other.classNames && appliesToAll == other.appliesToAll &&
               !ZelClassificationArray::differs(filter.get(), other.filter.get());
    }
};

class ZelDbPropertySetDef : public ZelDbStyle {
    XO_CLASS(ZelDbPropertySetDef)

public:
    bool isFoundByName() const override { return true; }
    static constexpr const wchar_t* kDictionary = L"ZEL_PROPERTY_SET_DEFS";

    // --- What it applies to; ZelPsdFilters evaluates these ---
    const ZelRmCStringArray& appliesTo() const { return m_classNames; }
    bool isStyleBased() const { return m_isStyleBased; }  // the names are those of style classes
    Volo::ErrorStatus setAppliesTo(const ZelRmCStringArray& classNames, bool isStyleBased);
    bool appliesToAll() const { return m_appliesToAll; }
    Volo::ErrorStatus setAppliesToAll(bool toAll) { return assign(m_appliesToAll, toAll); }
    const ZelClassificationArray::Shared& classificationFilter() const { return m_filter; }
    Volo::ErrorStatus setClassificationFilter(const XoDbObjectIdArray& classifications);
    ZelPropertySetScope scope() const { return {m_classNames, m_filter, m_appliesToAll}; }
    Volo::ErrorStatus setScope(const ZelPropertySetScope& scope);

    // --- Protection ---
    bool isLocked() const { return m_isLocked; }  // editors must not change the definition itself
    Volo::ErrorStatus setLocked(bool isLocked) { return assign(m_isLocked, isLocked); }
    bool showsValues() const { return m_showsValues; }  // its sets are listed in worksheets
    bool allowsEdits() const { return m_allowsEdits; }  // the values of its sets can be changed
    Volo::ErrorStatus setAccess(bool showsValues, bool allowsEdits);

    // --- Properties. The pointers are null if there is no such property, and names are compared without case. ---
    const std::vector<ZelPropertyDef>& properties() const { return m_properties; }
    const ZelPropertyDef* property(uint32_t id) const;
    const ZelPropertyDef* property(const ZelRmCString& name) const;
    // Both return DuplicateKey for a name in use, and InvalidInput for an empty name or a default of the wrong type. If
    // the property becomes an increment, the present sets without a number get the next ones.
    Volo::ErrorStatus addProperty(ZelPropertyDef property);
    Volo::ErrorStatus replaceProperty(ZelPropertyDef property);  // the one with the same id
    Volo::ErrorStatus removeProperty(uint32_t id);
    Volo::ErrorStatus addUnnumberedProperty(ZelPropertyDef property);
    // Adds a property that only the sets of another drawing's objects have. The present sets have no value of it, and
    // new ones get none until the property is given a default in this drawing.
    Volo::ErrorStatus addForeignProperty(ZelPropertyDef property);
    // Gives the next numbers of an increment to the present sets without one. Does nothing for other types.
    Volo::ErrorStatus numberPresentSets(const ZelRmCString& propertyName, bool isNew = true);

    // Counts a new set and returns how many were counted before. Increments add that number to their default.
    Volo::ErrorStatus countNewSet(int32_t& earlierSets);
    int32_t countedSets() const { return m_countedSets; }
    // How many numbers of an increment come before that of the next new set.
    int32_t numbersBeforeNext(const ZelPropertyDef& increment) const {
        return m_countedSets + increment.skippedNumbers;
    }
    // Lets new sets go on after numbers that were given in another way. Does nothing for numbers that are very large.
    Volo::ErrorStatus skipNumbers(uint32_t propertyId, int64_t numbersBeforeNext);
    Volo::ErrorStatus skipNumbersOf(const ZelDbPropertySetDef& other);  // by the names of the properties
    // The same for objects that the present edit in place will save in a file. These numbers count from the start of
    // the increment there. The definition in the file takes them over when the edit is saved; this drawing's own
    // numbers stay as they are.
    Volo::ErrorStatus skipNumbersInFile(uint32_t propertyId, int32_t numbersBeforeNext);
    int32_t numbersInFile(const ZelPropertyDef& property) const;  // 0 if this edit has given none
    Volo::ErrorStatus takeOverNumbers(const ZelDbPropertySetDef& counting, XoDbObjectId edit);

    void relations(ZelRelations& out) const override;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    Volo::ErrorStatus prepareToStore(ZelPropertyDef& property);

    ZelRmCStringArray m_classNames;
    ZelClassificationArray::Shared m_filter;
    std::vector<ZelPropertyDef> m_properties;
    int32_t m_lastPropertyId = 0, m_countedSets = 0;
    XoDbObjectId m_countingEdit;  // the edit that gave the numbers in the file
    bool m_isStyleBased = false, m_appliesToAll = false, m_isLocked = false, m_showsValues = true, m_allowsEdits = true;
};

class ZelDbPropertySetDefDictionary : public ZelDbDefDictionary {
    XO_CLASS(ZelDbPropertySetDefDictionary)

public:
    explicit ZelDbPropertySetDefDictionary(XoDbDatabase* db = nullptr);
};

// A property as texts name it: "Definition:Property".
struct ZelPropertyName {
    ZelRmCString definition, property;

    static std::optional<ZelPropertyName> parse(const ZelRmCString& text);  // splits at the first colon
    ZelRmCString text() const { return definition + L":" + property; }
};
