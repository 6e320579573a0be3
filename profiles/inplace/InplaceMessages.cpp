/*
 * Turns the erasing and unerasing of an in-place edit's objects into calls to the session
 * functions. An erased parent offers the command groups an end of the edit, an editor that undo
 * removes or brings back hides or shows the document's side, and a component is handed over or
 * given its edit state again. Attaching and detaching both walk the editor's current component
 * list, so they need an editor that is open.
 */
#include "profiles/inplace/InplaceMessages.h"

#include "app/documents/CoreDocumentData.h"
#include "base/entity/DbEntity.h"
#include "base/grip/GripManager.h"
#include "base/inplace/InplaceEdits.h"
#include "host/db/Opened.h"
#include "host/ed/selection/Selection.h"
#include "profiles/inplace/InplaceSession.h"
#include "util/text/CoreTexts.h"

namespace {

// A component in the current selection was chosen for erasing itself, so it is not handed over. If
// the selection cannot be read, nothing is handed over either.
void handOverUnlessSelected(XoDbObjectId component) {
    const auto* const data = ZelDocumentDataZelCore::ofDatabase(component.database());
    XoDbObjectIdArray selected;
    if (data && data->eraseInProgress && xoedGetCurrentSelectionSet(selected) == Volo::ErrorStatus::Ok &&
        !selected.contains(component))
        handComponentToInplaceEditParent(ZelInplaceEdits::parentOf(component), component);
}

// A state that the component already has is left alone; only a missing one is set again from the
// editor.
void restoreEditState(XoDbObjectId component) {
    const XoDbOpened<ZelDbInplaceEditor> editor(ZelInplaceEdits::editorOf(component));
    ZelEditStateRegistry& states = ZelGripManager::instance().editStates();
    if (editor && editor->options().pickMode == ZelInplacePickMode::Components && !states.state(component))
        states.set(XoDbObjectIdArray{component}, editor->componentEditState());
}

}  // namespace

void ZelMsgObjInplaceEditorParentEntity::onMessage(XoDbObjectId parent, Message message) {
    if (message == Message::Erased)
        offerInplaceEditOperation(ZelInplaceOperation::EndFromOutside, {}, parent);
}

void ZelMsgObjInplaceEditor::onMessage(XoDbObjectId editor, Message message) {
    // Outside undo the event is ignored: finishInplaceEdit hides the edit itself, after it has
    // detached this message.
    const auto* const data = ZelDocumentDataZelCore::ofDatabase(editor.database());
    if (!data || !data->isUndoing())
        return;
    if (message == Message::Erased)
        hideInplaceEdit(editor);
    else if (message == Message::Unerased)
        showInplaceEdit(editor);
}

void ZelMsgObjInplaceEditorComponent::onMessage(XoDbObjectId component, Message message) {
    if (message == Message::Erased)
        handOverUnlessSelected(component);
    else if (message == Message::Unerased)
        restoreEditState(component);
}

void attachInplaceEditMessages(const ZelDbEntity& parent, const ZelDbInplaceEditor& editor, bool withEditor) {
    ZelMessages::attachOnce<ZelMsgObjInplaceEditorParentEntity>(parent, kZelCoreName);
    if (!withEditor)
        return;
    ZelMessages::attachOnce<ZelMsgObjInplaceEditor>(editor, kZelCoreName);
    // Erased components are opened as well, so that one that is unerased later has its message and
    // gets its edit state back.
    for (const XoDbObjectId id : editor.components())
        if (const XoDbOpened<XoDbObject> component(id, XoDb::OpenMode::ForRead, {.erased = true}); component)
            ZelMessages::attachOnce<ZelMsgObjInplaceEditorComponent>(*component, kZelCoreName);
}

// finishInplaceEdit calls this before it ends the edit, so that what the ending does to these
// objects no longer reaches the handlers above.
void detachInplaceEditMessages(const ZelDbInplaceEditor& editor) {
    ZelMessages::detach(editor.parentId(), &ZelMessages::isA<ZelMsgObjInplaceEditorParentEntity>);
    ZelMessages::detach(editor.id(), &ZelMessages::isA<ZelMsgObjInplaceEditor>);
    for (const XoDbObjectId component : editor.components())
        ZelMessages::detach(component, &ZelMessages::isA<ZelMsgObjInplaceEditorComponent>);
}
