// Gives a tagged object the property sets that its tag shows. An external reference is written only while the
// command's lock set edits it; the lock set reports a file that cannot be locked, and does not try it again.
#include "base/blocks/MvBlockRef.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "base/properties/Tags.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "schedule/autoattach/DefinitionImport.h"
#include "schedule/autoattach/ScheduleDataXref.h"
#include "schedule/autoattach/XrefEdit.h"
#include "schedule/commands/ScheduleDataSupport.h"
#include "schedule/tags/TagCreatePrompt.h"
#include "schedule/tags/TagTexts.h"
#include "util/text/CoreTexts.h"

using namespace ZelScheduleDataUtils;
using Prompt = ZelUiPromptScheduleTagCreate;
using Volo::ErrorStatus;

namespace {

// A path means that the set is kept with a container. The definition then has to be in the drawing
// of the path's first entry, which can differ from the drawing that holds the object.
XoDbDatabase* storingDrawing(const ZelObjectEntry& place) {
    return (place.path.isEmpty() ? place.id : place.path.front()).database();
}

bool hasSet(const ZelObjectEntry& place, XoDbObjectId definition) {
    return !ZelScheduleDataXref::findPropertySetAt(place, definition).isNull();
}

// The lock set has already told the user about a failed lock, so reporting that status here would
// show the same problem twice.
void reportUnlessLockFailed(ErrorStatus status) {
    if (status != ErrorStatus::LockFailed)
        zelBaseReportStatus(status);
}

}  // namespace

ZelObjectEntry Prompt::attachPropertySetsWithPath(const ZelObjectEntry& object) const {
    // The project's data level decides whether the sets belong to the object or to one of the
    // references around it. The caller gets this place back because the worksheet has to show the
    // same one.
    const ZelObjectEntry place = Zel::placeAtLevel(object.id, object.path, projectDataLevel(object.id, object.path));
    attachPropertySets(propertySetDefNames, place);
    return place;
}

// Object-based and style-based sets can need different drawings. The former go where the place
// stores its data, the latter to the drawing of the object, since that is where its style lives.
// Both imports must succeed before anything is attached.
void Prompt::attachPropertySets(const ZelRmCStringArray& names, const ZelObjectEntry& place) const {
    ZelRmCStringArray objectBased, styleBased;
    splitPropertySetDefs(names, objectBased, styleBased);
    if (!importPropertySetDefsIntoXref(storingDrawing(place), objectBased) ||
        !importPropertySetDefsIntoXref(place.id.database(), styleBased))
        return;

    bool doAllApply = true;
    for (const ZelRmCString& name : objectBased) {
        XoDbObjectId definition;
        // The definition is looked up again by name because its id differs between drawings. A set
        // that is already there is left alone, so tagging an object twice does not reset its data.
        if (!findPropertySetDef(storingDrawing(place), name, definition) || hasSet(place, definition))
            continue;
        if (usePropertySetExclusiveMatchEntClassifications(definition, place.id))
            reportUnlessLockFailed(attachObjectSet(definition, place));
        else
            doAllApply = false;
    }
    // The message appears once, however many definitions do not apply.
    if (!doAllApply)
        zelPrint(ZelTag::DefinitionDoesNotApply);
    for (const ZelRmCString& name : styleBased)
        reportUnlessLockFailed(attachStyleSet(name, place.id));
}

ErrorStatus Prompt::attachObjectSet(XoDbObjectId definition, const ZelObjectEntry& place) const {
    // A layer id is set when the run copies an existing tag. The new set then also receives the
    // values collected from that tag's object.
    const bool isRunFromTag = !layerId.isNull();
    XoDbObjectId set;
    const ErrorStatus status = ZelScheduleDataXref::addPropertySetAt(xrefLocks, place, definition, !isRunFromTag, set);
    // Values are written only into a set that was really added. After a failure `set` must not be
    // used.
    return status == ErrorStatus::Ok && isRunFromTag ? applyPropertyValues(set) : status;
}

// An object without a style that the definition applies to is passed over.
ErrorStatus Prompt::attachStyleSet(const ZelRmCString& name, XoDbObjectId object) const {
    XoDbObjectId definition, style, set;
    XoArray<XoRxClass*> styleClasses;
    ZelRmCString styleName;
    // The order of these tests matters, because each fills in what a later one needs: the
    // definition, then the classes it applies to, then the object's style of such a class. The
    // last test keeps objects that share a style from adding the set to it again.
    const bool isNeeded = findPropertySetDef(object.database(), name, definition) &&
                          getPropertySetDefClasses(object.database(), name, styleClasses) &&
                          findRelatedObject(object, styleClasses, style, styleName) == ErrorStatus::Ok &&
                          !hasSet({style, {}}, definition);
    // A set that is not needed counts as success, so the caller reports nothing for it.
    return isNeeded ? ZelScheduleDataXref::addPropertySetAt(xrefLocks, {style, {}}, definition, false, set)
                    : ErrorStatus::Ok;
}

// The working drawing decides which kind a definition is. A name that it does not define lands in
// neither list and is not attached.
void Prompt::splitPropertySetDefs(const ZelRmCStringArray& names, ZelRmCStringArray& objectBased,
                                  ZelRmCStringArray& styleBased) {
    const ZelDbPropertySetDefDictionary definitions(xodbWorkingDatabase());
    for (const ZelRmCString& name : names)
        if (const XoDbOpened<ZelDbPropertySetDef> definition(definitions.idOf(name.c_str())); definition)
            (definition->isStyleBased() ? styleBased : objectBased).append(name);
}

bool Prompt::importPropertySetDefsIntoXref(XoDbDatabase* reference, const ZelRmCStringArray& names) const {
    // Nothing has to be copied into the working drawing itself, and an empty list must not cause a
    // reference to be locked.
    if (names.isEmpty() || reference == xodbWorkingDatabase())
        return true;
    // Without a lock set a reference may not be written, and a database without an xref block is
    // no reference of this drawing.
    if (!xrefLocks || !reference || reference->xrefBlockId().isNull())
        return false;
    // Evaluated anew at each use, so every step sees what the one before has brought. If three
    // definitions are missing and the data drawing supplies two, the import from the working
    // drawing is asked for the third only.
    const auto missing = [&] { return getPropertySetDefsToImport(reference, names); };
    // Tested before the edit begins, so a reference that has all definitions is neither locked nor
    // saved.
    if (missing().isEmpty())
        return true;
    const ZelOwnSymbolsScope ownSymbols(*xrefLocks);
    ZelXrefEdit edit(xrefLocks, reference);
    if (edit.isRefused())
        return false;
    if (!propertyDataDrawing.isEmpty())
        importPropertySetDefs(propertyDataDrawing, reference, missing());  // what it lacks comes from the next source
    // The edit is finished with the status of this last import, and its own outcome decides the
    // result. The status of the data drawing's import is not used, since the working drawing can
    // still supply the rest.
    const ErrorStatus status = edit.finish(importPropertySetDefs(xodbWorkingDatabase(), reference, missing()));
    zelBaseReportStatus(status);
    return status == ErrorStatus::Ok;
}

// --- Values that are copied from the object of an existing tag ---

ErrorStatus Prompt::collectPropertyValues(XoDbObjectId tagId) {
    const XoDbOpened<ZelDbMvBlockRef> tag(tagId);
    if (!tag)
        return ErrorStatus::InvalidInput;
    // The sets that the tag shows are needed even if the object has none of its own, because its style can have them.
    propertySetDefNames = getPropertySetDefsReferencedByTag(tag->blockRefDefinitionId());
    // A tag without an object is no error. Its definitions are known by now, which is enough to
    // tag other objects, and only the values are missing.
    const std::optional<ZelObjectEntry> object = Zel::taggedObject(tagId);
    if (!object)
        return ErrorStatus::Ok;
    propertyValues.clear();
    ZelLocatedPropertySetMap located;
    locatePropertySets(object->id, object->path, located);
    for (const auto& [name, record] : located) {
        // Sets that the tag does not show are added to the list too, so that further objects
        // receive all the data of the first one. The test keeps each name in the list once.
        if (!propertySetDefNames.contains(name))
            propertySetDefNames.append(name);
        for (const ZelLocatedPropertySets::Found& found : record.sets)
            collectValuesOf(found.set, name);
    }
    return ErrorStatus::Ok;
}

// Keeps those of the outer levels, which are collected first.
void Prompt::collectValuesOf(XoDbObjectId setId, const ZelRmCString& definitionName) {
    const XoDbOpened<ZelDbPropertySet> set(setId);
    // If the set cannot be opened, the definition gets a null id and the loop below runs over an
    // empty list, so `set` is not dereferenced.
    const XoDbOpened<ZelDbPropertySetDef> definition(set ? set->definitionId() : XoDbObjectId());
    // try_emplace leaves a value alone that is already stored under the same definition and
    // property. Automatic properties are skipped because their values are worked out for each
    // object.
    for (const ZelPropertyDef& property : definition ? definition->properties() : std::vector<ZelPropertyDef>())
        if (ZelVariant value; !property.isAutomatic && set->getAt(property.id, value) == ErrorStatus::Ok)
            propertyValues.try_emplace(ZelPropertyName{definitionName, property.name}.text(), value);
}

// A value that the object has in its file or block is not hidden by that of another object.
ErrorStatus Prompt::applyPropertyValues(XoDbObjectId setId) const {
    const XoDbOpened<ZelDbPropertySet> set(setId, XoDb::OpenMode::ForWrite);
    if (!set)
        return set.status();
    const XoDbOpened<ZelDbPropertySetDef> definition(set->definitionId());
    if (!definition)
        return definition.status();
    ZelObjectEntry object;
    bool isHeld = false;
    // Finds the object that the set speaks for, which need not be its owner. The search for
    // existing values below has to begin there.
    if (const ErrorStatus status = forwardedObject(set->ownerObjectId(), object, isHeld); status != ErrorStatus::Ok)
        return status;
    for (const ZelPropertyDef& property : definition->properties()) {
        // The key must be built exactly as in collectValuesOf, from the names of definition and
        // property, or no value is found.
        const ZelPropertyName name{definition->objectName(), property.name};
        const auto value = propertyValues.find(name.text());
        // Increments are left out because a copied number would appear on two objects.
        if (value != propertyValues.end() && !Zel::isIncrement(property.type) &&
            Zel::findProperty(object, name, 1).set.isNull())
            set->setAt(property.id, value->second);  // locked and automatic properties refuse it and keep their value
    }
    return ErrorStatus::Ok;
}
