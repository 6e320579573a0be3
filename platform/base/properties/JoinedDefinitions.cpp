/*
 * Extends one property set definition by the properties and the scope of another one. What these
 * refer to may be in another drawing, so classifications, formats and lists are first replaced by
 * objects of the target's drawing. Such an object is looked up by name and added if it is missing,
 * while one that is in that drawing already is used as it is. The target is changed only after
 * this mapping, so the references that it gains are its own.
 */
#include "base/properties/JoinedDefinitions.h"

#include "base/properties/ListDef.h"
#include "base/properties/ScheduleDataFormat.h"
#include "host/db/Opened.h"
#include "host/db/tables/SymbolNames.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

namespace {

// --- Classifications ---

XoDbObjectId treeNamed(const ZelRmCString& name, XoDbDatabase* drawing) {
    ZelDbClassificationDefDictionary definitions(drawing);
    XoDbObjectId id = definitions.idOf(name.c_str());
    if (!id.isNull())
        return id;
    auto tree = std::make_unique<ZelDbClassificationDef>();
    // After a successful add the dictionary owns the tree, so the pointer is released and the tree
    // just closed. After a failure the unique pointer still deletes it.
    if (definitions.add(name.c_str(), tree.get(), &id) == ErrorStatus::Ok)
        tree.release()->close();
    return id;
}

// Returns the node of the same name, which is added below the counterpart of its parent if it is missing.
XoDbObjectId counterpartOf(XoDbObjectId classification, XoDbDatabase* drawing, int depth = 0) {
    constexpr int kDeepest = 100;  // the parents in a damaged drawing may form a ring
    const XoDbOpened<ZelDbClassification> node(classification);
    // A node that is in the drawing already is its own counterpart, and one that cannot be opened
    // has none.
    if (!node || node->database() == drawing || depth > kDeepest)
        return node ? classification : XoDbObjectId();
    const XoDbObjectId treeId = treeNamed(node->definitionName(), drawing);
    XoDbObjectId found;
    // The tree is open only within this statement, because the recursion and the insertion below
    // may open the same tree for write.
    if (const XoDbOpened<ZelDbClassificationDef> tree(treeId); tree)
        found = tree->find(node->name());
    if (!found.isNull())
        return found;
    // Parents come first. If only A of the branch A, B, C exists, the call for C calls itself for
    // B, which is added below A, and then adds C below B.
    const XoDbObjectId parent =
        node->parent().isNull() ? XoDbObjectId() : counterpartOf(node->parent(), drawing, depth + 1);
    if (const XoDbOpened<ZelDbClassificationDef> tree(treeId, OpenMode::ForWrite); tree)
        tree->addClassification(node->name(), parent, found);
    return found;
}

// --- Formats and lists ---

void copyContents(const ZelDbScheduleDataFormat& from, ZelDbScheduleDataFormat& to) {
    to.setValues(from.values());
}
void copyContents(const ZelDbListDef& from, ZelDbListDef& to) {
    to.setItems(from.items());
}
// Compares the values alone, so a record with another description still counts as the same.
bool haveSameContents(const ZelDbScheduleDataFormat& a, const ZelDbScheduleDataFormat& b) {
    return a.values() == b.values();
}
bool haveSameContents(const ZelDbListDef& a, const ZelDbListDef& b) {
    return a.items() == b.items();
}

// Returns a record with the same contents. It has the same name too, unless the drawing has another one of that name.
template <class Record, class Dictionary>
XoDbObjectId recordLike(XoDbObjectId original, XoDbDatabase* drawing) {
    const XoDbOpened<Record> record(original);
    // A property without a format or list passes a null id, which cannot be opened and gives a
    // null id again.
    if (!record || record->database() == drawing)
        return record ? original : XoDbObjectId();
    Dictionary records(drawing);
    XoDbObjectId found;
    // A name is accepted if it is free or if its record has the same contents. Afterwards `found`
    // tells the two cases apart: it is null for a free name, and otherwise it is the record to use
    // again.
    const std::wstring name = xodbNumberedName(record->objectName(), [&](const std::wstring& candidate) {
        found = records.idOf(candidate.c_str());
        const XoDbOpened<Record> present(found);
        return found.isNull() || (present && haveSameContents(*record, *present));
    });
    if (!found.isNull())
        return found;
    auto copy = std::make_unique<Record>();
    copyContents(*record, *copy);
    copy->setDescription(record->description().c_str());
    if (records.add(name.c_str(), copy.get(), &found) == ErrorStatus::Ok)
        copy.release()->close();
    return found;
}

// Replaces just the two references. Name, type, default and the rest are taken over unchanged.
ZelPropertyDef counterpart(const ZelPropertyDef& property, XoDbDatabase* drawing) {
    ZelPropertyDef found = property;
    found.format = recordLike<ZelDbScheduleDataFormat, ZelDbScheduleDataFormatDictionary>(property.format, drawing);
    found.listDefinition = recordLike<ZelDbListDef, ZelDbListDefDictionary>(property.listDefinition, drawing);
    return found;
}

}  // namespace

// Leaves out classifications for which no counterpart could be found or added, so the result may
// be shorter than the input.
ZelClassificationArray Zel::counterparts(const ZelClassificationArray& classifications, XoDbDatabase* drawing) {
    ZelClassificationArray found;
    for (const XoDbObjectId id : classifications)
        if (const XoDbObjectId counterpart = counterpartOf(id, drawing); !counterpart.isNull())
            found.append(counterpart);
    return found;
}

ErrorStatus Zel::addMissingProperties(const ZelDbPropertySetDef& source, ZelDbPropertySetDef& target,
                                      ZelRmCStringArray& added) {
    for (const ZelPropertyDef& property : source.properties()) {
        if (target.property(property.name))
            continue;
        // Checked only once a property is missing, so a locked target that has all of them still
        // gives Ok.
        if (target.isLocked())
            return ErrorStatus::InvalidInput;
        if (const ErrorStatus status = target.addUnnumberedProperty(counterpart(property, target.database()));
            status != ErrorStatus::Ok)
            return status;
        added.append(property.name);
    }
    return ErrorStatus::Ok;
}

ErrorStatus Zel::addForeignProperties(const ZelDbPropertySetDef& source, ZelDbPropertySetDef& target,
                                      const std::function<bool(const ZelPropertyDef&)>& isWanted) {
    ErrorStatus status = ErrorStatus::Ok;
    for (const ZelPropertyDef& property : source.properties())
        if (status == ErrorStatus::Ok && !target.property(property.name) && isWanted(property))
            status = target.addForeignProperty(counterpart(property, target.database()));
    return status;
}

ErrorStatus Zel::applyAlsoLike(const ZelDbPropertySetDef& source, ZelDbPropertySetDef& target) {
    // Changes a copy, so that the target gets its new scope in one step and is not touched if
    // nothing is new.
    ZelPropertySetScope scope = target.scope();
    for (const ZelRmCString& name : source.appliesTo())
        if (!scope.classNames.contains(name))
            scope.classNames.append(name);
    scope.appliesToAll = scope.appliesToAll || source.appliesToAll();
    // No filter means no restriction, so if either side has none, the joined scope has none.
    if (!scope.filter || !source.classificationFilter()) {
        scope.filter = nullptr;
    } else {
        // The scope holds its filter by pointer, so the list is copied before it grows. Otherwise
        // the target's present filter would change too.
        XoDbObjectIdArray filter = *scope.filter;
        for (const XoDbObjectId id : counterparts(*source.classificationFilter(), target.database()))
            if (!filter.contains(id))
                filter.append(id);
        scope.filter = ZelClassificationArray::share(filter);
    }
    if (scope == target.scope())
        return ErrorStatus::Ok;
    return target.isLocked() ? ErrorStatus::InvalidInput : target.setScope(scope);
}
