/*
 * Gives numbers to sets and keeps the count of a definition ahead of the numbers in use.
 * `numberPresentSets` works in two passes: the first raises the count past the numbers that exist
 * and collects the sets without one, and the second numbers these in the order of their places.
 * `skipNumbersOf` starts from sets that have their numbers already, finds the highest count for
 * each property, and lets the definition skip that far.
 */
#include "base/properties/Numbering.h"

#include <limits>

#include "base/properties/Maintenance.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

struct NumberedSet {
    XoDbObjectIdArray place;  // the references that lead to the object, and the object
    XoDbObjectId set;
    // Compares id by id, so {A, X} comes before {A, Y}, and a place that is only the beginning of
    // another one comes before it.
    bool operator<(const NumberedSet& other) const { return std::ranges::lexicographical_compare(place, other.place); }
};

// Returns whether another drawing has a value that the set shows.
bool showsOther(const ZelObjectEntry& object, const ZelPropertyName& name) {
    // An object without a path is not seen through references, so there is no other drawing to
    // ask.
    return !object.path.isEmpty() && !Zel::findProperty(object, name, 1).set.isNull();
}

}  // namespace

ErrorStatus Zel::numberPresentSets(const ZelDbPropertySetDef& definition, const ZelPropertyDef& property, bool isNew,
                                   int32_t& count) {
    const ZelPropertyName name{definition.objectName(), property.name};
    std::vector<NumberedSet> sets;
    // A definition without an id is not in a drawing yet and has no sets, so the count stays as it
    // is.
    for (const XoDbObjectId id : definition.id().isNull() ? XoDbObjectIdArray() : propertySetsUsing(definition.id())) {
        const XoDbOpened<ZelDbPropertySet> set(id);
        if (!set)
            return set.status();
        // For a new property, any value of its own exempts a set from numbering. Otherwise only an
        // entered value does, and the rest are numbered again.
        if (isNew ? set->hasValueOfItsOwn(property) : set->hasEntered(property)) {
            count = std::max(count, set->numbersUpTo(property));
            continue;
        }
        ZelObjectEntry object;
        bool isHeld = false;
        if (ZelScheduleDataUtils::forwardedObject(set->ownerObjectId(), object, isHeld) != ErrorStatus::Ok ||
            showsOther(object, name))
            continue;
        object.path.append(object.id);
        sets.push_back({object.path, id});
    }
    std::ranges::sort(sets, std::less());
    for (const NumberedSet& each : sets) {
        // Tested before the increment below, which would overflow at 2147483647.
        if (count == std::numeric_limits<int32_t>::max())
            return ErrorStatus::OutOfRange;
        const XoDbOpened<ZelDbPropertySet> set(each.set, OpenMode::ForWrite);
        // With a count of 5 and two sets, they get 5 and 6, and the count ends at 7, the next free
        // number.
        if (const ErrorStatus status = set ? set->setNumber(property, count++) : set.status();
            status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ErrorStatus Zel::skipNumbersOf(const XoDbObjectIdArray& sets) {
    // All sets must have the same definition, because only that of the first one is looked up.
    const XoDbOpened<ZelDbPropertySet> first(sets.isEmpty() ? XoDbObjectId() : sets.front());
    const XoDbObjectId definitionId = first ? first->definitionId() : XoDbObjectId();
    std::map<uint32_t, int32_t> most;
    bool isForFile = false;
    if (const XoDbOpened<ZelDbPropertySetDef> definition(definitionId); definition) {
        const XoDbOpened<ZelDbPropertySetDef> inFile(
            definitionInEditedFile(first->ownerObjectId(), definition->objectName()));
        isForFile = static_cast<bool>(inFile);
        for (const ZelPropertyDef& property : definition->properties()) {
            // If the edited file has a definition of this name, its property decides whether this
            // is an increment. Properties that it lacks are passed over.
            const ZelPropertyDef* const decisive = inFile ? inFile->property(property.name) : &property;
            if (!decisive || !isIncrement(decisive->type))
                continue;
            ZelPropertyDef increment = *decisive;
            // The settings may come from the file, but the sets keep their values under the id of
            // their own definition.
            increment.id = property.id;
            for (const XoDbObjectId id : sets)
                if (const XoDbOpened<ZelDbPropertySet> set(id); set)
                    most[property.id] = std::max(most[property.id], set->numbersUpTo(increment));
        }
    }
    if (most.empty())
        return ErrorStatus::Ok;
    // Opened for write only if there is something to skip, and after the opening for read above
    // has ended.
    const XoDbOpened<ZelDbPropertySetDef> definition(definitionId, OpenMode::ForWrite);
    ErrorStatus status = definition.status();
    for (const auto& [property, numbers] : most)
        if (status == ErrorStatus::Ok)
            status = isForFile ? definition->skipNumbersInFile(property, numbers)
                               : definition->skipNumbers(property, numbers);
    return status;
}
