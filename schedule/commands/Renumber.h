// Gives consecutive numbers to one property of the objects that the user picks, also inside blocks and external
// references. References that were changed are saved when the picking ends.
#pragma once

#include "base/properties/PropertySetDef.h"

class ZelScheduleDataEditContext;
class ZelUiPrNestedEntity;
class ZelXrefWriteLockSet;
struct ZelObjectEntry;

class ZelUiPrScheduleRenumber {
public:
    virtual ~ZelUiPrScheduleRenumber() = default;
    virtual void go();

    static bool canNumber(const ZelPropertyDef& property);
    // Writes the current number into a set of any drawing. Reports a failure and returns false.
    bool setNumber(XoDbObjectId set, ZelXrefWriteLockSet& locks) const;

    XoDbObjectId definitionId;
    uint32_t propertyId = 0;
    int32_t currentNumber = 1, increment = 1;
    bool attachMissing = false;  // to objects that have no set of the definition
    ZelRmCString definitionName;

private:
    bool limitClasses(ZelUiPrNestedEntity& prompt) const;
    bool numberObject(ZelScheduleDataEditContext& context, const ZelObjectEntry& object) const;
    Volo::ErrorStatus writeNumber(XoDbObjectId set) const;
    bool advanceNumber();
};
