/*
 * Groups copied property sets by the definition that they had in the source drawing, and takes
 * only those whose definition was mapped to a present one. For each group, settle picks a target
 * definition, and join extends it where that is possible and moves the sets to it. After a bind
 * that chose another target, the owners can also get sets of the present definition. The mapping
 * is held by reference and must outlive the object; its context decides how an edit in place
 * differs from other copies.
 */
#include "base/properties/ArrivedSets.h"

#include "base/app/Messages.h"
#include "base/blocks/MvBlockRef.h"
#include "base/properties/JoinedDefinitions.h"
#include "base/properties/Numbering.h"
#include "base/properties/PropertySet.h"
#include "base/properties/PsdFilters.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/cloning/LongTransaction.h"
#include "host/db/tables/SymbolNames.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Whether the definition certainly does not apply to the object that has the set.
bool rejects(const ZelPsdFilters& filter, XoDbObjectId setId) {
    // If the object behind the set cannot be found, the answer is false, so the set is treated as
    // one that the definition applies to.
    const XoDbOpened<ZelDbPropertySet> set(setId);
    ZelObjectEntry object;
    bool isHeld = false;
    return set && ZelScheduleDataUtils::forwardedObject(set->ownerObjectId(), object, isHeld) == ErrorStatus::Ok &&
           filter.rejects(object.id);
}

// Whether the target has the properties of the source, or can get them.
bool canJoin(XoDbObjectId sourceId, XoDbObjectId targetId) {
    const XoDbOpened<ZelDbPropertySetDef> source(sourceId), target(targetId);
    const auto isKnown = [&](const ZelPropertyDef& property) { return target->property(property.name); };
    // A locked target passes only if it has every property of the source by name: one with A and B
    // can take a source with A, but not one with A and C.
    return source && target && source->isStyleBased() == target->isStyleBased() &&
           (!target->isLocked() || std::ranges::all_of(source->properties(), isKnown));
}

// The copy applies to no objects, so that only those that came with it have it.
XoDbObjectId copyDefinition(const ZelDbPropertySetDef& source, const std::wstring& name, XoDbDatabase* drawing) {
    auto copy = std::make_unique<ZelDbPropertySetDef>();
    XoDbObjectId id;
    if (ZelDbPropertySetDefDictionary(drawing).add(name.c_str(), copy.get(), &id) != ErrorStatus::Ok)
        return {};
    // After a successful add the drawing owns the definition, so the pointer lets go of it. If the
    // add failed, the pointer has deleted it on return.
    ZelDbPropertySetDef& made = *copy.release();
    ZelRmCStringArray added;
    made.setAppliesTo({}, source.isStyleBased());
    // All properties must be in place here, because join adds nothing to a locked definition.
    Zel::addMissingProperties(source, made, added);
    made.setAccess(source.showsValues(), source.allowsEdits());
    made.setDescription(source.description().c_str());
    made.skipNumbersOf(source);
    made.setLocked(source.isLocked());
    made.close();
    return id;
}

}  // namespace

ZelArrivedSets::ZelArrivedSets(const XoDbIdMapping& copies)
    : m_copies(copies), m_isEdit(copies.context() == XoDbIdMapping::kReferenceEdit) {
    for (const XoDbIdPair& pair : copies) {
        // A pair that was not cloned gives a null id and so drops out here, as do objects that are
        // not property sets.
        const XoDbOpened<ZelDbPropertySet> original(pair.isCloned ? pair.key : XoDbObjectId());
        const XoDbIdPair* const definitions = original ? copies.find(original->definitionId()) : nullptr;
        // In a damaged drawing, the definition can be any other object.
        if (!definitions || definitions->isCloned || !XoDbOpened<ZelDbPropertySetDef>(definitions->key))
            continue;
        Group& group = m_groups[definitions->key];
        group.definition = definitions->value;
        group.sets.push_back({pair.key, pair.value});
    }
}

void ZelArrivedSets::settle() {
    for (const auto& [source, group] : m_groups) {
        const XoDbObjectId target = m_isEdit ? group.definition : chooseDefinition(source, group);
        zelBaseReportStatus(join(source, target, group.sets));
        if (target != group.definition && isBind())
            addSetsOf(group);
    }
}

bool ZelArrivedSets::isBind() const {
    return m_copies.context() == XoDbIdMapping::kXrefBind || m_copies.context() == XoDbIdMapping::kXrefInsert;
}

void ZelArrivedSets::addSetsOf(const Group& group) const {
    const ZelPsdFilters filter(group.definition);
    XoDbObjectIdArray added;
    for (const Arrived& each : group.sets) {
        if (rejects(filter, each.copy))
            continue;
        const XoDbOpened<ZelDbPropertySet> original(each.original), copy(each.copy);
        const XoDbOpened<XoDbObject> owner(copy ? copy->ownerObjectId() : XoDbObjectId(), OpenMode::ForWrite,
                                           {.onLockedLayer = true});
        XoDbObjectId id;
        if (!original || !owner || Zel::addPropertySet(*owner, group.definition, &id) != ErrorStatus::Ok)
            continue;
        if (const XoDbOpened<ZelDbPropertySet> set(id, OpenMode::ForWrite); set)
            zelBaseReportStatus(set->copyValuesFrom(*original));
        added.append(id);
    }
    zelBaseReportStatus(Zel::skipNumbersOf(added));
}

XoDbObjectId ZelArrivedSets::chooseDefinition(XoDbObjectId source, const Group& group) const {
    if (canJoin(source, group.definition))
        return group.definition;
    const XoDbOpened<ZelDbPropertySetDef> definition(source);
    XoDbDatabase* const drawing = m_copies.destinationDatabase();
    XoDbObjectId chosen;
    const std::wstring formerName = definition->objectName();
    // The test leaves its last lookup in chosen: null if the accepted name is free, otherwise a
    // definition of that name that can take the properties. A later copy can thus reuse the
    // definition that an earlier one added, instead of adding another.
    const std::wstring name = xodbNumberedName(formerName, [&](const std::wstring& candidate) {
        chosen = ZelDbPropertySetDefDictionary(drawing).idOf(candidate.c_str());
        return chosen.isNull() || canJoin(source, chosen);
    });
    if (chosen.isNull())
        chosen = copyDefinition(*definition, name, drawing);
    showInTags(formerName, name);
    return chosen.isNull() ? group.definition : chosen;
}

// Only tags that name the former definition change, in any letter case, and they keep their
// property. If Door became Door2, a tag for Width of Door then shows Width of Door2.
void ZelArrivedSets::showInTags(const std::wstring& formerName, const std::wstring& name) const {
    const auto rename = [&](XoDbAttributeText& text) {
        const std::optional<ZelPropertyName> shown = ZelPropertyName::parse(text.tag());
        if (shown && shown->definition.equalsNoCase(formerName))
            text.setTag(ZelPropertyName{name, shown->property}.text().c_str());
    };
    for (const XoDbIdPair& pair : m_copies) {
        const XoDbObjectId copy = pair.isCloned ? pair.value : XoDbObjectId();

        if (copy.isKindOf(XoDbAttributeDefinition::desc())) {
            if (const XoDbOpened<XoDbAttributeDefinition> text(copy, OpenMode::ForWrite, {.onLockedLayer = true}); text)
                rename(*text);
        } else if (copy.isKindOf(ZelDbMvBlockRef::desc())) {
            if (const XoDbOpened<ZelDbMvBlockRef> tag(copy, OpenMode::ForWrite, {.onLockedLayer = true}); tag)
                tag->changeAttributes(rename);
        }
    }
}

// The first failure stays in status: later steps and sets are then left alone, and it is returned.
// Changes made before it are not undone here.
ErrorStatus ZelArrivedSets::join(XoDbObjectId sourceId, XoDbObjectId targetId, const std::vector<Arrived>& sets) const {
    int32_t earlierSets = 0;
    ErrorStatus status = ErrorStatus::Ok;
    {
        // Both definitions are closed at the end of this block, before the sets are changed
        // through the id of the target.
        const XoDbOpened<ZelDbPropertySetDef> source(sourceId), target(targetId, OpenMode::ForWrite);
        if (!source || !target)
            return source ? target.status() : source.status();
        // An edit in place only gives the file what it uses.
        const auto isWanted = [&](const ZelPropertyDef& property) {
            return !m_isEdit || std::ranges::any_of(sets, [&](const Arrived& each) {
                const XoDbOpened<ZelDbPropertySet> set(each.original);
                return set && set->hasEntered(property);
            });
        };
        if (!target->isLocked() && source->isStyleBased() == target->isStyleBased())
            status = Zel::addForeignProperties(*source, *target, isWanted);
        // Objects that were drawn during the edit have got their numbers already.
        if (m_isEdit && status == ErrorStatus::Ok)
            status = target->takeOverNumbers(*source, xodbCurrentLongTransaction(*source->database()));
        // Read once, before the loop. If it is 5, the first set that is completed below is passed
        // 5 and the next 6; guests and returning sets use up no number.
        earlierSets = target->countedSets();
    }
    using Overwrite = ZelDbPropertySet::Overwrite;
    // A long transaction in the destination during an edit means that objects are checked out into
    // it, and then each arrived set becomes a guest.
    const bool isCheckOut = m_isEdit && !xodbCurrentLongTransaction(*m_copies.destinationDatabase()).isNull();
    const Overwrite overwrite = m_isEdit ? Overwrite::AllAsStored : Overwrite::All;
    const ZelPsdFilters filter(targetId);
    XoDbObjectIdArray numbered;
    for (const Arrived& each : sets) {
        // Found before the copy is opened for writing, since rejects opens the same set for
        // reading.
        const bool isGuest = isCheckOut || rejects(filter, each.copy);
        const XoDbOpened<ZelDbPropertySet> original(each.original), copy(each.copy, OpenMode::ForWrite);
        // Ok after this step means that both sets were opened, so the steps below may use copy
        // only while status is Ok.
        if (status == ErrorStatus::Ok)
            status = original && copy ? copy->takeOver(*original, targetId, overwrite) : ErrorStatus::NotThere;
        if (status == ErrorStatus::Ok)
            status = copy->setGuest(isGuest);
        // An object that returns to its file after an edit has all the values that it had there.
        const bool returns = m_isEdit && original && original->isGuest();
        if (isGuest || returns)
            continue;
        if (status == ErrorStatus::Ok)
            status = copy->addMissingValues(earlierSets++);
        numbered.append(each.copy);
    }
    return status == ErrorStatus::Ok ? Zel::skipNumbersOf(numbered) : status;
}
