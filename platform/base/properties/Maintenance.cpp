/*
 * Works through all sets of a definition, which are found by asking the session's relation graph
 * what refers to it. Each function opens definitions and sets for as short a time as it can,
 * because its helpers open the same objects again. The loops that change sets stop at the first
 * failure and keep what is done by then. A merge first extends the target definition, then moves
 * the sets one by one, and numbers the remaining sets at the end.
 */
#include "base/properties/Maintenance.h"

#include "base/data/Access.h"
#include "base/properties/JoinedDefinitions.h"
#include "base/properties/Numbering.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/PsdFilters.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/relations/RelationGraph.h"
#include "base/session/Session.h"
#include "host/db/Opened.h"
#include "system/process/Output.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// The set is closed again on return, so that callers can open it for write or erase it.
XoDbObjectId ownerObjectOf(XoDbObjectId setId) {
    const XoDbOpened<ZelDbPropertySet> set(setId);
    return set ? set->ownerObjectId() : XoDbObjectId();
}

bool isGuest(XoDbObjectId setId) {
    const XoDbOpened<ZelDbPropertySet> set(setId);
    return set && set->isGuest();
}

ErrorStatus eraseObject(XoDbObjectId id) {
    const XoDbOpened<XoDbObject> object(id, OpenMode::ForWrite);
    return object ? object->erase() : object.status();
}

// Gets the names of the properties that the target has gained.
ErrorStatus prepareMerge(XoDbObjectId sourceId, XoDbObjectId targetId, const Zel::MergeOptions& options,
                         ZelRmCStringArray& added) {
    // Both definitions are closed again when this returns, which the later steps of the merge
    // need, since they open the target themselves.
    const XoDbOpened<ZelDbPropertySetDef> source(sourceId), target(targetId, OpenMode::ForWrite);
    if (!source || !target)
        return source ? target.status() : source.status();
    // A locked source may be merged from, but not deleted. The lock of the target is checked by
    // the two calls below, and only where something would have to change.
    if (source->isStyleBased() != target->isStyleBased() || (options.deleteSource && source->isLocked()))
        return ErrorStatus::InvalidInput;
    const ErrorStatus status = Zel::applyAlsoLike(*source, *target);
    return status == ErrorStatus::Ok ? Zel::addMissingProperties(*source, *target, added) : status;
}

ErrorStatus mergeSet(XoDbObjectId sourceSet, XoDbObjectId targetDefinition, bool overwriteExisting) {
    const XoDbOpened<XoDbObject> owner(ownerObjectOf(sourceSet), OpenMode::ForWrite, {.onLockedLayer = true});
    if (!owner)
        return owner.status();
    XoDbObjectId targetSet = Zel::findPropertySet(*owner, targetDefinition);
    // Remembered because a set that was just added has nothing of the user's to protect: it takes
    // all values, and the guest state of the source as well.
    const bool isNew = targetSet.isNull();
    if (isNew)
        if (const ErrorStatus status = Zel::addPropertySet(*owner, targetDefinition, &targetSet);
            status != ErrorStatus::Ok)
            return status;
    const XoDbOpened<ZelDbPropertySet> source(sourceSet);
    XoDbOpened<ZelDbPropertySet> target(targetSet, OpenMode::ForWrite);
    if (!source || !target)
        return source ? target.status() : source.status();
    using Overwrite = ZelDbPropertySet::Overwrite;
    // Without `overwriteExisting`, a present set keeps what differs from its default. With a
    // default of 0 and a source value of 5, a target value of 0 becomes 5, but 7 stays.
    ErrorStatus status =
        target->copyValuesFrom(*source, isNew || overwriteExisting ? Overwrite::All : Overwrite::OnlyDefaults);
    if (status == ErrorStatus::Ok && isNew)
        status = target->setGuest(source->isGuest());
    // `skipNumbersOf` opens the set again to read its numbers. If it were still open for write
    // here, that could fail, and the numbers would be passed over without an error.
    target.close();
    return status == ErrorStatus::Ok ? Zel::skipNumbersOf({targetSet}) : status;
}

ErrorStatus numberSetsWithout(XoDbObjectId definitionId, const ZelRmCStringArray& properties) {
    const XoDbOpened<ZelDbPropertySetDef> definition(definitionId, OpenMode::ForWrite);
    // Starts with the result of the opening, so the loop never uses a definition that could not be
    // opened.
    ErrorStatus status = definition.status();
    for (const ZelRmCString& name : properties)
        if (status == ErrorStatus::Ok)
            status = definition->numberPresentSets(name);
    return status;
}

}  // namespace

XoDbObjectIdArray Zel::propertySetsUsing(XoDbObjectId definition) {
    XoDbObjectIdArray sets;
    // Without a session or a graph, no sets are found and the result is empty.
    if (ZelRelationGraph* const graph =
            zelBaseSession() ? zelBaseSession()->relationGraph(definition.database()) : nullptr)
        graph->referringTo(definition, sets);
    // The graph returns whatever refers to the definition, so objects of other classes are dropped
    // here along with the erased ones.
    std::erase_if(sets,
                  [](XoDbObjectId id) { return id.isErased(true) || id.runtimeClass() != ZelDbPropertySet::desc(); });
    return sets;
}

ErrorStatus Zel::dumpPropertySetDef(XoDbObjectId id) {
    const XoDbOpened<ZelDbPropertySetDef> definition(id);
    if (!definition)
        return definition.status();
    xoutPrintf(L"\nProperty set definition %s, for", definition->objectName());
    for (const ZelRmCString& name : definition->appliesToAll() ? ZelRmCStringArray{L"all"} : definition->appliesTo())
        xoutPrintf(L" %s", name);
    for (const ZelPropertyDef& property : definition->properties())
        xoutPrintf(L"\n  %s (%s%s%s) = %s", property.name, propertyTypeName(property.type),
                   property.isLocked ? L", locked" : L"", property.isAutomatic ? L", automatic" : L"",
                   propertyValueText(property.defaultData));
    return ErrorStatus::Ok;
}

ErrorStatus Zel::dumpPropertySet(XoDbObjectId id) {
    const XoDbOpened<ZelDbPropertySet> set(id);
    if (!set)
        return set.status();
    const XoDbOpened<ZelDbPropertySetDef> definition(set->definitionId());
    if (!definition)
        return definition.status();
    xoutPrintf(L"\nProperty set %s of %s", definition->objectName(), handleText(set->ownerObjectId()));
    // Properties whose value cannot be read are left out of the output.
    for (const ZelPropertyDef& property : definition->properties())
        if (ZelVariant value; set->getAt(property.id, value) == ErrorStatus::Ok)
            xoutPrintf(L"\n  %s = %s", property.name, propertyValueText(value));
    return ErrorStatus::Ok;
}

std::vector<Zel::UnfitValues> Zel::unfitValuesOf(XoDbObjectId definitionId) {
    std::vector<UnfitValues> all;
    const XoDbOpened<ZelDbPropertySetDef> definition(definitionId);
    // If the definition cannot be opened, both the sets and the properties are empty, and so is
    // the result.
    const XoDbObjectIdArray sets = definition ? propertySetsUsing(definitionId) : XoDbObjectIdArray();
    for (const ZelPropertyDef& property : definition ? definition->properties() : std::vector<ZelPropertyDef>()) {
        // Counts sets, not values: if 2 of 5 sets have an unfit value for this property, the count
        // is 2. Sets that cannot be opened do not count.
        const auto count = std::ranges::count_if(sets, [&](XoDbObjectId id) {
            const XoDbOpened<ZelDbPropertySet> set(id);
            return set && set->hasUnfitValue(property);
        });
        if (count > 0)
            all.push_back({{definition->objectName(), property.name}, property.type, static_cast<int>(count)});
    }
    return all;
}

ErrorStatus Zel::syncPropertySetDef(XoDbObjectId definition) {
    for (const XoDbObjectId id : propertySetsUsing(definition)) {
        const XoDbOpened<ZelDbPropertySet> set(id, OpenMode::ForWrite);
        if (const ErrorStatus status = set ? set->synchronize() : set.status(); status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ErrorStatus Zel::cleanPropertySetDef(XoDbObjectId definition, int& removedSets) {
    // Opened just to report a failure early, and closed again before the filter and the search use
    // the definition.
    if (const XoDbOpened<ZelDbPropertySetDef> opened(definition); !opened)
        return opened.status();
    const ZelPsdFilters filter(definition);
    removedSets = 0;
    // The sets are listed before the first one is removed, so removing them does not disturb the
    // loop.
    for (const XoDbObjectId set : propertySetsUsing(definition)) {
        ZelObjectEntry object;
        bool isHeld = false;
        // Keeps guests, sets whose object cannot be determined, and sets that the filter does not
        // reject. The filter is asked about the forwarded object, which may be another one than
        // the owner of the set.
        if (isGuest(set) ||
            ZelScheduleDataUtils::forwardedObject(ownerObjectOf(set), object, isHeld) != ErrorStatus::Ok ||
            !filter.rejects(object.id))
            continue;
        // A held set is removed by way of its object and path, while any other set is erased
        // directly.
        if (const ErrorStatus status = isHeld ? removePropertySet(object, definition) : eraseObject(set);
            status != ErrorStatus::Ok)
            return status;
        // Counted after the removal, so the number is also right when a later set fails.
        ++removedSets;
    }
    return ErrorStatus::Ok;
}

ErrorStatus Zel::mergePropertySetDefs(XoDbObjectId source, XoDbObjectId target, const MergeOptions& options) {
    // If both were the same definition, `deleteSource` would erase the very sets that have just
    // received the values.
    if (source == target || source.database() != target.database())
        return ErrorStatus::InvalidInput;
    ZelRmCStringArray added;
    ErrorStatus status = prepareMerge(source, target, options, added);
    // Runs even if the preparation failed, but the status checks then keep it from changing
    // anything.
    for (const XoDbObjectId set : propertySetsUsing(source)) {
        if (status == ErrorStatus::Ok)
            status = mergeSet(set, target, options.overwriteExisting);
        // The source set goes only after its values have arrived, so a failed move loses nothing.
        if (status == ErrorStatus::Ok && options.deleteSource)
            status = eraseObject(set);
    }
    // Comes after the move, so that numbers brought along from the source are known before the
    // sets without one get theirs.
    if (status == ErrorStatus::Ok)
        status = numberSetsWithout(target, added);
    return status == ErrorStatus::Ok && options.deleteSource ? eraseObject(source) : status;
}
