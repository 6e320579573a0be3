// Decides which file each external reference shows, and loads these files.
//
// What a drawing shows depends only on its block records, the files on disk, and what was already read of them. So
// after each change of a record everything is resolved again, in the order in which a drawing is opened, and the result
// is the same as after saving and opening it again. Within a root drawing, all records of one file show the same loaded
// drawing. A file is refused if it is the drawing itself or one through which it is shown, so references can't be
// circular.
#pragma once

#include "host/db/DatabaseParts.h"

struct XoDbResolving {
    bool retriesFailed = false;  // looks again for files that could not be loaded
    bool isUndoing = false;      // undo or redo is running
    bool onlyRemoved = false;    // nothing has changed but that references were removed
};
void xodbResolveReferences(XoDbDatabase& root, XoDbResolving options = {});

// Returns the full path of the file to which the path of a reference leads, or an empty text if there is none. Paths
// count from the folder of `drawing`, the file with the reference. If nothing is there, a file of that name is searched
// in this folder, and then by the file finder. This never finds the drawing itself, unless the path leads to it.
std::wstring xodbFindReferenceFile(std::wstring_view drawing, const std::wstring& path);
// Returns whether the file is the drawing itself or one through which it is shown.
bool xodbIsShownThrough(const XoDbDatabase& drawing, const std::wstring& file);

// Returns the file that a block record shows. Returns null for other blocks and for references that are not loaded.
XoDbLoadedReference* xodbLoadedReference(XoDbObjectId block);
// Returns whether objects of the file are being edited in the root drawing.
bool xodbIsBeingEdited(const XoDbDatabase& root, const std::wstring& file);

// Returns the file, which is read unless it is loaded already and has not changed. After a failure returns null.
XoDbLoadedReference* xodbLoadReferenceFile(XoDbDatabase& root, const std::wstring& file, Volo::ErrorStatus& failure);
// Reads the file again, and also those below it that have changed. The former drawings are moved to `former`, since
// callers have to resolve the references before these can be destroyed. After a failure nothing has changed.
Volo::ErrorStatus xodbReloadReferenceFile(XoDbDatabase& root, const std::wstring& file,
                                          std::vector<std::unique_ptr<XoDbDatabase>>& former);

// Calls with each reference record of the drawing and of the references below it, and its state. Visits a drawing that
// is shown several times only once.
void xodbForEachReference(const XoDbDatabase& drawing,
                          const std::function<void(XoDbObjectId, const XoDbReferenceState&)>& call);
