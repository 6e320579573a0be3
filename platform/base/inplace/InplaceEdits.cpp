/*
 * Keeps the running edits of a drawing in a named dictionary and answers questions about them from
 * it. An edit starts by filing its editor under the parent's handle and letting it make the
 * components; it ends by erasing the temporary entities and then the editor. Searches by component
 * open the editors one after another, while a search by parent is a plain lookup by key. The
 * session functions at the end are thin layers over these queries.
 */
#include "base/inplace/InplaceEdits.h"

#include "base/data/Access.h"
#include "base/data/Dictionaries.h"
#include "base/inplace/InplaceComponent.h"
#include "base/relations/RelationGraph.h"
#include "base/relations/Updates.h"
#include "base/session/ActiveEdits.h"
#include "base/session/Session.h"
#include "base/session/ViewState.h"
#include "base/units/Ucs.h"
#include "host/db/Opened.h"

using Volo::ErrorStatus;
using XoDb::OpenMode;

ZEL_DB_CLASS_BODY(ZelDbInplaceComponent, ZelDbEntity, nullptr, nullptr)

namespace {

constexpr const wchar_t* kDictionary = L"ZEL_INPLACE_EDITS";

ZelDict registryOf(const XoDbDatabase* db) {
    // The const_cast lets queries that take a const drawing use the dictionary wrapper, which
    // wants a mutable one.
    return ZelDict(kDictionary, nullptr, const_cast<XoDbDatabase*>(db));
}

XoDbObjectIdArray editorsOf(const XoDbDatabase* db) {
    XoDbObjectIdArray editors;
    registryOf(db).ids(editors);
    return editors;
}

XoDbObjectId parentOfEditor(XoDbObjectId id) {
    const XoDbOpened<ZelDbInplaceEditor> editor(id);
    return editor ? editor->parentId() : XoDbObjectId();
}

ErrorStatus addEditor(const ZelDbEntity& parent, ZelDbInplaceEditor* editor, XoDbObjectId& id) {
    const XoDbOpened<XoDbDictionary> registry(Zel::namedDictionaryId(kDictionary, parent.database(), true),
                                              OpenMode::ForWrite);
    // The parent's handle is the key, which is how runningEditor finds the editor again without
    // opening it.
    return registry ? registry->add(Zel::handleText(parent.id()).c_str(), editor, id) : registry.status();
}

}  // namespace

ErrorStatus ZelInplaceEdits::start(ZelDbEntity& parent, std::unique_ptr<ZelDbInplaceEditor>& editor,
                                   XoDbObjectId& editorId) {
    if (isEdited(parent.id()))
        return ErrorStatus::AlreadyThere;
    // Parent and UCS are set while the editor is still in memory, so makeComponents can already
    // rely on both.
    editor->setParentId(parent.id());
    editor->setUcs(Zel::ucsToWorldMatrix(parent.database()));
    XoDbObjectId id;
    // The caller's pointer has not been released yet, so after this failure the caller still owns
    // the editor.
    if (const ErrorStatus status = addEditor(parent, editor.get(), id); status != ErrorStatus::Ok)
        return status;
    // The dictionary owns the editor from here on. It has to be in the drawing before
    // makeComponents runs, since addComponent needs its database and id.
    ZelDbInplaceEditor* const added = editor.release();
    const ErrorStatus status = added->makeComponents(parent);
    // The editor must be closed before a failed start is cleaned up, because end opens it for
    // write again.
    added->close();
    if (status == ErrorStatus::Ok)
        editorId = id;
    else
        end(parent.id());
    return status;
}

ErrorStatus ZelInplaceEdits::end(XoDbObjectId parent, const XoDbObjectIdArray& keptComponents) {
    const XoDbObjectId editorId = runningEditor(parent);
    const XoDbOpened<ZelDbInplaceEditor> editor(editorId, OpenMode::ForWrite);
    // A null id means that no edit is registered for the parent; otherwise the editor exists but
    // could not be opened, and the reason is passed on.
    if (!editor)
        return editorId.isNull() ? ErrorStatus::KeyNotFound : editor.status();
    // This edit's own components come straight from the editor. It is open for write here, so the
    // query over all edits below does not see it.
    XoDbObjectIdArray temporary = editor->components();
    const XoDbObjectIdArray ofAllEdits = components(parent.database());
    // A temporary entity that no other running edit lists is either one of this edit's own or a
    // copy that the user made. Copies carry no link to their edit, so the first edit to end erases
    // them, while components listed by other edits stay.
    for (const XoDbObjectId id : Zel::objectsOfClass(parent.database(), ZelDbInplaceComponent::desc()))
        if (!ofAllEdits.contains(id))
            temporary.append(id);
    for (const XoDbObjectId id : temporary) {
        // Components are temporary, so a locked layer does not keep them.
        const XoDbOpened<XoDbObject> component(id, OpenMode::ForWrite, {.onLockedLayer = true});
        if (component && !keptComponents.contains(id))
            component->erase();  // a component that cannot be erased must not keep the edit running
    }
    // The result tells whether the editor itself was erased; components that could not be opened
    // or erased are not reported.
    return editor->erase();
}

void ZelInplaceEdits::handBack(const XoDbObjectIdArray& keptObjects) {
    // One drawing is looked up for the whole list, so the objects should all come from the same
    // one.
    XoDbDatabase* const db = Zel::databaseOf(keptObjects);
    ZelUpdateController* const updates = zelBaseDeferredUpdates(zelBaseSession(), db);
    ZelRelationGraph* const graph = updates ? zelBaseSession()->relationGraph(db) : nullptr;
    if (!graph)
        return;
    // The users are collected before the update controller is told of the change, then queued for
    // redrawing as a separate step.
    XoDbObjectIdArray users;
    for (const XoDbObjectId id : keptObjects)
        graph->referringTo(id, users);
    updates->changed(keptObjects);
    updates->queueForRedrawing(users);
}

XoDbObjectId ZelInplaceEdits::runningEditor(XoDbObjectId parent) {
    // No editor is opened for this lookup, so unlike editorOf it also finds an editor that is open
    // for write.
    return registryOf(parent.database()).idOf(Zel::handleText(parent).c_str());
}

bool ZelInplaceEdits::isEdited(XoDbObjectId parent) {
    return !runningEditor(parent).isNull();
}

XoDbObjectId ZelInplaceEdits::editorOf(XoDbObjectId component) {
    // The registry is keyed by parent, so finding the editor of a component means searching the
    // list of one editor after another.
    for (const XoDbObjectId id : editorsOf(component.database()))
        if (const XoDbOpened<ZelDbInplaceEditor> editor(id); editor && editor->indexOf(component) >= 0)
            return id;
    return {};
}

XoDbObjectId ZelInplaceEdits::parentOf(XoDbObjectId component) {
    return parentOfEditor(editorOf(component));
}

XoDbObjectId ZelInplaceEdits::firstEditor(const XoDbDatabase* db) {
    const XoDbObjectIdArray editors = editorsOf(db);
    return editors.isEmpty() ? XoDbObjectId() : editors.front();
}

XoDbObjectId ZelInplaceEdits::editedParent(const XoDbDatabase* db) {
    return parentOfEditor(firstEditor(db));
}

XoDbObjectIdArray ZelInplaceEdits::components(const XoDbDatabase* db) {
    XoDbObjectIdArray all;
    for (const XoDbObjectId id : editorsOf(db))
        if (const XoDbOpened<ZelDbInplaceEditor> editor(id); editor)
            all.append(editor->components());
    return all;
}

XoDbObjectIdArray ZelInplaceEdits::rejectedIds(const XoDbObjectIdArray& ids) {
    // The drawing of the first id stands for all of them, so ids from different drawings should
    // not be mixed.
    const XoDbDatabase* const db = ids.isEmpty() ? nullptr : ids.front().database();
    XoDbObjectIdArray inUse = components(db), rejected;
    for (const XoDbObjectId editor : editorsOf(db))
        inUse.append(parentOfEditor(editor));
    std::ranges::copy_if(ids, std::back_inserter(rejected), [&](XoDbObjectId id) {
        // Both tests are needed. The list catches edited parents and components of other entity
        // classes; the class test catches copies, which no editor lists.
        return inUse.contains(id) || id.isKindOf(ZelDbInplaceComponent::desc());
    });
    return rejected;
}

// --- The session's queries about in-place edits ---

ZelDbInplaceEditor* zelBaseActiveEdit(const XoDbDatabase* db) {
    return XoDbOpened<ZelDbInplaceEditor>(ZelInplaceEdits::firstEditor(db)).get();  // its address stays valid
}

bool zelBaseInPlaceEditActive(const XoDbDatabase* db) {
    return !ZelInplaceEdits::firstEditor(db).isNull();
}

bool zelBaseInPlaceEditRejectsSelection(const XoDbObjectIdArray& ids, bool& rejected) {
    // The result is also stored in the parameter, and one rejected object is enough to make it
    // true.
    return rejected = !ZelInplaceEdits::rejectedIds(ids).isEmpty();
}

ErrorStatus zelBaseObjectUcs(const XoDbObjectIdArray& ids, XoGeMatrix3d& matrix) {
    // With no object or several, the id stays null, belongs to no editor, and the function ends in
    // NotApplicable.
    const XoDbObjectId id = ids.length() == 1 ? ids.front() : XoDbObjectId();
    const XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::editorOf(id));
    // An editor that does not switch the UCS is treated like a missing one: a null id is opened,
    // which fails.
    const XoDbOpened<ZelDbEntity> component(editor && editor->options().switchesUcs ? id : XoDbObjectId());
    if (!component)
        return ErrorStatus::NotApplicable;
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    component->localToWorld().getCoordSystem(origin, x, y, z);
    // The z axis is computed from x and y instead of taken from the component. With x = (1,0,0), y
    // = (0,1,0) and a mirrored z = (0,0,-1), the cross product gives (0,0,1).
    matrix.setCoordSystem(origin, x, y, x.crossProduct(y));  // a UCS is never mirrored
    return ErrorStatus::Ok;
}
