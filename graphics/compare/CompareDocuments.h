// Opens and activates the documents of a compare.
#pragma once

#include "host/ap/DocumentManager.h"
#include "system/text/Text.h"

// Used by sibling modules to open a compared drawing on one of its layouts.
struct ZelDocOpenRequest : XoApOpenRequest {
    ZelDocOpenRequest(const wchar_t* drawing, const wchar_t* layout) : drawingName(drawing), layoutName(layout) {}
    ZelRmCString drawingName, layoutName;
};

namespace ZelVisualCompare {

ZelRmCString currentDrawingName();  // Empty without a current document.

// A compare copy is a drawing that was saved only to be compared. It is opened read-only.
const wchar_t* compareCopySuffix();
bool isCompareCopy(const ZelRmCString& name);

bool activateDocument(const ZelRmCString& name);               // Returns false if it is not open.
bool openDocument(const ZelRmCString& name, bool isReadOnly);  // Only activates it if it is open already.
// Opens it, unless it is open, without an entry in the list of recent files.
void ensureDocumentOpen(const ZelRmCString& name, bool isReadOnly);

}  // namespace ZelVisualCompare
