/*
 * Changes and looks up property sets on the levels of a block path, counted from 0 at the
 * outermost reference up to the path's length, which is the object itself. Attaching and removing
 * take the same route: complete the request, find the level's drawing, check that the context may
 * change it, get that drawing's own definition by name, and change the set inside a ZelXrefEdit.
 * The caller's record follows what happened in the drawing. The lookups at the end serve both
 * directions and can be called alone.
 */
#include "schedule/autoattach/ScheduleDataXref.h"

#include "app/documents/NestedLevels.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/ap/DocumentManager.h"
#include "host/db/Opened.h"
#include "host/db/xref/ExternalReferences.h"
#include "schedule/ScheduleTexts.h"
#include "schedule/autoattach/DefinitionImport.h"
#include "schedule/autoattach/EditContext.h"
#include "schedule/autoattach/XrefEdit.h"
#include "siblings/project/Project.h"
#include "util/text/CoreTexts.h"

using Volo::ErrorStatus;

namespace ZelScheduleDataXref {

namespace {

// An object on a level of its path.
struct Request {
    ZelObjectEntry object;
    int level;
};

ErrorStatus resolveRequest(const ZelRmCString& name, Request& request) {
    if (name.isEmpty() || request.object.id.isNull())
        return ErrorStatus::InvalidInput;
    // A given path is taken as it is. Without one, the object may stand for another, which then
    // replaces the id and path in the request.
    if (!request.object.path.isEmpty())
        return ErrorStatus::Ok;
    bool isForwarded = false;
    const ErrorStatus status = ZelScheduleDataUtils::forwardedObject(request.object.id, request.object, isForwarded);
    // The caller's level was counted for the object it passed, so it does not apply to the path
    // that has just been filled in.
    if (isForwarded)
        request.level = 0;
    return status;
}

ZelLocatedPropertySets newRecord(const ZelRmCString& name, const Request& request) {
    return {request.object.id, request.object.path, name};
}

// Returns Ok if the context may change that drawing.
ErrorStatus checkDrawing(const Context& context, XoDbDatabase* drawing) {
    // A context without a document is accepted only in the mode that allows any drawing. This has
    // to come before the comparison below, where a drawing without a document would otherwise
    // match a context without one.
    if (!drawing || (!context.document() && context.mode() != Context::kAnyDrawing))
        return ErrorStatus::InvalidInput;
    const bool isAllowed =
        context.mode() == Context::kAnyDrawing || xoapDocManager()->document(drawing) == context.document();
    return isAllowed ? ErrorStatus::Ok : ErrorStatus::OtherDocument;
}

ZelXrefWriteLockSet* locksForSets(Context& context) {
    // Null makes the ZelXrefEdit of the caller do nothing, so in this mode the change goes ahead
    // without a lock.
    return context.mode() == Context::kAnyDrawing ? nullptr : &context.xrefLocks();
}

ErrorStatus ensureDefinition(Context& context, XoDbDatabase* target, const ZelRmCString& name,
                             const XoArray<XoDbDatabase*>& candidates, XoDbObjectId& id) {
    // The import requires this output, but only the status is passed on to the callers.
    bool isLocked = false;
    return importPropertySetDefByName(candidates, target, name, id, context.xrefLocks(), false, isLocked);
}

// These two take a place whose path is empty if the set is stored on the object itself. A locked layer only protects
// the values that a user changes, so it keeps no set away; commands that edit values leave out its objects beforehand.
ErrorStatus addAt(const ZelObjectEntry& place, XoDbObjectId definition, XoDbObjectId& set) {
    if (!place.path.isEmpty())
        return Zel::addPropertySet(place, definition, &set);
    const XoDbOpened<XoDbObject> object(place.id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    // If the object cannot be opened for writing, the reason is returned and the set id stays as
    // it was.
    return object ? Zel::addPropertySet(*object, definition, &set) : object.status();
}

ErrorStatus removeAt(const ZelObjectEntry& place, XoDbObjectId definition) {
    if (!place.path.isEmpty())
        return Zel::removePropertySet(place, definition);
    const XoDbOpened<XoDbObject> object(place.id, XoDb::OpenMode::ForWrite, {.onLockedLayer = true});
    return object ? Zel::removePropertySet(*object, definition) : object.status();
}

ZelRmCString fileNameOf(XoDbDatabase& drawing, const XoApDocument* document) {
    // The original path of an external reference has priority. The document's name counts only if
    // the drawing is the document's own database, and otherwise the database gives its file name.
    if (std::wstring path; xodbOriginalXrefFullPathFor(&drawing, path) == ErrorStatus::Ok)
        return path;
    return document && document->database() == &drawing ? ZelRmCString(document->fileName())
                                                        : ZelRmCString(drawing.getFilename());
}

}  // namespace

void locatePropertySets(XoDbObjectId object, ZelLocatedPropertySetMap& located) {
    ZelScheduleDataUtils::locatePropertySets(object, located);
}

void locatePropertySets(XoDbObjectId object, const XoDbObjectIdArray& path, ZelLocatedPropertySetMap& located) {
    ZelScheduleDataUtils::locatePropertySets(object, path, located);
}

void releaseLocatedPropertySets(ZelLocatedPropertySetMap& located) {
    ZelScheduleDataUtils::clear(located);
}

// --- Adding ---

ErrorStatus addPropertySetAt(ZelXrefWriteLockSet* locks, const ZelObjectEntry& place, XoDbObjectId definition,
                             bool copyValues, XoDbObjectId& set) {
    // The definition lies in the drawing that stores the set, so its database is also the one to
    // lock. After a refusal nothing has been changed.
    ZelXrefEdit edit(locks, definition.database());
    if (edit.isRefused())
        return ErrorStatus::LockFailed;
    const ErrorStatus status = edit.finish(addAt(place, definition, set));
    // An empty path means the set is on the object itself, with no level further in to copy from.
    if (status != ErrorStatus::Ok || !copyValues || place.path.isEmpty())
        return status;
    // Level 0 of the place is where the new set is, so level 1 is the next one inwards.
    return ZelScheduleDataUtils::cloneProperties(set, Zel::placeAtLevel(place.id, place.path, 1));
}

ErrorStatus attachPropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object,
                              const XoDbObjectIdArray& path, int level, bool copyValues) {
    // The map serves this one call and is thrown away, for callers that keep no record.
    ZelLocatedPropertySetMap located;
    return attachPropertySet(context, name, object, path, level, located, copyValues);
}

ErrorStatus attachPropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object,
                              const XoDbObjectIdArray& path, int level, ZelLocatedPropertySetMap& located,
                              bool copyValues) {
    Request request{{object, path}, level};
    if (const ErrorStatus status = resolveRequest(name, request); status != ErrorStatus::Ok)
        return status;
    // A record that is already there keeps its sets, and the new one is used only if the name is
    // missing from the map.
    ZelLocatedPropertySets& record = located.try_emplace(name, newRecord(name, request)).first->second;
    return addPropertySet(context, request.object.id, request.object.path, request.level, record, copyValues);
}

ErrorStatus addPropertySet(Context& context, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                           ZelLocatedPropertySets& record, bool copyValues) {
    XoDbDatabase* const drawing = databaseAtLevel(object, path, level);
    XoDbObjectId definition;
    ErrorStatus status = checkDrawing(context, drawing);
    // Every drawing along the path is offered as a source, so a definition found in just one of
    // them can reach the level's drawing.
    if (status == ErrorStatus::Ok)
        status = ensureDefinition(context, drawing, record.name, collectPathDatabases(object, path), definition);
    if (status != ErrorStatus::Ok)
        return status;
    const ZelObjectEntry place = Zel::placeAtLevel(object, path, level);
    XoDbObjectId set = findPropertySetAt(place, definition);
    // A set that is already there needs no edit, so no file is locked for it, and copyValues has
    // no effect on it.
    if (set.isNull())
        status = addPropertySetAt(locksForSets(context), place, definition, copyValues, set);
    // Tests the set and not the status. If the set was added but copying its values failed, it is
    // still recorded, and the caller gets the error.
    if (!set.isNull())
        record.add(set, level);
    return status;
}

ErrorStatus attachPropertySetToTarget(Context& context, XoDbObjectId definition, XoDbObjectId target) {
    // The definition is identified by name because its id is valid only in its own drawing. The
    // target's drawing gets or already has a definition of the same name.
    const ZelRmCString name = ZelDbPropertySetDefDictionary(definition.database()).nameOf(definition);
    if (name.isEmpty() || !target.isValid())
        return ErrorStatus::InvalidInput;
    const bool isElsewhere = target.database() != definition.database();
    // Another drawing can be written only through the lock of an external reference, so one that
    // is not a reference is turned down before anything is imported.
    if (isElsewhere && target.database()->xrefBlockId().isNull())
        return ErrorStatus::LockFailed;
    XoDbObjectId ownDefinition;
    const ErrorStatus status =
        ensureDefinition(context, target.database(), name, {definition.database()}, ownDefinition);
    XoDbObjectId set = Zel::findPropertySet(target, ownDefinition);
    // An existing set ends the work with Ok and is left unchanged.
    if (status != ErrorStatus::Ok || !set.isNull())
        return status;
    return addPropertySetAt(isElsewhere ? &context.xrefLocks() : nullptr, {target, {}}, ownDefinition, false, set);
}

// --- Removing ---

ErrorStatus removePropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object,
                              const XoDbObjectIdArray& path, int level) {
    // Starts with a record under this name, since the version with a map returns KeyNotFound for a
    // name that the map lacks.
    ZelLocatedPropertySetMap located{{name, {object, path, name}}};
    return removePropertySet(context, name, object, path, level, located);
}

ErrorStatus removePropertySet(Context& context, const ZelRmCString& name, XoDbObjectId object,
                              const XoDbObjectIdArray& path, int level, ZelLocatedPropertySetMap& located) {
    Request request{{object, path}, level};
    if (const ErrorStatus status = resolveRequest(name, request); status != ErrorStatus::Ok)
        return status;
    // The map decides here: a name without a record is not looked for in the drawing.
    const auto found = located.find(name);
    if (found == located.end())
        return ErrorStatus::KeyNotFound;
    const ErrorStatus status =
        deletePropertySet(context, request.object.id, request.object.path, request.level, found->second);
    // The record goes with its last set. With sets on levels 0 and 2, removing the one on level 0
    // keeps the record, and removing the other erases it.
    if (status == ErrorStatus::Ok && found->second.sets.empty())
        located.erase(found);
    return status;
}

ErrorStatus deletePropertySet(Context& context, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                              ZelLocatedPropertySets& record) {
    XoDbDatabase* const drawing = databaseAtLevel(object, path, level);
    XoDbObjectId definition;
    ErrorStatus status = checkDrawing(context, drawing);
    if (status == ErrorStatus::Ok)
        status = findPropertySetDefinition(record.name, drawing, definition);
    if (status != ErrorStatus::Ok)
        return status;
    const ZelObjectEntry place = Zel::placeAtLevel(object, path, level);
    // The id is fetched before the removal, as the record needs it afterwards to drop the right
    // set.
    const XoDbObjectId set = findPropertySetAt(place, definition);
    if (set.isNull())
        return ErrorStatus::KeyNotFound;
    // Begun after the lookups, so a missing definition or set does not lock a file. The record
    // changes only if the removal succeeded.
    ZelXrefEdit edit(locksForSets(context), drawing);
    status = edit.isRefused() ? ErrorStatus::LockFailed : edit.finish(removeAt(place, definition));
    if (status == ErrorStatus::Ok)
        record.remove(set);
    return status;
}

// --- Finding ---

XoDbObjectId findPropertySetAt(const ZelObjectEntry& place, XoDbObjectId definition) {
    return place.path.isEmpty() ? Zel::findPropertySet(place.id, definition) : Zel::findPropertySet(place, definition);
}

ErrorStatus findPropertySetDefinition(const ZelRmCString& name, XoDbDatabase* db, XoDbObjectId& id) {
    return ZelScheduleDataUtils::getPropSetDefId(db, name, id);
}

ErrorStatus findPropertySet(const ZelRmCString& name, XoDbObjectId object, const XoDbObjectIdArray& path, int level,
                            XoDbObjectId& set) {
    // A level beyond the path is not caught here but reaches the definition lookup as a null
    // drawing.
    if (level < 0)
        return ErrorStatus::InvalidInput;
    XoDbObjectId definition;
    if (const ErrorStatus status = findPropertySetDefinition(name, databaseAtLevel(object, path, level), definition);
        status != ErrorStatus::Ok)
        return status;
    const XoDbObjectId found = findPropertySetAt(Zel::placeAtLevel(object, path, level), definition);
    if (found.isNull())
        return ErrorStatus::KeyNotFound;
    // Written only on success, so a failed search leaves the caller's value alone.
    set = found;
    return ErrorStatus::Ok;
}

ErrorStatus findEligibleLevel(const XoApDocument* document, int mode, XoDbObjectId object,
                              const XoDbObjectIdArray& path, int& level) {
    // The upper bound is included so that the object itself is tried last. With a path of two
    // references the candidates are 0, 1 and 2. If none qualifies, level is not written.
    for (int candidate = 0; candidate <= path.length(); ++candidate)
        if (zelIsNestedLevelEligible(document, mode, false, object, path, candidate)) {
            level = candidate;
            return ErrorStatus::Ok;
        }
    return ErrorStatus::NotApplicable;
}

ErrorStatus getDrawingAtLevel(const XoApDocument* document, XoDbObjectId object, const XoDbObjectIdArray& path,
                              int level, ZelRmCString& fileName, bool& isInProject) {
    constexpr int kAnyKind = 0;
    XoDbDatabase* const drawing = databaseAtLevel(object, path, level);
    if (!drawing)
        return ErrorStatus::InvalidInput;
    fileName = fileNameOf(*drawing, document);
    // The substitute text is set before the project test, so the caller gets a name to show in
    // either case.
    if (fileName.isEmpty())
        fileName = zelText(ZelSchedule::UnnamedDrawing);
    isInProject = ZelProject::isProjectDrawing(fileName, kAnyKind);
    if (isInProject)
        fileName = ZelProject::normalisePath(fileName);
    return ErrorStatus::Ok;
}

XoDbDatabase* databaseAtLevel(XoDbObjectId object, const XoDbObjectIdArray& path, int level) {
    if (level < 0 || level > path.length())
        return nullptr;
    // With a path of two references, levels 0 and 1 read the path, level 2 is the object, and
    // level 3 has already returned null. The check above also keeps the index within the array.
    return (level == path.length() ? object : path[static_cast<size_t>(level)]).database();
}

XoArray<XoDbDatabase*> collectPathDatabases(XoDbObjectId object, const XoDbObjectIdArray& path) {
    XoArray<XoDbDatabase*> drawings;
    for (int level = 0; level <= path.length(); ++level)
        if (XoDbDatabase* const drawing = databaseAtLevel(object, path, level); drawing && !drawings.contains(drawing))
            drawings.append(drawing);
    return drawings;
}

}  // namespace ZelScheduleDataXref
