// The message objects that keep an in-place edit consistent when its parent, its editor or a component is erased or
// brought back.
#pragma once

#include "base/inplace/MsgObject.h"

class ZelDbEntity;
class ZelDbInplaceEditor;

// Has the edit ended from outside when the parent is erased.
class ZelMsgObjInplaceEditorParentEntity : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId parent, Message message) override;
};

// Hides the edit when undo or redo removes the editor, and shows it again when they bring it back.
class ZelMsgObjInplaceEditor : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId editor, Message message) override;
};

// Hands a component to the parent when ERASE takes it along with something else, and restores its edit state when it
// comes back.
class ZelMsgObjInplaceEditorComponent : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId component, Message message) override;
};

// Attaches those that are missing. Without `withEditor` only the parent gets one.
void attachInplaceEditMessages(const ZelDbEntity& parent, const ZelDbInplaceEditor& editor, bool withEditor);
void detachInplaceEditMessages(const ZelDbInplaceEditor& editor);
