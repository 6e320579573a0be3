/*
 * Finds the objects that carry the data of a property set definition. For a style-based definition
 * that is a related object, found through the handlers of the installed provider; otherwise it is
 * the object itself, with a path that depends on the level the project has chosen.
 * resolveScheduleDataSource makes this choice for one object, and resolveScheduleDataSources
 * repeats it for a selection. The provider and the hook that amends the class list come from the
 * shared ZelPropertyDataRegistry, and either can be missing.
 */
#include "schedule/commands/ScheduleDataSupport.h"

#include "base/properties/LocatedPropertySets.h"
#include "base/properties/PropertyDataRegistry.h"
#include "base/properties/PropertySetDef.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "siblings/project/Project.h"

using Volo::ErrorStatus;

namespace {

// Asks the registry on each call instead of keeping the pointer, so a provider that is installed
// later is still found. The result is null until then, and callers have to test it.
const ZelRelatedObjectProvider* provider() {
    return ZelPropertyDataRegistry::instance().relatedObjects.get();
}

bool isEntityClass(const XoRxClass* candidate) {
    return candidate->isDerivedFrom(XoDbEntity::desc());
}

// Starts from the provider's own classes and adds what the handlers name for the entity classes,
// without the classes that are entities themselves. A class named by several handlers is repeated
// in the result; displayNames merges the repeats.
XoArray<XoRxClass*> relatedClassesOf(const XoArray<XoRxClass*>& entityClasses) {
    if (!provider())
        return {};
    XoArray<XoRxClass*> related = provider()->ownClasses;
    for (const XoRxClass* const entityClass : entityClasses)
        for (const ZelRelatedObjectHandler* const handler : provider()->handlers(entityClass, false))
            std::ranges::remove_copy_if(handler->relatedClasses(entityClass), std::back_inserter(related),
                                        isEntityClass);
    return related;
}

// emplace leaves an existing key alone, so a class that is listed twice gets one entry.
std::map<ZelRmCString, ZelRmCString> displayNames(const XoArray<XoRxClass*>& classes) {
    std::map<ZelRmCString, ZelRmCString> names;
    for (const XoRxClass* const listed : classes)
        names.emplace(listed->name(), Zel::displayName(listed));
    return names;
}

// Returns an empty text for an object that is of none of the classes.
ZelRmCString nameIfWanted(XoDbObjectId id, const XoArray<XoRxClass*>& classes) {
    // The whole condition before the question mark is one test: the record must open, and then
    // either no classes are given or one of them fits. An unnamed record gives an empty text as
    // well, so the caller passes over it.
    const XoDbOpened<ZelDbDictRecord> record(id);
    const auto isOfClass = [&](const XoRxClass* wanted) { return record->isKindOf(wanted); };
    return record && (classes.isEmpty() || std::ranges::any_of(classes, isOfClass)) ? record->objectName()
                                                                                    : ZelRmCString();
}

}  // namespace

ZelCoreUiScheduleData::ZelCoreUiScheduleData() {
    XoArray<XoRxClass*> classes;
    std::ranges::copy_if(xorxAllClasses(), std::back_inserter(classes), isEntityClass);
    // The hook has to run before the two maps are built, because the related classes are derived
    // from the amended list.
    if (const auto& amend = ZelPropertyDataRegistry::instance().amendEntityClasses)
        amend(classes);
    entityClasses = displayNames(classes);
    relatedClasses = displayNames(relatedClassesOf(classes));
}

// Keeps the order of the names. An empty list gives an empty result, which findRelatedObject reads
// as any class.
XoArray<XoRxClass*> classesFromNames(const ZelRmCStringArray& names) {
    XoArray<XoRxClass*> classes;
    for (const ZelRmCString& name : names)
        if (XoRxClass* const found = xorxFindClass(name.c_str()))
            classes.append(found);
    return classes;
}

// The order of the handlers, and of the objects that each one returns, decides which match is
// found. The two outputs are written on success alone.
ErrorStatus findRelatedObject(XoDbObjectId id, const XoArray<XoRxClass*>& classes, XoDbObjectId& related,
                              ZelRmCString& name) {
    if (id.isNull() || !provider())
        return ErrorStatus::InvalidInput;
    const XoDbOpened<XoDbObject> object(id);
    // A failure to open keeps its own status, so that collectRelatedObjects can tell it from
    // NotApplicable and stop.
    if (!object)
        return object.status();
    for (const ZelRelatedObjectHandler* const handler : provider()->handlers(object->isA(), true))
        for (const XoDbObjectId candidate : handler->relatedObjects(*object))
            if (const ZelRmCString found = nameIfWanted(candidate, classes); !found.isEmpty()) {
                related = candidate;
                name = found;
                return ErrorStatus::Ok;
            }
    return ErrorStatus::NotApplicable;
}

// The ids and names are appended in pairs to what the arrays already hold, so arrays that come in
// empty keep matching indexes.
ErrorStatus collectRelatedObjects(const ZelObjectContainer& objects, const XoArray<XoRxClass*>& classes,
                                  XoDbObjectIdArray& related, ZelRmCStringArray& names, bool& namesDiffer) {
    if (objects.entries.empty())
        return ErrorStatus::InvalidInput;
    namesDiffer = false;
    ErrorStatus result = ErrorStatus::Ok;
    for (const ZelObjectEntry& object : objects.entries) {
        XoDbObjectId id;
        ZelRmCString name;
        const ErrorStatus status = findRelatedObject(object.id, classes, id, name);
        if (status == ErrorStatus::NotApplicable) {
            // One object without a match does not end the loop, but the result stays InvalidInput
            // even if all later objects have one.
            result = ErrorStatus::InvalidInput;
            continue;
        }
        // Any other failure ends the loop at once; the pairs found so far remain in the arrays.
        if (status != ErrorStatus::Ok)
            return status;
        related.append(id);
        names.append(name);
        // Compares with the first name, ignoring case, and stays true once set. Brick and BRICK
        // count as the same name, while Brick, Tile, Brick sets it at the second.
        namesDiffer = namesDiffer || !name.equalsNoCase(names.front());
    }
    return result;
}

// A negative level is raised to 0, so callers can use the result as a position in the path.
int projectDataLevel(XoDbObjectId object, const XoDbObjectIdArray& path) {
    return std::max(ZelProject::levelInPath(xodbWorkingDatabase(), object, path), 0);
}

ErrorStatus resolveScheduleDataSource(XoDbObjectId object, const XoDbObjectIdArray& path, XoDbObjectId definitionId,
                                      ZelScheduleDataSource& source) {
    const XoDbOpened<ZelDbPropertySetDef> definition(definitionId);
    if (!definition)
        return definition.status();
    // The sets sit on the related object here, so the path of the picked object has no meaning for
    // them and is left empty. The source is written on success alone.
    if (definition->isStyleBased()) {
        XoDbObjectId related;
        ZelRmCString name;
        const ErrorStatus status = findRelatedObject(object, classesFromNames(definition->appliesTo()), related, name);
        if (status == ErrorStatus::Ok)
            source = {related, {}, ZelScheduleDataSource::kRelated};
        return status;
    }
    const int level = projectDataLevel(object, path);
    // A level equal to the path length means the object itself. With a path of two containers,
    // level 2 gives kObject and the whole path, while level 1 gives kProjectLevel and the path
    // that placeAtLevel returns. An empty path at level 0 also gives kObject.
    if (level == path.length())
        source = {object, path, ZelScheduleDataSource::kObject};
    else
        source = {object, Zel::placeAtLevel(object, path, level).path, ZelScheduleDataSource::kProjectLevel};
    return ErrorStatus::Ok;
}

// The definition is opened once up front, so that a bad id is reported even though failures in the
// loop are dropped. Ok can therefore come with an empty list. Two entities that share a style give
// two equal sources, as nothing removes duplicates.
ErrorStatus resolveScheduleDataSources(const ZelObjectContainer& objects, XoDbObjectId definition,
                                       std::vector<ZelScheduleDataSource>& sources) {
    sources.clear();
    if (const XoDbOpened<ZelDbPropertySetDef> opened(definition); !opened)
        return opened.status();
    for (const ZelObjectEntry& object : objects.entries)
        if (ZelScheduleDataSource source;
            resolveScheduleDataSource(object.id, object.path, definition, source) == ErrorStatus::Ok)
            sources.push_back(source);
    return ErrorStatus::Ok;
}
