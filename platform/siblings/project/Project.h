// The project to which drawings belong. Without the project module, there is no project, and paths are used as they
// are.
#pragma once

#include "host/db/ObjectId.h"
#include "system/text/Text.h"

namespace ZelProject {

ZelRmCString normalisePath(const ZelRmCString& path);  // Expands project folders.

// Returns the index of the path that the project prefers among `count` candidates, here always the first. The project
// module can also return `count`, if it prefers none of them, and -1 if it can't decide.
int choosePathIndex(int count);

// For an object inside nested references, returns the level on which its property data is stored: 0 for the outermost
// reference, and the length of the path for the object itself. Returns -1 without a project; then the current drawing
// decides.
int levelInPath(const XoDbDatabase* drawing, XoDbObjectId object, const XoDbObjectIdArray& path);
void setLevelInPath(const XoDbDatabase* drawing, int level);

bool isProjectDrawing(const ZelRmCString& path, int kind);  // `kind` is ignored.
void addProjectDrawing(const ZelRmCString& path);

}  // namespace ZelProject
