/*
 * Protects property values and automatic numbers when an external reference is edited through
 * copies in the host drawing. Construction compares each property set definition of the file with
 * the drawing's definition of the same name and clones the sets whose values would not all fit.
 * After the check-in, restore() finds the sets at the same places again and puts back the values
 * unknown to the drawing's definition. The counting function works separately, on the pairs of the
 * check-in, and advances the numbering of the file's definitions. Edits of other kinds leave both
 * without effect.
 */
#include "app/reactors/EditedData.h"

#include "base/app/Messages.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"

using XoDb::OpenMode;

namespace {

XoDbObjectId definitionOf(XoDbObjectId id) {
    const XoDbOpened<ZelDbPropertySet> set(id);
    return set ? set->definitionId() : XoDbObjectId();
}

// Returns null if `id` isn't a definition or the drawing has none of that name.
XoDbObjectId definitionNamedLike(XoDbObjectId id, XoDbDatabase* drawing) {
    const XoDbOpened<ZelDbPropertySetDef> definition(id);
    XoDbObjectId found;
    if (definition)
        ZelScheduleDataUtils::getPropSetDefId(drawing, definition->objectName(), found);
    return found;
}

// Compares names only, not types. It is also true if either definition can't be opened, so a
// definition without a counterpart counts as sufficient and its sets aren't cloned.
bool hasAllProperties(XoDbObjectId other, XoDbObjectId definition) {
    const XoDbOpened<ZelDbPropertySetDef> from(definition), to(other);
    return !from || !to || std::ranges::all_of(from->properties(), [&](const ZelPropertyDef& property) {
        return to->property(property.name) != nullptr;
    });
}

}  // namespace

// Must run while the originals still have their old values, as it clones them.
ZelUnsharedValues::ZelUnsharedValues(const XoDbLongTransaction& edit) {
    if (edit.type() != XoDbLongTransaction::kExternalReference)
        return;
    XoDbDatabase* const drawing = edit.destinationBlock().database();
    for (const XoDbLongTransaction::Member& member : edit.workSet({.secondary = true})) {
        remember(member.origin, drawing);
        // Objects nested in a reference have their sets on separate holders, which are therefore
        // visited as well.
        for (const XoDbObjectId holder : Zel::propertySetHoldersOf(member.origin))
            remember(holder, drawing);
    }
}

// The carrier is an object of the file, or the holder of an object inside a block reference.
void ZelUnsharedValues::remember(XoDbObjectId carrier, XoDbDatabase* drawing) {
    for (const XoDbObjectId id : Zel::propertySetsOf(carrier)) {
        const XoDbObjectId definition = definitionOf(id);
        // The comparison is made once per definition. If the file's definition has Width and Cost
        // and the drawing's has only Width, the latter is stored here; if nothing is lacking, null
        // stays and later sets are passed over quickly.
        const auto [known, isNew] = m_insufficient.try_emplace(definition);
        if (isNew)
            if (const XoDbObjectId other = definitionNamedLike(definition, drawing);
                !hasAllProperties(other, definition))
                known->second = other;
        // Opening the null id gives no set, which skips the cloning below.
        const XoDbOpened<ZelDbPropertySet> set(known->second.isNull() ? XoDbObjectId() : id);
        ZelObjectEntry place;
        bool isHeld = false;
        // The place is stored rather than the set's id, because restore() looks the set up anew.
        if (set && ZelScheduleDataUtils::forwardedObject(carrier, place, isHeld) == Volo::ErrorStatus::Ok)
            m_sets.push_back({place, known->second,
                              std::unique_ptr<ZelDbPropertySet>(static_cast<ZelDbPropertySet*>(set->clone()))});
    }
}

// Defined here, where ZelDbPropertySet is complete; the header only declares it, and unique_ptr
// needs the full type to delete it.
ZelUnsharedValues::~ZelUnsharedValues() = default;

void ZelUnsharedValues::restore() const {
    for (const Former& former : m_sets) {
        const XoDbObjectId carrier =
            former.place.path.isEmpty() ? former.place.id : Zel::findPropertySetHolder(former.place);
        // Null if the object or its set is gone after the check-in; the entry is then skipped.
        const XoDbObjectId present = Zel::findPropertySet(carrier, former.set->definitionId());
        const XoDbOpened<ZelDbPropertySetDef> definition(former.otherDefinition);
        if (const XoDbOpened<ZelDbPropertySet> set(present, OpenMode::ForWrite); set && definition)
            zelBaseReportStatus(set->restoreValuesUnknownTo(*definition, *former.set));
    }
}

void countAddedPropertySets(const XoDbLongTransaction& edit, const XoDbIdMapping& copies) {
    if (edit.type() != XoDbLongTransaction::kExternalReference)
        return;
    ZelStrObjIdList definitions;
    // First every definition of the file with a namesake in the drawing takes over its numbers for
    // this edit. The loop over the pairs then deals with sets that the edit added.
    ZelDbPropertySetDefDictionary(edit.originBlock().database()).fill(definitions);
    for (ZelStrObjIdListIterator entry(definitions); !entry.done(); entry.next()) {
        const XoDbOpened<ZelDbPropertySetDef> counting(
            definitionNamedLike(entry.id(), edit.destinationBlock().database()));
        if (const XoDbOpened<ZelDbPropertySetDef> definition(entry.id(), OpenMode::ForWrite); counting && definition)
            zelBaseReportStatus(definition->takeOverNumbers(*counting, edit.id()));
    }
    for (const XoDbIdPair& pair : copies) {
        const XoDbOpened<ZelDbPropertySet> made(pair.key), saved(pair.isCloned ? pair.value : XoDbObjectId());
        // Sets whose owner is a copy of an original are left out: they had their numbers before
        // the edit.
        if (!made || !saved || edit.isCopy(made->ownerObjectId()))
            continue;
        // The set made during the edit belongs to the drawing's definition and the saved one to
        // the file's, so the two count separately and properties are matched by name.
        const XoDbOpened<ZelDbPropertySetDef> counting(made->definitionId()),
            definition(saved->definitionId(), OpenMode::ForWrite);
        if (!counting || !definition)
            continue;
        // Iterates over a copy of the list, since skipNumbers() changes the definition that owns
        // it.
        for (const ZelPropertyDef& property : std::vector(definition->properties())) {
            const ZelPropertyDef* const counted = counting->property(property.name);
            // If the drawing's definition has given 7 numbers, a set at the 5th passes (5 <= 7)
            // and the file skips past it. A set at the 20th can't have got its number by counting.
            const bool isCounted = counted && Zel::isIncrement(property.type) &&
                                   made->numbersUpTo(*counted) <= counting->numbersBeforeNext(*counted);
            if (isCounted)  // and not chosen by the user
                zelBaseReportStatus(definition->skipNumbers(property.id, saved->numbersUpTo(property)));
        }
    }
}
