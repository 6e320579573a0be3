/*
 * Finds, shows, changes and imports property sets for schedules and tags. An object is given as an
 * id with a path, and its sets are searched level by level along that path; some lookups fall back
 * on the style of the entity. The functions keep no state of their own and open records only for
 * the length of a call. Failures come back as a status, a null id or an empty optional, and
 * functions that work on several sets or definitions differ in whether they go on after one.
 */
#include "base/properties/ScheduleDataUtils.h"

#include "base/entity/DbEntity.h"
#include "base/properties/DataLocation.h"
#include "base/properties/PropertySet.h"
#include "base/properties/PsdFilters.h"
#include "base/properties/TagLooks.h"
#include "base/session/RecordImport.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// Gives an empty name if either the set or its definition cannot be opened; locatePropertySets
// uses that to skip such sets.
ZelRmCString definitionNameOf(XoDbObjectId setId) {
    const XoDbOpened<ZelDbPropertySet> set(setId);
    const XoDbOpened<ZelDbPropertySetDef> definition(set ? set->definitionId() : XoDbObjectId());
    return definition ? definition->objectName() : ZelRmCString();
}

XoDbObjectIdArray setsAtLevel(XoDbObjectId object, const XoDbObjectIdArray& path, int level) {
    return Zel::propertySetsAt(Zel::placeAtLevel(object, path, level));
}

XoDbObjectId outermostSet(XoDbObjectId object, const XoDbObjectIdArray& path, const ZelRmCString& definitionName) {
    // Level 0 comes first and the first hit wins, so it hides sets of the same definition at later
    // levels. The <= is intended: a path of two ids has the levels 0, 1 and 2.
    for (int level = 0; level <= path.length(); ++level)
        for (const XoDbObjectId set : setsAtLevel(object, path, level))
            if (definitionNameOf(set).equalsNoCase(definitionName))
                return set;
    return {};
}

}  // namespace

// --- Finding sets and values ---

void ZelScheduleDataUtils::locatePropertySets(XoDbObjectId object, const XoDbObjectIdArray& path,
                                              ZelLocatedPropertySetMap& located) {
    // Unlike outermostSet this collects the sets of every level. try_emplace creates the entry for
    // a name at its first set and returns the existing one afterwards, so later levels are added
    // to it. The map is not cleared, and entries from earlier calls stay.
    for (int level = 0; level <= path.length(); ++level)
        for (const XoDbObjectId set : setsAtLevel(object, path, level))
            if (const ZelRmCString name = definitionNameOf(set); !name.isEmpty())
                located.try_emplace(name, ZelLocatedPropertySets{object, path, name}).first->second.add(set, level);
}

XoDbObjectId ZelScheduleDataUtils::effectivePropertySet(const ZelObjectEntry& object,
                                                        const ZelRmCString& definitionName) {
    // Sets along the path take precedence over those of the style. The style is searched with an
    // empty path, which leaves level 0 only.
    if (const XoDbObjectId set = outermostSet(object.id, object.path, definitionName); !set.isNull())
        return set;
    const XoDbOpened<ZelDbEntity> entity(object.id);
    return entity ? outermostSet(entity->styleId(), {}, definitionName) : XoDbObjectId();
}

Zel::SetProperty ZelScheduleDataUtils::shownProperty(const ZelObjectEntry& object, const ZelPropertyName& name) {
    const Zel::SetProperty found = Zel::findProperty(object, name);
    // Opened with a null id if the property was found, so that the style is asked only when the
    // object has nothing. For an object that is no entity the empty result is returned.
    const XoDbOpened<ZelDbEntity> entity(found.set.isNull() ? object.id : XoDbObjectId());
    return entity ? Zel::findProperty({entity->styleId(), {}}, name) : found;
}

std::optional<ZelRmCString> ZelScheduleDataUtils::formattedValue(const ZelObjectEntry& object,
                                                                 const ZelPropertyName& name,
                                                                 const ZelOverrideTagLooks* looks) {
    const Zel::SetProperty found = shownProperty(object, name);
    const XoDbOpened<ZelDbPropertySet> set(found.set);
    const XoDbOpened<ZelDbPropertySetDef> definition(set ? set->definitionId() : XoDbObjectId());
    if (!definition)
        return std::nullopt;
    const ZelPropertyDef& property = *definition->property(found.property);
    // A tag keeps looks only for the definitions of its own drawing.
    const bool isOfTag = definition->database() == (object.path.isEmpty() ? object.id : object.path.front()).database();
    const ZelOverrideTagLooks::Kept* const kept = looks && isOfTag ? looks->find(name) : nullptr;
    const ZelPropertyLook present(property);
    // A kept look holds only while the definition still looks the way it did when the look was
    // replaced. Once the definition has changed, its present look is used again.
    const bool isKept = kept && kept->replaced == present;
    ZelVariant value;
    // The value is requested in the type of the kept look because that look also turns it into
    // text; type and look must come from the same source.
    if (set->getAt(found.property, value, isKept ? std::optional(kept->look.type) : std::nullopt) != ErrorStatus::Ok)
        return std::nullopt;
    return (isKept ? kept->look : present).textOf(value);
}

ErrorStatus ZelScheduleDataUtils::forwardedObject(XoDbObjectId id, ZelObjectEntry& object, bool& isForwarded) {
    const XoDbOpened<ZelDbPropertySetHolder> holder(id);
    // An id that does not open as a holder stands for itself, with an empty path. A holder whose
    // path no longer resolves is an error, and then neither output is changed.
    const std::optional<ZelObjectEntry> target = holder ? holder->storedPath().resolve() : ZelObjectEntry{id, {}};
    if (!target)
        return ErrorStatus::KeyNotFound;
    object = *target;
    isForwarded = static_cast<bool>(holder);
    return ErrorStatus::Ok;
}

const ZelOverrideScheduleDataLocation* ZelScheduleDataUtils::getDataLocationOverride(const ZelDbEntity& entity) {
    for (int index = 0; index < entity.overrideCount(); ++index)
        if (const auto* const location = xoCast<ZelOverrideScheduleDataLocation>(entity.overrideAt(index)))
            return location;
    return nullptr;
}

// --- Changing values ---

ErrorStatus ZelScheduleDataUtils::setPropertyValueExt(const XoDbObject& object, XoDbObjectId definition,
                                                      uint32_t propertyId, const ZelVariant& value) {
    // Only changes a set that is already attached; a missing one is reported and not added.
    const XoDbObjectId setId = Zel::findPropertySet(object, definition);
    if (setId.isNull())
        return ErrorStatus::KeyNotFound;
    const XoDbOpened<ZelDbPropertySet> set(setId, OpenMode::ForWrite);
    return set ? set->setAt(propertyId, value) : set.status();
}

ErrorStatus ZelScheduleDataUtils::cloneProperties(XoDbObjectId setId, const ZelObjectEntry& nextLevel) {
    const XoDbOpened<ZelDbPropertySet> set(setId, OpenMode::ForWrite);
    return set ? set->followNumbersOf(nextLevel) : set.status();
}

ErrorStatus ZelScheduleDataUtils::copyPropertySets(const XoDbObject& source, XoDbObject& target) {
    for (const XoDbObjectId id : Zel::propertySetsOf(source)) {
        const XoDbOpened<ZelDbPropertySet> original(id);
        if (!original)
            return original.status();
        // A set of the same definition on the target is reused, so copying twice does not attach
        // it twice. The first failure ends the loop, and sets copied before it remain on the
        // target.
        XoDbObjectId copyId = Zel::findPropertySet(target, original->definitionId());
        const bool isNew = copyId.isNull();
        if (isNew)
            if (const ErrorStatus status = Zel::addPropertySet(target, original->definitionId(), &copyId);
                status != ErrorStatus::Ok)
                return status;
        const XoDbOpened<ZelDbPropertySet> copy(copyId, OpenMode::ForWrite);
        if (!copy)
            return copy.status();
        ErrorStatus status = copy->copyValuesFrom(*original, ZelDbPropertySet::Overwrite::AllButIncrements);
        // Only a new set takes over the guest state; one that was already on the target keeps its
        // own.
        if (status == ErrorStatus::Ok && isNew)
            status = copy->setGuest(original->isGuest());
        if (status != ErrorStatus::Ok)
            return status;
    }
    return ErrorStatus::Ok;
}

ErrorStatus ZelScheduleDataUtils::addPropertySetsToTarget(const XoDbObjectIdArray& definitions, XoDbObjectId target) {
    ErrorStatus result = ErrorStatus::Ok;
    for (const XoDbObjectId definition : definitions) {
        // Skips definitions that are already attached, including one listed twice. The object is
        // opened anew in each pass and released at its end, so this lookup by id does not run
        // while it is open for writing.
        if (!Zel::findPropertySet(target, definition).isNull())
            continue;
        const XoDbOpened<XoDbObject> object(target, OpenMode::ForWrite, {.onLockedLayer = true});
        const ErrorStatus status = object ? Zel::addPropertySet(*object, definition) : object.status();
        // Keeps the first error but goes on with the remaining definitions, unlike
        // copyPropertySets.
        if (result == ErrorStatus::Ok)
            result = status;
    }
    return result;
}

// --- Definitions ---

ErrorStatus ZelScheduleDataUtils::getPropSetDefId(XoDbDatabase* db, const ZelRmCString& name, XoDbObjectId& id) {
    return db ? ZelDbPropertySetDefDictionary(db).idOf(name.c_str(), id) : ErrorStatus::NoDatabase;
}

XoDbObjectIdArray ZelScheduleDataUtils::getAvailablePropertySetDefFor(const ZelRmCString& className, XoDbDatabase* db) {
    const XoRxClass* const objectClass = xorxFindClass(className.c_str());
    XoDbObjectIdArray definitions;
    ZelDbPropertySetDefDictionary(db).ids(definitions);
    // A class name says nothing about classifications or styles, so definitions that depend on
    // either are left out. For an unknown class name objectClass is null, and only definitions
    // that apply to all remain.
    std::erase_if(definitions, [&](XoDbObjectId id) {
        const XoDbOpened<ZelDbPropertySetDef> definition(id);
        return !definition || definition->isStyleBased() || definition->classificationFilter() ||
               !ZelPsdFilters(*definition).appliesToClass(objectClass);
    });
    return definitions;
}

bool ZelScheduleDataUtils::usePropertySetExclusiveMatchEntClassifications(XoDbObjectId definition,
                                                                          XoDbObjectId object) {
    // Gives false if the definition cannot be read, as the filters are then empty.
    return ZelPsdFilters(definition).appliesTo(object);
}

ZelRmCStringArray ZelScheduleDataUtils::getPropertySetDefsToImport(XoDbDatabase* db, const ZelRmCStringArray& names) {
    const ZelDbPropertySetDefDictionary definitions(db);
    ZelRmCStringArray missing = names;
    std::erase_if(missing, [&](const ZelRmCString& name) { return definitions.has(name.c_str()); });
    return missing;
}

ErrorStatus ZelScheduleDataUtils::importPropertySetDefs(XoDbDatabase* source, XoDbDatabase* target,
                                                        const ZelRmCStringArray& names) {
    const ZelDbPropertySetDefDictionary definitions(source);
    XoDbObjectIdArray ids;
    for (const ZelRmCString& name : names)
        if (const XoDbObjectId id = definitions.idOf(name.c_str()); !id.isNull())
            ids.append(id);
    const ErrorStatus status = ids.isEmpty() ? ErrorStatus::Ok : Zel::importRecords(ids, target);
    // Definitions that were found are imported even if others are missing. With three names of
    // which two exist, both arrive and the result is still KeyNotFound; an error of the import
    // itself takes precedence.
    return status == ErrorStatus::Ok && ids.size() < names.size() ? ErrorStatus::KeyNotFound : status;
}

ErrorStatus ZelScheduleDataUtils::importPropertySetDefs(const ZelRmCString& sourceFile, XoDbDatabase* target,
                                                        const ZelRmCStringArray& names) {
    // Returns before the file is read, so a missing or damaged file goes unnoticed if there is
    // nothing to import.
    if (names.isEmpty())
        return ErrorStatus::Ok;
    // A temporary database that exists only until this function returns, so the import has to be
    // complete by then. It starts without default contents because readDwgFile fills it.
    XoDbDatabase source({.defaultContents = false, .withoutDocument = true});
    const ErrorStatus status = source.readDwgFile(sourceFile.c_str());
    return status == ErrorStatus::Ok ? importPropertySetDefs(&source, target, names) : status;
}
