// Whether a drawing file may be written now, when it isn't saved through an open document.
#pragma once

#include "system/text/Text.h"

class XoDbDatabase;

namespace Zelu {

enum class FileObstacle : int {
    None = 0,
    LockFile = 1,  // the drawing's lock file of another user ("dwk") lies beside it
    ReadOnly = 2,
    Busy = 3,        // held by somebody, or access is denied
    Referenced = 4,  // a drawing open here shows the file as an external reference
    Inaccessible = -1
};

// True when something stands in the way of writing the database's file. A file that isn't there is free, and so is one
// that is open in a document here: that document holds it.
bool isDrawingFileLocked(XoDbDatabase* database, FileObstacle* reason = nullptr);

// Both must exist.
bool isSameDrawingFile(const ZelRmCString& first, const ZelRmCString& second);

// Whether `drawing` shows the database or the file, be it through other references.
bool isReferencedByDrawing(const ZelRmCString& fileName, const XoDbDatabase* database, XoDbDatabase* drawing);

}  // namespace Zelu
