// The side of a running in-place edit that is not stored in the drawing: edit states, marked styles, the selection
// filter, the variable ZELEIPINPROGRESS and the edit's window. All of it is derived from the editor, so that it can be
// set up and taken down again when undo and redo bring the editor back or remove it.
#pragma once

#include "host/db/ObjectId.h"
#include "ui/cmd/InplaceOperations.h"

class ZelDocumentDataZelCore;

void showInplaceEdit(XoDbObjectId editor);
void hideInplaceEdit(XoDbObjectId editor);  // the editor may be erased
// Sets ZELEIPINPROGRESS, and shows or hides the window unless the ribbon is on.
void setInplaceEditInProgress(bool on, ZelDocumentDataZelCore& data);

struct ZelInplaceEnding {
    bool isCommitted = false;
    bool restoresUcs = true;
    XoDbObjectIdArray keptComponents{};  // stay in the drawing
};
// Removes the edit from the drawing and from the document, without writing anything back. Returns false, with the edit
// still running, if its editor cannot be opened.
bool finishInplaceEdit(XoDbObjectId parent, const ZelInplaceEnding& ending);
// Ends the edit without a handler. Components that are selected at the moment stay in the drawing.
void endInplaceEditSession(XoDbObjectId parent);
// Restores the draw order that the transaction's destination block had at the check-out.
void restoreInplaceEditDrawOrder(XoDbObjectId transaction);

// These offer an operation to the command groups that serve the editor's class, and return true if one took it.
bool offerInplaceEditOperation(ZelInplaceOperation operation, XoDbObjectId argument, XoDbObjectId parent);
bool dispatchInplaceEditOperation(ZelInplaceOperation operation, XoDbObjectId component);
bool handComponentToInplaceEditParent(XoDbObjectId parent, XoDbObjectId component);

// Returns true if one of the family's applications refuses the command, given whether the drawing has an edit running.
bool dispatchInplaceEditRequestForDatabase(const XoDbDatabase* db, const wchar_t* command);
