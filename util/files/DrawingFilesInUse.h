// Checks whether a drawing file can be written directly, that is, not through an open document.
#pragma once

#include "system/text/Text.h"

class XoDbDatabase;

namespace Zelu {

enum class FileObstacle : int {
    None = 0,
    LockFile = 1,  // another user's lock file (".dwk") exists beside the drawing
    ReadOnly = 2,
    Busy = 3,        // the file is in use, or access is denied
    Referenced = 4,  // an open drawing uses the file as an external reference
    Inaccessible = -1
};

// Returns whether anything prevents the database's file from being written. A file that doesn't exist is free. Once the
// database is open in a document, only lock files and the read-only attribute are checked.
bool isDrawingFileLocked(XoDbDatabase* database, FileObstacle* reason = nullptr);

// Compares the paths and attributes. Returns false if one of the files doesn't exist.
bool isSameDrawingFile(const ZelRmCString& first, const ZelRmCString& second);

// Whether `drawing` references the database or the file, directly or through other references.
bool isReferencedByDrawing(const ZelRmCString& fileName, const XoDbDatabase* database, XoDbDatabase* drawing);

}  // namespace Zelu
