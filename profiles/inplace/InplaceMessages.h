// The message objects that keep an in-place edit consistent when its parent, its editor or a component is erased or
// brought back.
#pragma once

#include "base/inplace/MsgObject.h"

class ZelDbEntity;
class ZelDbInplaceEditor;

// Ends the edit when its parent is erased.
class ZelMsgObjInplaceEditorParentEntity : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId parent, Message message) override;
};

// Hides the edit when undo or redo removes the editor, and shows it again when they bring it back.
class ZelMsgObjInplaceEditor : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId editor, Message message) override;
};

// If ERASE erases a component that was not selected itself, hands it over to the parent. Restores the component's edit
// state when it is unerased.
class ZelMsgObjInplaceEditorComponent : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId component, Message message) override;
};

// Attaches those that are missing. Without `withEditor` only the parent gets one.
void attachInplaceEditMessages(const ZelDbEntity& parent, const ZelDbInplaceEditor& editor, bool withEditor);
void detachInplaceEditMessages(const ZelDbInplaceEditor& editor);
