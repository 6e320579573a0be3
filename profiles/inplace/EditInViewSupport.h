// Support for the modules that edit objects in a view (see ZelDbEditInView).
#pragma once

#include "base/inplace/EditInView.h"
#include "base/inplace/MsgObject.h"

class ZelDocumentDataZelCore;

// Restores the view and the UCS when undo removes the record, and shows the edit's window when redo brings it back.
class ZelMsgObjEditInViewEditor : public ZelMsgObject {
public:
    void onMessage(XoDbObjectId record, Message message) override;
};

enum class ZelEditInViewViewport { Temporary, Original };

void attachEditInViewMessage(XoDbObjectId record);
void removeEditInViewMessage(XoDbObjectId record);
// If the drawing has a record, attaches its message object and shows the edit's window.
void showEditInView(XoDbDatabase* db, ZelDocumentDataZelCore& data);

// Gives one of the record's viewports the stored view; with `erase` the viewport is erased afterwards.
void restoreEditInViewView(const ZelDbEditInView& record, ZelEditInViewViewport which, bool erase);
void restoreEditInViewById(XoDbObjectId record, ZelEditInViewViewport which, bool erase);
void eraseEditInViewViewport(XoDbObjectId record, ZelEditInViewViewport which);
void releaseViewportGsView(const XoDbViewportTableRecord& viewport);

// Returns true, and prints a message, if the drawing's edit in a view was started on another layout than the current.
bool warnEditInViewOnOtherLayout(XoDbDatabase* db);
XoDbObjectId getCurrentLayoutId();  // of the working drawing
