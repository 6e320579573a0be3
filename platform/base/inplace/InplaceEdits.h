// The registry of a drawing's running in-place edits. It is the dictionary "ZEL_INPLACE_EDITS", which holds each editor
// under the handle of its parent, so undo and redo keep it right. Whatever is kept in memory is derived from it.
//
// Queries return null or nothing if there is no such edit. Those that start from a component read the editors, so they
// do not see one that is open for write.
#pragma once

#include "base/inplace/InplaceEditor.h"

namespace ZelInplaceEdits {

// Adds the editor to the parent's drawing and lets it make its components. On failure nothing is left in the drawing;
// `editor` is null afterwards if the drawing had taken it. Returns AlreadyThere if the parent is being edited.
Volo::ErrorStatus start(ZelDbEntity& parent, std::unique_ptr<ZelDbInplaceEditor>& editor, XoDbObjectId& editorId);
// Erases the editor, its components and their copies, except `keptComponents`. Returns KeyNotFound if the parent is not
// being edited.
Volo::ErrorStatus end(XoDbObjectId parent, const XoDbObjectIdArray& keptComponents = {});
// Returns objects that an editor kept to their drawing, which updates and redraws the objects that use them.
void handBack(const XoDbObjectIdArray& keptObjects);

XoDbObjectId runningEditor(XoDbObjectId parent);
bool isEdited(XoDbObjectId parent);
XoDbObjectId editorOf(XoDbObjectId component);
XoDbObjectId parentOf(XoDbObjectId component);

XoDbObjectId firstEditor(const XoDbDatabase* db);
XoDbObjectId editedParent(const XoDbDatabase* db);
XoDbObjectIdArray components(const XoDbDatabase* db);  // of all edits, including erased ones

// Returns those of the objects that are components, their copies or edited parents.
XoDbObjectIdArray rejectedIds(const XoDbObjectIdArray& ids);

}  // namespace ZelInplaceEdits
